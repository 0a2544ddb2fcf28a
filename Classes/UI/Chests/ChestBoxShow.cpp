#include "UI/Chests/ChestBoxShow.h"

#include "Tools/AudioManager.h"
#include "UI/Chests/ChestRules.h"
#include "UI/ScreenTools.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr Vec2 middle{0.5f, 0.5f};
constexpr int raysZ = 1000, chestZ = 1001, burstZ = 1002;

}  // namespace

ChestBoxShow* ChestBoxShow::create(const std::string& quality, Vec2 target) {
    return make<ChestBoxShow>(quality, target);
}

bool ChestBoxShow::init(const std::string& quality, Vec2 target) {
    if (!Layer::init()) return false;
    swallowTouches(this);
    if (Spine* burst = CREATE_CARD_SPINE("interfacetiantibaoxiang01_1", this, middle)) {
        burst->setLocalZOrder(burstZ);
        burst->setAnimation(0, "animation", false);
    }
    Node* layout = addLayout(this, "BXDH.csb", chestZ);
    layout->setVisible(false);
    const std::string picture = chestPicture(quality);
    setPicture(layout, "Image_1", picture.empty() ? chestPicture("a") : picture);
    runAction(sequence(wait(0.2f), call([this, layout] { appear(layout); }), wait(1.5f),
                       call([this, layout, target] { flyAway(layout, target); })));
    return true;
}

void ChestBoxShow::appear(Node* layout) {
    AudioManager::getInstance()->PlaySound("ladder_chest.mp3", false);
    if (Spine* rays = CREATE_CARD_SPINE("interfacetiantibaoxiang02_1", this, middle)) {
        rays->setLocalZOrder(raysZ);
        rays->setAnimation(0, "animation", true);
        rays->runAction(sequence(wait(1.5f), removeSelf()));
    }
    layout->setVisible(true);
    playLayout(layout, "BXDH.csb", 0, false);
}

void ChestBoxShow::flyAway(Node* layout, Vec2 target) {
    Node* chest = find(layout, "Image_1");
    if (!chest) return land();
    AudioManager::getInstance()->PlaySound("battle_card_convert.mp3", false);
    layout->stopAllActions();
    chest->stopAllActions();
    chest->runAction(together(moveTo(0.5f, target), scaleTo(0.5f, 0.5f)));
    runAction(sequence(wait(0.5f), call([this] { land(); })));
}

void ChestBoxShow::land() {
    UICallbackTarget();
    removeFromParent();
}
