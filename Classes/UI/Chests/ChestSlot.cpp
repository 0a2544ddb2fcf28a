// Shows one slot for a ladder chest. All slots use the same layout, which contains the parts for every state.
#include "UI/Chests/ChestSlot.h"

#include <algorithm>
#include <cassert>
#include <utility>
#include <vector>

#include "Parse/CGameData.h"
#include "UI/Chests/ChestRules.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Timeline.h"

namespace {

// Draws one chest slot by switching parts of a shared layout on and off. The constructor builds
// everything that stays the same, and `show` then applies the chest's current data, so it can be
// called again and again. It compares the new status with `lastChest` to restart animations only
// when needed, and the same copy later supplies the quality for the picture of the open chest.
// Call `show` before `showOpenChest`, and again after `removeOpenChest` to bring the closed chest
// back.
constexpr const char* slotFile = "TianTiBaoX0.csb";
constexpr CountdownKeys timeLeft{.days = nullptr, .hours = "key4", .minutes = "key3", .seconds = "key5"};

// The parts of the layout
constexpr const char *chestImage = "Image_LB0", *openChestImage = "opened";
constexpr const char* rays = "Image_GX0";     // behind the chest
constexpr const char* outline = "Image_BG1";  // below the chest
constexpr const char *nameOfFreeChest = "Text_DW0", *nameOfWonChest = "Text_DW";
constexpr const char* waitingTime = "Text_JSDJS";  // the length of a countdown that has not started
constexpr const char *unlockButton = "Image_DJJS", *unlockWords = "Text_DJJS";
constexpr const char *clockFace = "Image_SJZ", *clockGround = "Image_SJBG", *timeLeftWords = "Text_SJWB";
constexpr const char* openWords = "Text_LJDK";
constexpr const char* noChestWords = "Text_BXW";
constexpr const char* gradeWords = "Text_KQTJ";  // the ladder grade that unlocks the slot

// All parts that some states hide. The next two functions return the visible parts for each state.
constexpr const char* changingParts[] = {
    chestImage,  rays,      outline,     nameOfFreeChest, nameOfWonChest, waitingTime,  unlockButton,
    unlockWords, clockFace, clockGround, timeLeftWords,   openWords,      noChestWords, gradeWords};

using Parts = std::vector<std::string>;

// Has no case for `Locked` or `Waiting`: with any status other than `Counting` and `Ready`, the
// free chest stays visible with its name.
Parts partsOfFreeChest(int status) {
    switch (status) {
        case ChestStatus::Counting:
            return {chestImage, rays, nameOfFreeChest, clockFace, clockGround, timeLeftWords};
        case ChestStatus::Ready: return {chestImage, rays};
        default: return {chestImage, rays, nameOfFreeChest};
    }
}

// The default is an empty slot. It looks like a locked one, but without the words about the grade.
Parts partsOfWonChest(int status) {
    switch (status) {
        case ChestStatus::Locked: return {outline, noChestWords, gradeWords};
        case ChestStatus::Waiting:
            return {outline, chestImage, rays, nameOfWonChest, waitingTime, unlockButton, unlockWords};
        case ChestStatus::Counting:
            return {outline, chestImage, rays, clockFace, clockGround, timeLeftWords, openWords};
        case ChestStatus::Ready: return {outline, chestImage, rays, openWords};
        default: return {outline, noChestWords};
    }
}

// The first and the last frame of the two motions in the layout's timeline.
struct Motion {
    float firstFrame, lastFrame;
};
constexpr Motion resting{120, 470}, dancing{470, 668};

// The timeline runs as an action of the layout, so `stopAllActions` on the layout ends it.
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
    setText(layout, unlockWords, textOf("key7"));   // "Tap to unlock"
    setText(layout, noChestWords, textOf("key8"));  // "No chest"
    if (kind == ForFreeChest) setPicture(layout, chestImage, "icon_tiantibaoxiang01.png");
    for (const char* unused : {"Image_BG2", "Text_DK"}) hide(layout, unused);

    if (const Node* face = find(layout.get(), clockFace))
        clockHands = playSpine("interface_clockswalk_0", face->getParent(),
                               {.place = face->getPosition(), .loops = true});
    // The glow is a child of the screen, not of the layout, so it needs a position on the screen.
    // `placeOfChest` reads the layout's position, which must therefore be set before this.
    glow = playSpine("interfacettbxdjsbxc_1", screen, {.place = placeOfChest(), .loops = true});
    if (glow) glow->setVisible(false);

    // The touch area has the size of the slot's ground and lies in the same parent, because the
    // bounding box uses the parent's coordinates.
    if (const Node* ground = find(layout.get(), "Image_BG0"))
        addInvisibleButton(ground->getParent(), ground->getBoundingBox(), std::move(touched));
}

// A slot at (330, 0) has its chest at (495, 260).
Vec2 ChestSlot::placeOfChest() const {
    constexpr Vec2 chestInSlot{165, 260};
    return layout->getPosition() + chestInSlot;
}

void ChestSlot::show(const ChestData& chest) {
    // Must run before `lastChest` is overwritten, or no change of status would be noticed.
    animate(lastChest.status, chest.status);
    showParts(chest);
    showTexts(chest);
    lastChest = chest;
}

void ChestSlot::showParts(const ChestData& chest) {
    const bool isFree = kind == ForFreeChest;
    const Parts shown = isFree ? partsOfFreeChest(chest.status) : partsOfWonChest(chest.status);
    // The loop below only touches `changingParts`, so a part missing from that list would never be
    // switched on or off.
    assert(std::ranges::all_of(
        shown, [](const std::string& part) { return std::ranges::count(changingParts, part) > 0; }));
    const auto isShown = [&shown](const char* part) { return std::ranges::count(shown, part) > 0; };
    for (const char* part : changingParts) setShown(layout, part, isShown(part));
    // The free chest got its picture in the constructor and has no outline to fade.
    if (isFree) return;
    const bool hasChest = isShown(chestImage);
    // The outline is fainter while the slot is locked or empty.
    if (Node* node = find(layout.get(), outline)) node->setOpacity(hasChest ? 255 : 100);
    const std::string picture = chestPicture(chest.quality);
    if (hasChest && !picture.empty()) setPicture(layout, chestImage, picture);
}

// Fills in the texts for every state, even hidden ones; `showParts` decides which of them are
// visible.
void ChestSlot::showTexts(const ChestData& chest) {
    for (const char* name : {nameOfFreeChest, nameOfWonChest}) setText(layout, name, chest.awardName);
    setText(layout, waitingTime, countdownWords(chest.waitTime, timeLeft));
    setText(layout, timeLeftWords, countdownWords(secondsUntil(chest.canGetTime), timeLeft));
    const bool isReady = chest.status == ChestStatus::Ready;
    setText(layout, openWords, textOf(isReady ? "key9" : "key11"));  // "Open" or "Open now"
    const int neededGrade = CGameData::getInstance()->unlockExladderboxNeedGrade;
    setText(layout, gradeWords, format(textOf("key2"), neededGrade));  // "Opens at ladder grade %d"
}

// Starts the animations for a new status. Does not restart animations that are already running.
void ChestSlot::animate(int oldStatus, int status) {
    const bool wasReady = oldStatus == ChestStatus::Ready, isReady = status == ChestStatus::Ready;
    if (isReady != wasReady) {
        // Removes the old motion first, since otherwise both timelines would run on the layout at
        // once.
        layout->stopAllActions();
        playMotion(layout, isReady ? dancing : resting);
    }
    const bool wasCounting = oldStatus == ChestStatus::Counting, isCounting = status == ChestStatus::Counting;
    // The clock hands are not among `changingParts`, so their visibility is set here on each call.
    // That also hides them on the first call if nothing is counting down.
    if (clockHands) clockHands->setVisible(isCounting);
    if (glow && isCounting != wasCounting) {
        glow->setVisible(isCounting);
        if (isCounting) glow->playForever("animation");  // from its first frame
    }
}

// Takes the quality from the chest shown last, because the entry in `chestList` may already have
// changed when the chest opens. The screen must not call `show` on this slot meanwhile, or the
// closed chest could appear over the open one.
void ChestSlot::showOpenChest() {
    const std::string picture =
        kind == ForFreeChest ? "icon_tiantibaoxiang01_open.png" : chestPicture(lastChest.quality, "_open");
    if (!picture.empty()) setPicture(layout, openChestImage, picture);
    setShown(layout, openChestImage, true);
    hide(layout, chestImage);
}

// Leaves the closed chest hidden too. The next `show` decides whether the slot has a chest again.
void ChestSlot::removeOpenChest() {
    hide(layout, openChestImage);
}
