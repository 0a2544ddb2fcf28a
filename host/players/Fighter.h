#pragma once

#include <optional>
#include <string>

#include "host/Finger.h"

class PlayLayer;

// Plays the battle on the screen by touching gems, cards and buttons, as a player would. It also reports the
// events for which `pelmix-drive` can wait.
class Fighter {
public:
    struct Touch : Stroke {
        // The event that the touch causes: "swap", "cast" (a skill without a target) or "pick" (a target of a
        // skill). It is empty if the touch only prepares such an event, for example by opening the panel of a
        // skill.
        std::string event;
    };
    static std::optional<Touch> next();  // empty if the player has to wait

    // Must only be called during a battle or while it is loading. Returns what has happened since the last
    // call: "win", "defeat", "loss" (the player has lost a card) or "".
    std::string takeEvent();

private:
    static Touch touchOnSkillPanel(const PlayLayer& battle);

    size_t ownCardsAtLastCall = 0;  // of `takeEvent`
};
