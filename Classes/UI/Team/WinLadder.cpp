// The ladder panel after a victory. It shows the tokens of the player's city and the chest that the player
// has won.
#include "Parse/CGameData.h"
#include "UI/Chests/ChestBoxShow.h"
#include "UI/Chests/ChestRules.h"
#include "UI/ScreenTools.h"
#include "UI/Team/WinLayer.h"
#include "engine/base/Format.h"

namespace {

constexpr const char* plainestChest = "a";  // a chest quality
constexpr int chestZ = 1002;

}  // namespace

void WinLayer::fillLadderPanel(Node* panel, bool /*animate*/) {
    // This text has no room for the name of the city, so its placeholder stays empty.
    if (showCityTokens(panel, format(textOf("key5090"), ""))) makeRoomForTokens(panel);  // "City tokens"
    const std::string& chestName = CGameData::getInstance()->ladderAwardName;  // empty: no free slot
    setText(panel, "Text_LB", chestName);
    setPicture(panel, "Image_LB", "icon_tiantibaoxiang00.png");  // an outline until the chest lands there
    setShown(panel, "noRoom", chestName.empty());
}

// Centres the tokens and the chest, as a group, where the layout has only the chest.
void WinLayer::makeRoomForTokens(Node* panel) {
    Node *token = find(panel, "Image_DB"), *box = find(panel, "Image_LB");
    if (!token || !box) return;
    const float distance = (token->getPositionX() - box->getPositionX()) / 2;
    for (const char* part : {"Image_DB", "Text_DB", "Text_DB1", "Image_LB", "Text_LB"}) {
        if (Node* node = find(panel, part)) node->setPositionX(node->getPositionX() - distance);
    }
}

// Makes the chest that the player has won fly to its place on the panel. `ResultLayer` calls this when the
// badge shows the new standing, and again if the player skips the animations during the flight.
void WinLayer::onNewStandingShown() {
    const auto* game = CGameData::getInstance();
    if (game->ladderAwardName.empty()) return;
    if (hasChestLanded) return showChestPicture();  // skipping the animations has rebuilt the panel
    const Node* place = find(this, "Image_LB");
    if (!place) return;
    const Size size = place->getContentSize();
    const Vec2 middle = place->convertToWorldSpace({size.width / 2, size.height / 2});
    auto* show = ChestBoxShow::create(game->ladderAwardQuality, middle);
    show->ADDUITarget({this, &WinLayer::chestLanded});
    addChild(show, chestZ);
    chest = show;  // while it exists, the screen stays open: see `hasMoreToShow`
}

void WinLayer::chestLanded(Ref*) {
    hasChestLanded = true;
    showChestPicture();
}

// Replaces the outline on the panel with the chest.
void WinLayer::showChestPicture() {
    const std::string picture = chestPicture(CGameData::getInstance()->ladderAwardQuality);
    setPicture(this, "Image_LB", picture.empty() ? chestPicture(plainestChest) : picture);
}
