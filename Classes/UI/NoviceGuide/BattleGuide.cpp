// Performs the steps of a lesson (a scripted battle) on the tutorial's mask. `LessonStep` describes a step.
//
// While a step is visible, `MaskLayer::guideStep` is the number of the next one. Three things can start it:
// - a tap on the mask, if the step allows taps
// - the event `until`, which the battle reports with `tellLesson` (see `Lessons.cpp`)
// - the step's `action`, if the step waits for `ActionDone`
// All of them call `MaskLayer::MaskCallbackTarget`, which calls `NewBieStepState`.
#include "UI/NoviceGuide/BattleGuide.h"

#include <algorithm>
#include <cmath>

#include "CoreFight/PlayLayer.h"
#include "Parse/CGameData.h"
#include "Tools/ParseEncryption.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Layouts.h"

namespace {

MaskLayer& mask() {
    return *MaskLayer::getInstance();
}

Node* shapeOf(const LessonStep::Hole& hole) {
    if (hole.picture.empty())
        return ColorLayer::create({255, 255, 255, 255}, hole.size.width, hole.size.height);
    if (hole.picture.ends_with(".csb")) return Layouts::load(hole.picture);
    return Sprite::create(hole.picture);
}

// Creates the shapes that stay bright. `SetTouchArea` cuts them into the mask.
void createHoles(const LessonStep& step, PlayLayer& battle) {
    auto& shapes = mask().highlights;
    shapes.clear();
    for (const GemCell& cell : step.gems) {
        Sprite* gem = Sprite::create(step.gemShape);
        gem->setPosition(battle.GetBallPostion(cell.row, cell.col));
        shapes.pushBack(gem);
    }
    for (const LessonStep::Hole& hole : step.holes) {
        Node* shape = shapeOf(hole);
        shape->setPosition(hole.place);
        shape->setScaleX(hole.scale.x);
        shape->setScaleY(hole.scale.y);
        shapes.pushBack(shape);
    }
}

// Returns the rectangle around the two gems of a swap.
Rect areaOf(const GemSwap& swap, PlayLayer& battle) {
    constexpr float gemEdge = 80;
    const Vec2 from = battle.GetBallPostion(swap.from.row, swap.from.col);
    const Vec2 to = battle.GetBallPostion(swap.to.row, swap.to.col);
    const Vec2 corner{std::min(from.x, to.x), std::min(from.y, to.y)};
    return {corner - Vec2(gemEdge, gemEdge) / 2,
            {std::abs(from.x - to.x) + gemEdge, std::abs(from.y - to.y) + gemEdge}};
}

void showHand(const LessonStep& step, PlayLayer& battle) {
    constexpr float dragSeconds = 0.5f;
    mask().DetachMoveHand();
    if (step.swap) {
        const auto& [from, to] = *step.swap;
        const Vec2 start = battle.GetBallPostion(from.row, from.col);
        mask().AttachMoveHand(start, battle.GetBallPostion(to.row, to.col) - start, dragSeconds);
    }
    if (step.hand) mask().AttachMoveHand(step.hand->from, step.hand->by, dragSeconds);
}

}  // namespace

void BattleGuide::Init(UIBaseLayer* host) {
    FunctionGuide::Init(host);
    auto* battle = dynamic_cast<PlayLayer*>(host);
    if (!battle) return;
    ParseEncryption::getInstance()->ParseIMG("fightRES1", false, false);
    planColours(lesson().colours);
    prepare(*battle);
    const bool startsPaused = lesson().isStaged;  // until a step calls `resumeBattle`
    battle->IsOpenUpdateLogic(!startsPaused);
    mask().SetCurrentStep(-1);  // no tap has started a step yet
    mask().setCanClick(true);
    mask().AttachMaskLayer(host);
    mask().MaskColorVisble(false);
    mask().highlights.clear();
    mask().SetTouchArea({}, {}, /*eat=*/true);  // blocks all touches until the first step
    mask().guideStep = 1;                       // after `AttachMaskLayer`, which resets it
    goOnSoon(secondsUntilFirstStep);
}

void BattleGuide::NewBieStepState(Ref*) {
    const RefPtr<PlayLayer> battle = dynamic_cast<PlayLayer*>(hostLayer.get());  // the step may close it
    const auto& steps = lesson().steps;
    const auto step = std::ranges::find(steps, mask().guideStep, &LessonStep::number);
    if (!battle || step == steps.end()) return;
    if (step->removesMask) {
        mask().highlights.clear();
        mask().DetachMaskLayer();
    } else {
        showMask(*step, *battle);
    }
    mask().guideStep = step->next;  // the next step, unless the action changes it
    if (step->action) step->action(*battle);
}

void BattleGuide::showMask(const LessonStep& step, PlayLayer& battle) {
    mask().AttachMaskLayer(&battle);
    mask().MaskColorVisble(step.shade == LessonStep::Dark);
    mask().dropHookArmed = step.until == LessonStep::Landing;  // only the next gem that lands counts
    if (step.words != LessonStep::sameWords) {
        say(step.words);
        mask().SetDialogueVecNew(step.isAbove ? Vec2(0, 400) : Vec2());
    }
    createHoles(step, battle);
    const Rect area = step.swap ? areaOf(*step.swap, battle) : step.area;
    const bool ignoresOtherTaps = step.touch != LessonStep::TapContinues;
    mask().SetTouchArea({}, area, ignoresOtherTaps);
    showHand(step, battle);
}

void BattleGuide::say(int words) {
    if (words == LessonStep::noWords) return mask().SetDialogueContentNew("", "", "");
    mask().SetDialogueContentForType(
        CGameData::getInstance()->getLanguageFromConfig("Guide_Language", words, ""));
}
