#pragma once

#include "UI/NoviceGuide/BattleGuide.h"

// The eight lessons (scripted battles) and their guides. The first three explain the rules:
// 1. swapping gems and attacking
// 2. charging a card and casting its skill
// 3. runs of four gems and summoning
// The others are battles with a story before and after them, which the player fights without a guide. Two of
// them are puzzles.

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

// The base class of lessons 4 to 8.
class StoryBattle : public BattleGuide {
protected:
    explicit StoryBattle(const Lesson& script, int board = randomBoard);
    static constexpr int randomBoard = -1;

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

// The puzzles. The player has to find the right swap and then cast the right skill at the right moment. After
// a wrong move, the battle starts over.
struct NewBieFightFive : StoryBattle {
    NewBieFightFive() : StoryBattle(fifthLesson, 4) {}
};
struct NewBieFightSeven : StoryBattle {
    NewBieFightSeven() : StoryBattle(seventhLesson, 6) {}
};
