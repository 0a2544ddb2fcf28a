#include "host/drive/Pupil.h"

#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "host/drive/NodeTree.h"

namespace {

constexpr Vec2 anywhere{667, 690};
constexpr float gem = 80;  // a swap is shown by an area of two gems

// Two gems beside each other are exchanged from the left, two above each other from above.
Pupil::Touch inArea(const Rect& area) {
    const Size size = area.size;
    const Vec2 first = area.origin + Vec2(gem / 2, gem / 2);
    if (size == Size(2 * gem, gem)) return {first, first + Vec2(gem, 0)};
    if (size == Size(gem, 2 * gem)) return {first + Vec2(0, gem), first};
    const Vec2 middle = area.origin + Vec2(size.width / 2, size.height / 2);
    return {middle, middle};
}

}  // namespace

std::optional<Pupil::Touch> Pupil::next() {
    const MaskLayer& mask = *MaskLayer::getInstance();
    if (mask.maskRoot) {
        if (!mask.canClick) return {};
        if (!mask.eatOutsideTouches) return Touch{anywhere, anywhere};
        if (mask.touchRect.size.width <= 0) return {};
        return inArea(mask.touchRect);
    }
    Node* scene = Director::getInstance()->getRunningScene();
    if (Node* button = scene ? findShown(scene, "btn_GM") : nullptr) {
        const Size size = button->getContentSize();
        const Vec2 place = button->convertToWorldSpace({size.width / 2, size.height / 2});
        return Touch{place, place};
    }
    return Touch{anywhere, anywhere};
}
