#pragma once

#include "UI/NoviceGuide/BattleGuide.h"

// The lessons and their guides. One to three teach: moving gems and striking, charging and casting, four in a
// row and help in need. Those after them are small tests, with a story around each.

extern const Lesson firstLesson, secondLesson, thirdLesson, fourthLesson, fifthLesson, sixthLesson,
    seventhLesson, eighthLesson;

struct NewBieFightOne : BattleGuide {
    NewBieFightOne();
};

struct NewBieFightTwo : BattleGuide {
    NewBieFightTwo() : BattleGuide(secondLesson) {}
};

struct NewBieFightThree : BattleGuide {
    NewBieFightThree() : BattleGuide(thirdLesson) {}

private:
    void prepare(PlayLayer& battle) override;
};

// A battle between two stories, which the player fights on his own.
class StoryBattle : public BattleGuide {
protected:
    explicit StoryBattle(const Lesson& script, int board = anyBoard);
    static constexpr int anyBoard = -1;

private:
    void prepare(PlayLayer& battle) override;
    void say(int words) override;

    int board;
};

struct NewBieFightFour : StoryBattle {
    NewBieFightFour() : StoryBattle(fourthLesson) {}
};
struct NewBieFightSix : StoryBattle {
    NewBieFightSix() : StoryBattle(sixthLesson) {}
};
struct NewBieFightEight : StoryBattle {
    NewBieFightEight() : StoryBattle(eighthLesson) {}
};

// A riddle: one swap, then one skill, at the right moment. A wrong move begins it anew.
struct NewBieFightFive : StoryBattle {
    NewBieFightFive() : StoryBattle(fifthLesson, 4) {}
};
struct NewBieFightSeven : StoryBattle {
    NewBieFightSeven() : StoryBattle(seventhLesson, 6) {}
};
