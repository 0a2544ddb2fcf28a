// Shows one slot for a ladder chest. All slots use the same layout, which contains the parts for every state.
#include "UI/Chests/ChestSlot.h"

#include <utility>

#include "Parse/CGameData.h"
#include "UI/Chests/ChestRules.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Timeline.h"

namespace {

constexpr const char* slotFile = "TianTiBaoX0.csb";
constexpr const char *chestImage = "Image_LB0", *openChestImage = "opened";
constexpr CountdownKeys timeLeft{.days = nullptr, .hours = "key4", .minutes = "key3", .seconds = "key5"};

// The first and the last frame of the two motions in the layout's timeline.
struct Motion {
    float firstFrame, lastFrame;
};
constexpr Motion resting{120, 470}, dancing{470, 668};

void playMotion(Node* layout, const Motion& motion) {
    auto* timeline = Layouts::timeline(slotFile);
    layout->runAction(timeline);
    timeline->play(motion.firstFrame, motion.lastFrame, true);
}

}  // namespace

ChestSlot::ChestSlot(Node* screen, Vec2 position, Kind kind, std::function<void(Ref*)> touched)
    : kind(kind), layout(addLayout(screen, slotFile, 1)) {
    layout->setPosition(position);
    playMotion(layout, resting);
    setText(layout, "Text_DJJS", textOf("key7"));  // "Tap to unlock"
    setText(layout, "Text_BXW", textOf("key8"));   // "No chest"
    if (kind == ForFreeChest) setPicture(layout, chestImage, "icon_tiantibaoxiang01.png");
    for (const char* unused : {"Image_BG2", "Text_DK"}) hide(layout, unused);

    if (const Node* clock = find(layout.get(), "Image_SJZ"))
        clockHands = playSpine("interface_clockswalk_0", clock->getParent(),
                               {.place = clock->getPosition(), .loops = true});
    glow = playSpine("interfacettbxdjsbxc_1", screen, {.place = placeOfChest(), .loops = true});
    if (glow) glow->setVisible(false);

    if (const Node* ground = find(layout.get(), "Image_BG0"))
        addInvisibleButton(ground->getParent(), ground->getBoundingBox(), std::move(touched));
}

Vec2 ChestSlot::placeOfChest() const {
    return layout->getPosition() + Vec2(165, 260);
}

void ChestSlot::show(const ChestData& chest) {
    quality = chest.quality;
    setDancing(chest.status == ChestStatus::Ready);
    showParts(chest);
    showTexts(chest);
    showClock(chest.status == ChestStatus::Counting);
}

void ChestSlot::showParts(const ChestData& chest) {
    const bool isFree = kind == ForFreeChest;
    const bool isWaiting = chest.status == ChestStatus::Waiting;
    const bool isCounting = chest.status == ChestStatus::Counting;
    const bool isReady = chest.status == ChestStatus::Ready;
    const bool hasChest = isWaiting || isCounting || isReady;

    for (const char* part : {chestImage, "Image_GX0"})  // the chest and the rays behind it
        setShown(layout, part, isFree || hasChest);
    for (const char* part : {"Image_SJBG", "Image_SJZ", "Text_SJWB"})  // the countdown
        setShown(layout, part, isCounting);
    setShown(layout, "Text_DW0", isFree && !isReady);  // the name of the free chest

    // The name of a won chest, the length of its countdown, and the button "Tap to unlock"
    for (const char* part : {"Text_DW", "Text_JSDJS", "Image_DJJS", "Text_DJJS"})
        setShown(layout, part, !isFree && isWaiting);
    setShown(layout, "Text_LJDK", !isFree && (isCounting || isReady));  // "Open now" or "Open"
    setShown(layout, "Text_BXW", !isFree && !hasChest);                 // "No chest"
    const bool isLocked = chest.status == ChestStatus::Locked;
    setShown(layout, "Text_KQTJ", !isFree && isLocked);  // the ladder grade that unlocks the slot
    setShown(layout, "Image_BG1", !isFree);              // the outline below the chest
    if (Node* outline = find(layout.get(), "Image_BG1")) outline->setOpacity(hasChest ? 255 : 100);

    const std::string picture = chestPicture(chest.quality);
    if (!isFree && hasChest && !picture.empty()) setPicture(layout, chestImage, picture);
}

void ChestSlot::showTexts(const ChestData& chest) {
    for (const char* name : {"Text_DW0", "Text_DW"}) setText(layout, name, chest.awardName);
    setText(layout, "Text_JSDJS", countdownWords(chest.waitTime, timeLeft));
    setText(layout, "Text_SJWB", countdownWords(secondsUntil(chest.canGetTime), timeLeft));
    const bool isReady = chest.status == ChestStatus::Ready;
    setText(layout, "Text_LJDK", textOf(isReady ? "key9" : "key11"));  // "Open" or "Open now"
    const int neededGrade = CGameData::getInstance()->unlockExladderboxNeedGrade;
    setText(layout, "Text_KQTJ", format(textOf("key2"), neededGrade));  // "Opens at ladder grade %d"
}

void ChestSlot::showClock(bool isCounting) {
    if (clockHands) clockHands->setVisible(isCounting);
    if (!glow || glow->isVisible() == isCounting) return;
    glow->setVisible(isCounting);
    if (isCounting) glow->playForever("animation");  // from its first frame
}

void ChestSlot::setDancing(bool isReady) {
    if (isDancing == isReady) return;
    isDancing = isReady;
    layout->stopAllActions();
    playMotion(layout, isReady ? dancing : resting);
}

void ChestSlot::showOpenChest() {
    const std::string picture =
        kind == ForFreeChest ? "icon_tiantibaoxiang01_open.png" : chestPicture(quality, "_open");
    if (!picture.empty()) setPicture(layout, openChestImage, picture);
    setShown(layout, openChestImage, true);
    hide(layout, chestImage);
}

void ChestSlot::removeOpenChest() {
    hide(layout, openChestImage);
}
