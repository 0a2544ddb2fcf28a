#pragma once

#include <algorithm>
#include <functional>

#include "LessonsFixture.h"
#include "engine/scene/Touch.h"
#include "host/players/Fighter.h"

// The tutorial battles that only exist in the game's tables. The server does not know them, so this fixture
// replaces its replies.
class LaterLessonsFixture : public LessonsFixture {
protected:
    // Plays a lesson to its end: follows the guide, and calls `makeMove` whenever the guide leaves the move
    // to the player.
    void playLesson(int number, const std::function<void()>& makeMove) {
        replaceReply("api/dungeon/start", R"({"enemy_team":["53_card"],"enemy_lv":[1,1,1,1]})");
        replaceReply("api/dungeon/end", R"({"exp":1})");
        begin(number);
        constexpr int endsWithDefeatOfOneSide = 1;
        game->guideMod = endsWithDefeatOfOneSide;
        highestStep = 0;
        const auto continueLesson = [&] {
            highestStep = std::max(highestStep, guide().guideStep);
            if (isMoveFree()) {
                makeMove();
            } else {
                followGuide();
            }
        };
        touchUntil([this] { return isLessonOver(); }, continueLesson);
        expectLessonIsOver();
    }
    // Casts a skill, chooses its target or swaps gems.
    static void makeAnyMove() {
        if (const auto next = Fighter::next()) touch(next->from, next->to);
    }

    int highestStep = 0;  // of the guide in the current lesson

private:
    // True if the player may touch everything in the battle.
    static bool isMoveFree() {
        if (!battle() || !guide().maskRoot) return false;
        const bool pointsAtButton = guide().touchRect.size.width > 0;
        const bool waitsForTap = !guide().eatOutsideTouches;  // anywhere, to continue with the next step
        return !pointsAtButton && !waitsForTap && !guide().touchListener->isSwallowTouches();
    }
};
