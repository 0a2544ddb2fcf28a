#include "UI/CityConstruction/OpeningBox.h"

#include "Tools/AudioManager.h"
#include "UI/UIBaseLayer.h"
#include "engine/base/Format.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr const char *openBox = "icon_baoxiang01.png", *fullBox = "icon_baoxiang02.png";
constexpr Vec2 middle{0.5f, 0.5f};
constexpr float frame = 1 / 60.f;  // in seconds

}  // namespace

OpeningBox* OpeningBox::create(Vec2 from) {
    return make<OpeningBox>(from);
}

bool OpeningBox::init(Vec2 from) {
    AudioManager::getInstance()->PlaySound("battle_card_convert.mp3", false);
    addBox(from);
    addBurst();
    return true;
}

void OpeningBox::addBox(Vec2 from) {
    Sprite* box = Sprite::create(fullBox);
    box->setAnchorPoint({1, 0});
    box->setScale(0.36f);
    box->setPosition(from);
    addChild(box, 1000);
    const auto [width, height] = box->getContentSize();
    const Vec2 above{width + 677, 550 - height}, centre{width + 677, 375 - height};
    auto* growth = sequence(scaleTo(8 * frame, 2), scaleTo(5 * frame, 2, 1.9f), scaleTo(3 * frame, 2, 2.06f),
                            scaleTo(3 * frame, 2));
    auto* shake = sequence(turnTo(2 * frame, 6.375f), turnTo(2 * frame, -6.375f));
    auto* tremble = sequence(wait(22 * frame), repeat(shake, 4), turnTo(2 * frame, 0));
    box->runAction(sequence(wait(13 * frame),
                            together(splineTo(13 * frame, {from, above, centre}, 0), growth, tremble)));
    box->runAction(
        sequence(wait(13 * frame), fadeOut(0.01f), fadeIn(4 * frame), wait(34 * frame), call([this, box] {
                     box->setPicture(openBox);
                     box->setPosition(box->getPosition() + Vec2(37, -12));
                     hasOpened = true;
                 })));

    if (Spine* glow = CREATE_COMMON_SPINE("interface_zhengfubaoxiang05", box, true, middle)) {
        glow->setLocalZOrder(10);
        glow->setPosition(120, 150);
        glow->setAnimation(0, "animation", true);
    }
}

void OpeningBox::addBurst() {
    struct Light {
        int number, z;
        Vec2 place;
        bool isAdditive;
        float delay;  // in frames
        bool loops;
    };
    constexpr Light lights[] = {{1, 999, {657, 288}, true, 25, false},
                                {2, 1001, {661, 289}, true, 50, true},
                                {6, 1001, {645, 352}, true, 50, true},
                                {4, 1002, {686, 417}, true, 50, true},
                                {3, 998, {690, 415}, false, 49, false}};
    for (const Light& light : lights) {
        Spine* spine = CREATE_COMMON_SPINE(format("interface_zhengfubaoxiang0%d", light.number), this,
                                           light.isAdditive, middle);
        if (!spine) continue;
        spine->setLocalZOrder(light.z);
        spine->setPosition(light.place);
        spine->runAction(sequence(wait(light.delay * frame), call([spine, loops = light.loops] {
                                      spine->setAnimation(0, "animation", loops);
                                  })));
    }
}
