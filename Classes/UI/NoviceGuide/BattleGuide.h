#pragma once

#include <vector>

#include "CoreFight/Novice.h"
#include "UI/NoviceGuide/FunctionGuide.h"

// The guide of a lesson (a scripted battle). It performs the steps in the lesson's table. Its texts appear in
// the guide's own box; `StoryBattle` uses the story box with two speakers instead.
class BattleGuide : public FunctionGuide {
public:
    explicit BattleGuide(const Lesson& script) : script(script) {}
    void Init(UIBaseLayer* host) override;
    void NewBieStepState(Ref* sender) override;

protected:
    virtual void prepare(PlayLayer&) {}  // changes the battle before the first step
    virtual void say(int words);         // shows a text; `words` is its number in the language table

    float secondsUntilFirstStep = 1;
    bool startsPaused = false;  // the battle stands still until a step calls `startTick`

private:
    const Lesson& script;

    PlayLayer* battle() const;
    void show(const LessonStep& step);
    void cutHoles(const LessonStep& step);
};

// --- Scripts

// Numbers the steps from 1 upwards, and lets each one lead to the step below it. Steps that something jumps
// to have a number of their own, and the steps below them continue from there.
std::vector<LessonStep> numbered(std::vector<LessonStep> steps);

// Bright parts of the screen: cards of both sides, by slot, and the text about the skill of an open card.
LessonStep::Hole ownCard(int slot);
LessonStep::Hole enemyCard();
const LessonStep::Hole skillText{"", {430, 200}, {1, 1}, {665, 270}};
// A hand that taps there, again and again.
LessonStep::Hand tapAt(Vec2 place);

// The player presses the button "Cast" of the open card.
LessonStep pressCast(const char* shape, float secondsToWatch);
// Opens a page with the goal of the battle. It leads to the step `Lesson::afterMission`.
LessonStep missionPage();
// Opens the victory screen as soon as the server has replied. After it, a page sums up what has been taught
// and leads to the step `Lesson::afterTaught`.
LessonStep victoryScreen();

// --- Deeds

// Sets the colours of the next new gems, in the order in which they appear. Later gems are random again.
void planColours(const std::vector<int>& colours);
// Sets the colours of the next new gems in the top row.
struct PlannedGem {
    int column, colour;
};
void planTopRow(PlayLayer& battle, std::initializer_list<PlannedGem> gems);

void finishLesson(PlayLayer& battle);  // leaves the battle; the next lesson follows
// The board and the cards only change while the battle ticks.
void startTick(PlayLayer& battle);
void stopTick(PlayLayer& battle);
// Lets a value of a card glow.
void highlight(const Army* army, size_t slot, EffectcyType value);
void endHighlight(const Army* army, size_t slot, EffectcyType value);
