#pragma once

#include <optional>
#include <string>

#include "host/Finger.h"
#include "host/players/BattlePlayer.h"

// Plays a battle with a finger: drags gems, taps cards, buttons and targets.
class Fighter {
public:
    // `deed` names what it does in the battle: "swap", "cast" (of a skill
    // that needs no target) or "pick" (of a target); "" is a step on the way.
    struct Touch : Stroke {
        std::string deed;
    };
    std::optional<Touch> next();  // none: it is not his turn

    // What has happened to him since the last question: "win", "defeat", "loss" of a card, or "".
    std::string fate();

private:
    BattlePlayer player;
    size_t cards = 0;
};
