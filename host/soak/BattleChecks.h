#pragma once

#include <array>
#include <map>
#include <string>

#include "Forward.h"
#include "Prelude.h"

class PlayLayer;

// Checks after each frame of a battle that it does not get stuck, and that its board and cards are valid.
class BattleChecks {
public:
    // `room` is the challenge room, for the description of a fault.
    BattleChecks(PlayLayer* battle, std::string room) : battle(battle), room(std::move(room)) {}

    // Must be called after each frame, with its length. Returns "", or the first fault that was found.
    const std::string& check(float seconds);

private:
    void measure(double& seconds, bool isTrue) const;
    void checkProgress();
    void checkDeath(const CardSprite* card, bool isSkillShown);
    void checkPosition(const CardSprite* card);
    void checkValues(CardSprite* card);
    void checkPlaceIsUnique(const CardSprite* card);
    void checkBoard();
    void fail(const std::string& text);
    std::string describeState() const;

    const WeakPtr<PlayLayer> battle;
    const std::string room;
    std::string fault;
    float frameSeconds = 0;
    std::array<int, 3> lastProgress{};
    double secondsWithoutChange = 0, secondsWithoutMove = 0;
    std::map<int, double> secondsWithoutHitPoints, secondsOutOfPlace;  // keys: `tagID`, unique in a battle
};
