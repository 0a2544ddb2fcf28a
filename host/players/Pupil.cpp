// Finds out where a guide wants the player to touch the screen.
#include "host/players/Pupil.h"

#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/skeleton/Spine.h"
#include "host/NodeTree.h"

namespace {

constexpr Vec2 emptySpot{667, 690};
constexpr const char *rewardTitle = "Text_JJCJL", *rewardOk = "btn_ZF", *nextButton = "btn_GM";

Stroke tapAt(Vec2 position) {
    return {position, position};
}

Vec2 centreOf(const Rect& area) {
    return area.origin + Vec2(area.size.width / 2, area.size.height / 2);
}

}  // namespace

std::optional<Stroke> Pupil::next() {
    Node* scene = Director::getInstance()->getRunningScene();
    auto tapOn = [scene](const char* name) -> std::optional<Stroke> {
        const Node* node = findShown(scene, name);
        if (!node) return {};
        return tapAt(middleOf(node));
    };
    if (findShown(scene, rewardTitle))
        return tapOn(rewardOk);  // rewards are drawn on top of everything, even guides
    const MaskLayer& guide = *MaskLayer::getInstance();
    if (!guide.maskRoot) return tapOn(nextButton).value_or(tapAt(emptySpot));
    if (!guide.canClick) return {};
    if (!guide.eatOutsideTouches) return tapAt(emptySpot);  // the guide only shows a text
    if (guide.moveHand) return Stroke{guide.dragFrom, guide.dragTo};
    if (guide.touchRect.size.width > 0) return tapAt(centreOf(guide.touchRect));
    if (guide.clickHand) return tapAt(guide.clickHand->getPosition());
    return {};
}
