// Shows a chest that the player has just won. It bursts in, stays for a moment and flies to its place.
#include "UI/Chests/ChestBoxShow.h"

#include "UI/Chests/ChestRules.h"
#include "UI/ScreenTools.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr int raysZ = 1000, chestZ = 1001, burstZ = 1002;
constexpr float secondsUntilChest = 0.2f, secondsShown = 1.5f, flightSeconds = 0.5f;
constexpr const char *burst = "interfacetiantibaoxiang01_1", *turningRays = "interfacetiantibaoxiang02_1";
constexpr const char* plainestQuality = "a";  // for qualities that have no picture
constexpr const char *layoutFile = "BXDH.csb", *chestImage = "Image_1";

}  // namespace

ChestBoxShow* ChestBoxShow::create(const std::string& quality, Vec2 target) {
    return make<ChestBoxShow>(quality, target);
}

bool ChestBoxShow::init(const std::string& quality, Vec2 target) {
    if (!Layer::init()) return false;
    swallowTouches(this);
    playSpine(burst, this, {.z = burstZ, .isLight = true});
    Node* layout = addLayout(this, layoutFile, chestZ);
    layout->setVisible(false);
    const std::string picture = chestPicture(quality);
    setPicture(layout, chestImage, picture.empty() ? chestPicture(plainestQuality) : picture);
    runAction(sequence(wait(secondsUntilChest), call([this, layout] { appear(layout); }), wait(secondsShown),
                       call([this, layout, target] { flyAway(layout, target); })));
    return true;
}

void ChestBoxShow::appear(Node* layout) {
    playSound("ladder_chest.mp3");
    Spine* rays = playSpine(turningRays, this, {.z = raysZ, .isLight = true, .loops = true});
    if (rays) rays->runAction(sequence(wait(secondsShown), removeSelf()));
    layout->setVisible(true);
    playLayout(layout, layoutFile, 0, /*loops=*/false);
}

// The layout covers the whole screen, so `target` is the same position inside it.
void ChestBoxShow::flyAway(Node* layout, Vec2 target) {
    Node* chest = find(layout, chestImage);
    if (!chest) return land();
    playSound("battle_card_convert.mp3");
    layout->stopAllActions();  // the layout's own animation also moves the chest
    chest->stopAllActions();
    chest->runAction(together(moveTo(flightSeconds, target), scaleTo(flightSeconds, 0.5f)));
    callAfter(flightSeconds, [this] { land(); });
}

void ChestBoxShow::land() {
    UICallbackTarget();  // tells the screen below to show the chest
    removeFromParent();
}
