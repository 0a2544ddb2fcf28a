// The button of the ladder chests in the hub. A chest that is ready shakes until the hub closes. The player
// can only open it on another screen, so the shaking never has to stop.
#include "UI/Hub/HubChest.h"

#include <algorithm>

#include "Parse/CGameData.h"
#include "UI/Chests/ChestRules.h"
#include "UI/ScreenTools.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"
#include "engine/ui/Timeline.h"

namespace {

constexpr const char* bestQuality = "d";
constexpr float shakingPlace = 0.26f;  // the centre of the shaking chest, as a fraction of the button's size
// The parts of the hub's animation in which the chest shakes and its glow pulses.
constexpr const char* hubLayout = "123.csb";
constexpr float firstShakingFrame = 240, firstGlowingFrame = 241, lastShakingFrame = 440;
constexpr CountdownKeys chestCountdown{
    .days = nullptr, .hours = "key603", .minutes = "key602", .seconds = "key604"};

// Chests of an unknown quality look like the best one. The first chest in the list is free and has a picture
// of its own. To recognise it, this function needs the chest in the list, not a copy.
std::string pictureOf(const ChestData& chest) {
    const bool isFree = &chest == &CGameData::getInstance()->chestList.front();
    if (isFree) return "icon_tiantibaoxiang01.png";
    const std::string picture = chestPicture(chest.quality);
    return picture.empty() ? chestPicture(bestQuality) : picture;
}

// Returns the chest whose countdown ends next, or null if none is counting down.
const ChestData* nextChest() {
    const ChestData* next = nullptr;
    for (const ChestData& chest : CGameData::getInstance()->chestList) {
        if (chest.status == ChestStatus::Counting && (!next || chest.canGetTime < next->canGetTime))
            next = &chest;
    }
    return next;
}

}  // namespace

void HubChest::collect(Node* hubPanel) {
    panel = hubPanel;
    if (const Node* place = find(panel.get(), "Image_SJZ")) {
        clock = playSpine("interface_clockswalk_0", place->getParent(),
                          {.place = place->getPosition(), .scale = 0.5f, .loops = true, .anchor = {0, 0}});
    }
    showClock(false);
}

// Shows or hides the clock, the time that is left, and the background of both.
void HubChest::showClock(bool isShown) {
    for (const char* part : {"Image_SJZ", "Image_SJBG", "Text_SJWB"}) setShown(panel, part, isShown);
    if (clock) clock->setVisible(isShown);
}

// If no chest is ready or counting down, the button stays as it is.
void HubChest::update() {
    markReadyChests();
    const auto& chests = CGameData::getInstance()->chestList;
    const auto ready = std::ranges::find(chests, int{ChestStatus::Ready}, &ChestData::status);
    if (ready != chests.end()) return showReadyChest(*ready);
    if (const ChestData* next = nextChest()) showRunningChest(*next);
}

Button* HubChest::showChest(const ChestData& chest) {
    auto* button = find<Button>(panel.get(), "btn_TTBX");
    if (!button) return nullptr;
    button->loadTextureNormal(pictureOf(chest));
    button->loadTexturePressed(pictureOf(chest));
    return button;
}

void HubChest::showRunningChest(const ChestData& chest) {
    showClock(true);
    setText(panel, "Text_SJWB", countdownWords(secondsUntil(chest.canGetTime), chestCountdown));
    showChest(chest);
}

// Shows a chest that can be opened, which shakes and glows.
void HubChest::showReadyChest(const ChestData& chest) {
    showClock(false);
    Button* button = showChest(chest);
    if (!button || isShining) return;
    isShining = true;
    const Size size = button->getContentSize();
    button->setAnchorPoint({0.5f, 0.5f});  // the chest shakes around its centre
    button->setPosition(button->getPosition() + Vec2(size.width, size.height) * shakingPlace);
    playLayout(button, hubLayout)->play(firstShakingFrame, lastShakingFrame, true);
    if (Node* glow = find(panel.get(), "Image_TTGbg"))
        playLayout(glow, hubLayout)->play(firstGlowingFrame, lastShakingFrame, true);
}
