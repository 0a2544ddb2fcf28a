/*
 * Loads an animation from its .json and .atlas files and attaches it to a parent. `playSpine`
 * relies on `CREATE_COMMON_SPINE` for this, then applies its options and starts the animation.
 */
#include "UI/Helpers/Spines.h"

#include "Tools/PathTools.h"
#include "engine/skeleton/Spine.h"

Spine* CREATE_COMMON_SPINE(const std::string& name, Node* parent, bool additive, Vec2 anchor) {
    auto path = [&](const char* ending) {
        return PathTools::getInstance()->convertRealPath(name + ending, PathKind::SpineAnime);
    };
    Spine* spine = Spine::create(path(".json"), path(".atlas"));
    if (!spine) return nullptr;
    spine->setAnchorPoint(anchor);
    const Size size = parent->getContentSize();
    spine->setPosition(size.width / 2, size.height / 2);
    parent->addChild(spine, 1000);
    if (additive) spine->setBlendFunc(BlendFunc::additive());
    return spine;
}

Spine* playSpine(const std::string& name, Node* parent, const SpineLook& look) {
    // The parent is checked first because `CREATE_COMMON_SPINE` reads its size.
    Spine* spine = parent ? CREATE_COMMON_SPINE(name, parent, look.isLight, look.anchor) : nullptr;
    if (!spine) return nullptr;
    if (look.place) spine->setPosition(*look.place);
    // Replaces the order 1000 under which the animation was added.
    spine->setLocalZOrder(look.z);
    spine->setScale(look.scale);
    spine->setAnimation(0, "animation", look.loops);
    return spine;
}
