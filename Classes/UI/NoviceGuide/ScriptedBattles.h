#pragma once

#include "UI/NoviceGuide/BattleGuide.h"

// The guides of a new player's battles. One to three teach: moving gems and striking, charging and casting,
// four in a row and help in need. Those after them are small tests, with a story around each.

struct NewBieFightOne : BattleGuide {
    NewBieFightOne();

private:
    const std::vector<LessonStep>& steps() const override;
};

struct NewBieFightTwo : BattleGuide {
private:
    const std::vector<LessonStep>& steps() const override;
};

struct NewBieFightThree : BattleGuide {
private:
    const std::vector<LessonStep>& steps() const override;
};

// A battle between two stories, which the player fights on his own.
class StoryBattle : public BattleGuide {
protected:
    explicit StoryBattle(int board = anyBoard);
    static constexpr int anyBoard = -1;

private:
    void prepare(PlayLayer& battle) override;
    void say(int words) override;

    int board;
};

struct NewBieFightFour : StoryBattle {
private:
    const std::vector<LessonStep>& steps() const override;
};
struct NewBieFightSix : StoryBattle {
private:
    const std::vector<LessonStep>& steps() const override;
};
struct NewBieFightEight : StoryBattle {
private:
    const std::vector<LessonStep>& steps() const override;
};

// A riddle: one swap, then one skill, at the right moment. A wrong move begins it anew.
struct NewBieFightFive : StoryBattle {
    NewBieFightFive() : StoryBattle(4) {}

private:
    const std::vector<LessonStep>& steps() const override;
};
struct NewBieFightSeven : StoryBattle {
    NewBieFightSeven() : StoryBattle(6) {}

private:
    const std::vector<LessonStep>& steps() const override;
};
