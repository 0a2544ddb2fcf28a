#include "host/players/Pupil.h"

#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/skeleton/Spine.h"
#include "host/NodeTree.h"

namespace {

constexpr Vec2 anywhere{667, 690};
constexpr const char* award = "Text_JJCJL";

Stroke tapAt(Vec2 place) {
    return {place, place};
}

Vec2 centreOf(const Rect& area) {
    return area.origin + Vec2(area.size.width / 2, area.size.height / 2);
}

}  // namespace

std::optional<Stroke> Pupil::next() {
    Node* scene = Director::getInstance()->getRunningScene();
    auto tapOn = [scene](const char* name) -> std::optional<Stroke> {
        Node* node = scene ? findShown(scene, name) : nullptr;
        if (!node) return {};
        return tapAt(middleOf(node));
    };
    const MaskLayer& mask = *MaskLayer::getInstance();
    if (scene && findShown(scene, award)) return tapOn("btn_ZF");  // it lies over all, also over a guide
    if (!mask.maskRoot) return tapOn("btn_GM").value_or(tapAt(anywhere));
    if (!mask.canClick) return {};
    if (!mask.eatOutsideTouches) return tapAt(anywhere);
    if (mask.moveHand) return Stroke{mask.dragFrom, mask.dragTo};
    if (mask.touchRect.size.width > 0) return tapAt(centreOf(mask.touchRect));
    if (mask.clickHand) return tapAt(mask.clickHand->getPosition());
    return {};
}
