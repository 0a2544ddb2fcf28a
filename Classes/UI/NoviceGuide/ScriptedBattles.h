#pragma once

#include "UI/NoviceGuide/BattleGuide.h"

// The eight lessons (scripted battles) and their guides. The first three explain the rules:
// 1. swapping gems and attacking
// 2. charging a card and casting its skill
// 3. runs of four gems and summoning
// The others are battles with a story before and after them, which the player fights without a guide. Lessons
// 5 and 7 are puzzles: the player has to find the right swap, and then cast the right skill at the right
// moment.

extern const Lesson firstLesson, secondLesson, thirdLesson, fourthLesson, fifthLesson, sixthLesson,
    seventhLesson, eighthLesson;

struct NewBieFightOne : BattleGuide {};

struct NewBieFightTwo : BattleGuide {};

struct NewBieFightThree : BattleGuide {
private:
    void prepare(PlayLayer& battle) override;
};

// The guide of lessons 4 to 8.
class StoryBattle : public BattleGuide {
protected:
    StoryBattle();

private:
    void prepare(PlayLayer& battle) override;
    void say(int words) override;
};

struct NewBieFightFour : StoryBattle {};
struct NewBieFightFive : StoryBattle {};
struct NewBieFightSix : StoryBattle {};
struct NewBieFightSeven : StoryBattle {};
struct NewBieFightEight : StoryBattle {};
