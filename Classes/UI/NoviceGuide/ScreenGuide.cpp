// Performs the steps of a guide that explains a screen: it cuts holes in the tutorial's mask, shows words and
// a hand, and decides which touches reach the screen. `GuideStep` describes a step.

#include "UI/NoviceGuide/ScreenGuide.h"

#include <algorithm>
#include <cassert>
#include <cmath>
#include <numbers>

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "UI/UIBaseLayer.h"
#include "engine/base/NotificationCenter.h"
#include "engine/draw/DrawNode.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Widget.h"

namespace {

MaskLayer& mask() {
    return *MaskLayer::getInstance();
}

void removeMask() {
    mask().highlights.clear();
    mask().DetachMaskLayer();
}

Node* createDisc(float radius) {
    constexpr int corners = 60;
    std::vector<Vec2> edge;
    for (int i = 0; i < corners; ++i) {
        const float angle = static_cast<float>(i) * 2 * std::numbers::pi_v<float> / corners;
        edge.push_back(Vec2(std::cos(angle), std::sin(angle)) * radius);
    }
    auto* disc = DrawNode::create();
    disc->drawPolygon(edge, {255, 255, 255, 255});
    return disc;
}

// Returns a widget from a new copy of its layout, so the screen keeps its own.
RefPtr<Node> copyOfWidget(const std::string& file, const std::string& name) {
    const RefPtr<Node> layout = Layouts::load(file);
    const RefPtr<Node> copy = name.empty() ? layout.get() : find(layout.get(), name);
    if (!copy) return Node::create();  // `find` has reported the missing widget
    copy->removeFromParent(false);
    if (auto* widget = dynamic_cast<Widget*>(copy.get())) widget->setTouchEnabled(false);
    return copy;
}

RefPtr<Node> shapeOf(const GuideStep::Hole& hole) {
    if (hole.radius > 0) return createDisc(hole.radius);
    if (hole.file.ends_with(".csb")) return copyOfWidget(hole.file, hole.widget);
    return Sprite::create(hole.file);
}

void numberByOrder(std::vector<GuideStep>& steps) {
    int number = 1;
    for (GuideStep& step : steps) {
        assert(step.number == GuideStep::byOrder || step.number == number);
        step.number = number++;
    }
}

}  // namespace

GuideStep tapArea(Rect area, GuideStep step) {
    step.touch = GuideStep::OnlyArea;
    step.area = area;
    if (!step.hand) step.hand = Vec2(area.getMidX(), area.getMidY());
    return step;
}

std::string ScreenGuide::words(const char* part, int line) {
    return CGameData::getInstance()->getLanguageFromConfig("function_guide", line, part);
}

// Starts the first step after a short delay. Until then, the mask blocks all touches.
void ScreenGuide::Init(UIBaseLayer* host) {
    FunctionGuide::Init(host);
    removeMask();  // of the previous guide
    mask().AttachMaskLayer(host);
    mask().MaskColorVisble(false);
    mask().setCanClick(true);
    mask().SetTouchArea({}, {}, /*eat=*/true);
    mask().guideStep = firstStep();  // after `AttachMaskLayer`, which resets it
    goOnSoon(secondsUntilFirstStep);
}

// Runs after a tap or a delay, or when the screen calls `continueGuide`. Shows the step
// `MaskLayer::guideStep`.
void ScreenGuide::NewBieStepState(Ref*) {
    auto all = steps();
    numberByOrder(all);
    const auto step = std::ranges::find(all, mask().guideStep, &GuideStep::number);
    if (step == all.end()) return;
    if (step->end == GuideStep::IsOver) return finish();
    if (step->end == GuideStep::ContinuesElsewhere) return removeMask();
    if (hostLayer) show(*step);
}

void ScreenGuide::show(const GuideStep& step) {
    // Guides with two screens do not reset `guideEndBlocked`. If the previous guide has set it, leaving the
    // screen does not end this guide, which then starts over the next time.
    if (!hasTwoScreens) endWhenPlayerLeaves();
    if (step.isOverAll) mask().DetachMaskLayer();  // so that `AttachMaskLayer` can add it to another node
    mask().AttachMaskLayer(step.isOverAll ? hostLayer->getParent() : hostLayer.get());
    mask().SetMaskLayerZorder(step.z);
    mask().MaskColorVisble(step.isDark);
    mask().guideStep = step.number + 1;  // the next step to start
    say(step);
    cutHoles(step);
    showHand(step);
    if (step.message) post(step.message);
    if (step.lasts > 0) goOnSoon(step.lasts);
}

void ScreenGuide::say(const GuideStep& step) {
    mask().DetachDialogue();
    if (step.words.empty()) return;
    mask().AttachDialogue();
    mask().SetDialogueVec(step.wordsPlace);
    mask().SetDialogueContent(step.words, "", "");
}

// Cuts the holes in the dark layer, and sets which touches pass through it.
void ScreenGuide::cutHoles(const GuideStep& step) {
    mask().highlights.clear();
    for (const GuideStep::Hole& hole : step.holes) {
        const RefPtr<Node> shape = shapeOf(hole);
        if (hole.place) shape->setPosition(*hole.place);
        if (hole.scale != 1) shape->setScale(hole.scale);
        mask().highlights.pushBack(shape);
    }
    const bool blocksOtherTouches = step.touch != GuideStep::Anything;
    const bool ignoresOtherTaps = step.touch != GuideStep::TapContinues;
    mask().SetMaskSwallowTouches(blocksOtherTouches);
    mask().SetTouchArea({}, step.area, ignoresOtherTaps);
}

void ScreenGuide::showHand(const GuideStep& step) {
    constexpr float dragSeconds = 1;
    mask().DetachClickHand();
    mask().DetachMoveHand();
    if (step.hand) mask().AttachClickHand(*step.hand);
    if (step.drag) mask().AttachLongMoveHand(step.drag->from, step.drag->by, dragSeconds);
}

void ScreenGuide::finish() {
    keepWhenPlayerLeaves();
    removeMask();
    SceneManager::getInctanse()->DetachFlagUI();
}
