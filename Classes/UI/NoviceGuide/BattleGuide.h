#pragma once

#include <vector>

#include "CoreFight/Novice.h"
#include "UI/NoviceGuide/FunctionGuide.h"

// Leads through a lesson by its table of steps. The first three say their words in the guide's own box; those
// after them let two speakers tell a story.
class BattleGuide : public FunctionGuide {
public:
    explicit BattleGuide(const Lesson& script) : script(script) {}
    void Init(UIBaseLayer* host) override;
    void NewBieStepState(Ref* sender) override;

protected:
    virtual void prepare(PlayLayer&) {}
    virtual void say(int words);

    int firstStep = 1;
    float firstStepAfter = 1;
    bool isQuiet = false;  // the tick waits until the guide lets it run

private:
    const Lesson& script;

    PlayLayer* battle() const;
    void show(const LessonStep& step);
    void cutHoles(const LessonStep& step);
};

// --- What several lessons do

// Where an open card tells of its skill.
const LessonStep::Hole skillText{"", {430, 200}, {1, 1}, {665, 270}};

// The colours of the next new gems.
void layDown(const std::vector<int>& colours);

// The victory is shown once the server has answered; then the page with the lesson leads on.
void showVictory(PlayLayer& battle);
void openMission(PlayLayer& battle);
void finishLesson(PlayLayer& battle);
void startTick(PlayLayer& battle);
void stopTick(PlayLayer& battle);
void showEffect(const Army* army, size_t slot, EffectcyType kind, bool isOn);
