// Performs the steps of a lesson (a scripted battle) on the tutorial's mask. `LessonStep` describes a step.
// How it ends:
// - after a tap, if the step allows this: `MaskLayer` receives the taps
// - after its event `until`, which the battle reports with `tellLesson` (see `Lessons.cpp`)
// - after its `action`, if the step waits for `ActionDone`
// In all three cases, the mask then calls `NewBieStepState`, which shows the step with the number
// `guideStep`.
#include "UI/NoviceGuide/BattleGuide.h"

#include <algorithm>
#include <cmath>

#include "CoreFight/PlayLayer.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "Tools/ParseEncryption.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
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

}  // namespace

PlayLayer* BattleGuide::battle() const {
    return dynamic_cast<PlayLayer*>(hostLayer.get());
}

void BattleGuide::Init(UIBaseLayer* host) {
    FunctionGuide::Init(host);
    PlayLayer* field = battle();
    if (!field) return;
    ParseEncryption::getInstance()->ParseIMG("fightRES1", false, false);
    planColours(script.colours);
    prepare(*field);
    field->IsOpenUpdateLogic(!startsPaused);
    mask().SetCurrentStep(-1);  // no tap has started a step yet
    mask().setCanClick(true);
    mask().AttachMaskLayer(host);
    mask().MaskColorVisble(false);
    mask().highlights.clear();
    mask().SetTouchArea({}, {}, /*eat=*/true);  // blocks all touches until the first step
    mask().guideStep = 1;
    const auto startFirstStep = [weakThis = WeakPtr<BattleGuide>(this)] {
        const RefPtr<BattleGuide> guide = weakThis.get();
        const bool isStillRunning = guide && SceneManager::getInctanse()->m_guider == guide.get();
        if (!isStillRunning) return;
        mask().MaskColorVisble(true);
        guide->NewBieStepState(nullptr);
    };
    host->callAfter(secondsUntilFirstStep, startFirstStep);
}

void BattleGuide::NewBieStepState(Ref*) {
    const auto step = std::ranges::find(script.steps, mask().guideStep, &LessonStep::number);
    if (step != script.steps.end() && battle()) show(*step);
}

void BattleGuide::show(const LessonStep& step) {
    const RefPtr<PlayLayer> field = battle();  // the action may close the battle
    if (step.removesMask) {
        mask().highlights.clear();
        mask().DetachDialogueNew();
        mask().DetachMaskLayer();
    } else {
        mask().AttachMaskLayer(field);
        showMask(step);
    }
    mask().guideStep = step.next;  // the next step, unless the action changes it
    if (step.action) step.action(*field);
}

void BattleGuide::showMask(const LessonStep& step) {
    if (step.shade != LessonStep::SameShade) mask().MaskColorVisble(step.shade == LessonStep::Dark);
    mask().dropHookArmed = step.until == LessonStep::Landing;  // only the next gem that lands counts
    if (step.words != LessonStep::sameWords) {
        say(step.words);
        mask().SetDialogueVecNew(step.isAbove ? Vec2(0, 400) : Vec2());
    }
    if (!step.keepsHoles) createHoles(step);
    if (step.touch == LessonStep::SameTouches) {
        mask().cutHoles();
    } else {
        allowTouches(step);  // also cuts the holes
    }
    showHand(step);
}

// Creates the shapes of the holes, which `showMask` then cuts into the mask.
void BattleGuide::createHoles(const LessonStep& step) {
    auto& shapes = mask().highlights;
    shapes.clear();
    for (const GemCell& cell : step.gems) {
        Sprite* gem = Sprite::create(step.gemShape);
        gem->setPosition(battle()->GetBallPostion(cell.row, cell.col));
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

// Sets which touches reach the battle.
void BattleGuide::allowTouches(const LessonStep& step) {
    const Rect area = step.swap ? areaOf(*step.swap) : step.area;
    const bool ignoresOtherTaps = step.touch != LessonStep::TapContinues;
    mask().SetTouchArea({}, area, ignoresOtherTaps);
}

// Returns the rectangle around the two gems of a swap.
Rect BattleGuide::areaOf(const GemSwap& swap) const {
    constexpr float gemEdge = 80;
    const Vec2 from = battle()->GetBallPostion(swap.from.row, swap.from.col);
    const Vec2 to = battle()->GetBallPostion(swap.to.row, swap.to.col);
    const Vec2 corner{std::min(from.x, to.x), std::min(from.y, to.y)};
    return {corner - Vec2(gemEdge, gemEdge) / 2,
            {std::abs(from.x - to.x) + gemEdge, std::abs(from.y - to.y) + gemEdge}};
}

void BattleGuide::showHand(const LessonStep& step) {
    constexpr float dragSeconds = 0.5f;
    mask().DetachMoveHand();
    if (step.swap) {
        const auto& [from, to] = *step.swap;
        const Vec2 start = battle()->GetBallPostion(from.row, from.col);
        mask().AttachMoveHand(start, battle()->GetBallPostion(to.row, to.col) - start, dragSeconds);
    }
    if (step.hand) mask().AttachMoveHand(step.hand->from, step.hand->by, dragSeconds);
}

void BattleGuide::say(int words) {
    if (words == LessonStep::noWords) return mask().SetDialogueContentNew("", "", "");
    mask().SetDialogueContentForType(
        CGameData::getInstance()->getLanguageFromConfig("Guide_Language", words, ""));
}
