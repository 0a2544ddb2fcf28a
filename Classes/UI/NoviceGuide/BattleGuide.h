#pragma once

#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/LessonSteps.h"

// The guide of the current lesson (a scripted battle). It performs the steps of `lesson()`. Its texts appear
// in the guide's own box; `StoryBattle` uses the story box with two speakers instead.
class BattleGuide : public FunctionGuide {
public:
    void Init(UIBaseLayer* host) override;
    void NewBieStepState(Ref* sender) override;

protected:
    virtual void prepare(PlayLayer&) {}  // changes the battle before the first step
    virtual void say(int words);         // shows a text; `words` is its number in the language table

    float secondsUntilFirstStep = 1;

private:
    void showMask(const LessonStep& step, PlayLayer& battle);
};
