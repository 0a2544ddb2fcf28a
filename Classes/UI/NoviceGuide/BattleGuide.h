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
    virtual void prepare(PlayLayer&) {}
    virtual void say(int words);

    int firstStep = 1;
    float secondsUntilFirstStep = 1;
    bool startsPaused = false;  // the battle stands still until a step calls `startTick`

private:
    const Lesson& script;

    PlayLayer* battle() const;
    void show(const LessonStep& step);
    void cutHoles(const LessonStep& step);
};

// --- Shared by several lessons

// The area where an open card describes its skill.
const LessonStep::Hole skillText{"", {430, 200}, {1, 1}, {665, 270}};

// Sets the colours of the next new gems.
void layDown(const std::vector<int>& colours);

// Opens the victory screen as soon as the server has replied.
void showVictory(PlayLayer& battle);
void openMission(PlayLayer& battle);
void finishLesson(PlayLayer& battle);
void startTick(PlayLayer& battle);
void stopTick(PlayLayer& battle);
void showEffect(const Army* army, size_t slot, EffectcyType kind, bool isOn);
