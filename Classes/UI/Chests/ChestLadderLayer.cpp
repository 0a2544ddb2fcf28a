// The screen with the four ladder chests. The first chest is free: it counts down by itself, again and again.
// The other chests are won in ladder duels, and their countdowns wait until the player starts them.
#include "UI/Chests/ChestLadderLayer.h"

#include <algorithm>
#include <utility>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/Chests/ChestDeblockLayer.h"
#include "UI/Chests/ChestRules.h"
#include "UI/HelpUILayer/RewardTipLayer.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timeline.h"

namespace {

constexpr const char* slotFile = "TianTiBaoX0.csb";
constexpr float slotWidth = 330;
constexpr Vec2 firstChest{177, 407}, lastChest{1168, 410};  // where the layout has them on the screen
constexpr int dialogZ = 5000;
constexpr float dialogClosingSeconds = 0.3f, openLidSeconds = 0.4f, rewardsAppearSeconds = 0.5f;
constexpr float unlockingSeconds = 1.5f;
constexpr CountdownKeys timeLeft{.days = nullptr, .hours = "key4", .minutes = "key3", .seconds = "key5"};

// The first and the last frame of the two motions in a slot's timeline.
constexpr std::pair<float, float> restingFrames{120, 470}, dancingFrames{470, 668};

// Sets of chest states, with one bit for each `ChestStatus`.
constexpr unsigned locked = 1u << ChestStatus::Locked, empty = 1u << ChestStatus::Empty,
                   waiting = 1u << ChestStatus::Waiting, counting = 1u << ChestStatus::Counting,
                   ready = 1u << ChestStatus::Ready;
constexpr unsigned never = 0, withChest = waiting | counting | ready, always = locked | empty | withChest;

// The parts of a slot's layout. Each part is visible only in certain states of the chest. The part "opened",
// an open chest, is missing here, because `openChest` shows and hides it.
struct Part {
    const char* name;
    unsigned inFirstSlot, inOtherSlots;
};
constexpr Part parts[] = {
    {"Image_LB0", always, withChest},      // the chest
    {"Image_GX0", always, withChest},      // the rays behind it
    {"Image_BG1", never, always},          // the outline below it
    {"Text_DW0", always & ~ready, never},  // the name of the first chest
    {"Text_DW", never, waiting},           // the name of another chest
    {"Text_JSDJS", never, waiting},        // the length of the countdown
    {"Image_DJJS", never, waiting},        // the button "Tap to unlock"
    {"Text_DJJS", never, waiting},
    {"Image_SJBG", counting, counting},  // the countdown
    {"Image_SJZ", counting, counting},
    {"Text_SJWB", counting, counting},
    {"Text_LJDK", never, counting | ready},  // the button "Open now" or "Open"
    {"Text_BXW", never, locked | empty},     // "No chest"
    {"Text_KQTJ", never, locked},            // the ladder grade that unlocks the slot
    // Leftovers in the layout:
    {"Image_BG2", never, never},
    {"Text_DK", never, never},
};

// Returns the chest's state as a set with one bit. A slot with an invalid state counts as empty.
unsigned stateOf(const ChestData& chest) {
    const bool isValid = chest.status >= ChestStatus::Locked && chest.status <= ChestStatus::Ready;
    return isValid ? 1u << chest.status : empty;
}

void playMotion(Node* layout, const std::pair<float, float>& frames) {
    auto* motion = Layouts::timeline(slotFile);
    layout->runAction(motion);
    motion->play(frames.first, frames.second, true);
}

// Returns the distance from the first slot to this one.
Vec2 distanceToSlot(size_t index) {
    return {slotWidth * static_cast<float>(index), 0};
}

}  // namespace

ChestLadderLayer* ChestLadderLayer::create() {
    return make<ChestLadderLayer>();
}

bool ChestLadderLayer::init() {
    if (!Layer::init()) return false;
    swallowTouches(this);
    Node* root = addBackground("tiantijunqi.csb");
    setText(root, "Text_13", textOf("key12"));    // "Ladder chests"
    setText(root, "Text_13_0", textOf("key13"));  // "Win ladder duels to earn chests."
    const Node* first = find(root, "TianTiBaoX0");
    for (size_t i = 0; i < slotCount && first; ++i) addSlot(i, first->getPosition() + distanceToSlot(i));

    Node* bar = addLayout(root, "TianTiBaoXS.csb");
    if (Node* place = find(root, "TianTiBaoXS")) bar->setPosition(place->getPosition());
    setDiamondText(find<Text>(bar, "Text_ZUAN"));
    bindQuietClick(bar, "btn_FH", [](Ref*) { SceneManager::getInctanse()->RunScece(Stage::Hub); });
    bindQuietClick(bar, "btn_ZUAN", [this](Ref*) { GoToStore(nullptr); });
    updateSelf();
    schedule(&ChestLadderLayer::updateSelf, 1);

    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &ChestLadderLayer::openTimeCallback, "cmd_opentimebox");
    center->addObserver(this, &ChestLadderLayer::unlockTimeCallback, "cmd_unlocktimebox");
    center->addObserver(this, &ChestLadderLayer::refresh, "cmd_starttimebox");
    return true;
}

void ChestLadderLayer::addSlot(size_t index, Vec2 position) {
    Slot& slot = slots[index];
    slot.layout = addLayout(this, slotFile, 1);
    slot.layout->setPosition(position);
    playMotion(slot.layout, restingFrames);
    setText(slot.layout, "Text_DJJS", textOf("key7"));  // "Tap to unlock"
    setText(slot.layout, "Text_BXW", textOf("key8"));   // "No chest"
    if (index == 0) setPicture(slot.layout, "Image_LB0", "icon_tiantibaoxiang01.png");

    if (const Node* clock = find(slot.layout.get(), "Image_SJZ"))
        slot.clockHands = playSpine("interface_clockswalk_0", clock->getParent(),
                                    {.place = clock->getPosition(), .loops = true});
    slot.glow = playSpine("interfacettbxdjsbxc_1", this,
                          {.place = firstChest + distanceToSlot(index), .loops = true});
    if (slot.glow) slot.glow->setVisible(false);

    if (const Node* ground = find(slot.layout.get(), "Image_BG0"))
        addInvisibleButton(ground->getParent(), ground->getBoundingBox(),
                           [this, index](Ref*) { itemClickBack(static_cast<int>(index)); });
}

// --- Showing the chests

void ChestLadderLayer::refresh(Ref*) {
    updateSelf();
}

void ChestLadderLayer::updateSelf(float) {
    markReadyChests();
    const auto& chests = CGameData::getInstance()->chestList;
    for (size_t i = 0; i < std::min(slotCount, chests.size()); ++i) {
        const bool isBeingOpened = isOpening && static_cast<int>(i) == touchedIndex;
        if (!isBeingOpened) updateItem(i, chests[i]);
    }
}

void ChestLadderLayer::updateItem(size_t index, const ChestData& chest) {
    Slot& slot = slots[index];
    if (!slot.layout) return;
    const bool isFirst = index == 0;
    const unsigned state = stateOf(chest);
    setDancing(slot, state == ready);
    for (const Part& part : parts) {
        const unsigned visibleStates = isFirst ? part.inFirstSlot : part.inOtherSlots;
        setShown(slot.layout, part.name, (visibleStates & state) != 0);
    }
    showTexts(slot.layout, chest);

    const bool hasChest = (withChest & state) != 0;
    if (Node* outline = find(slot.layout.get(), "Image_BG1")) outline->setOpacity(hasChest ? 255 : 100);
    const std::string picture = chestPicture(chest.quality);
    if (!isFirst && hasChest && !picture.empty()) setPicture(slot.layout, "Image_LB0", picture);

    showClock(slot, state == counting);
}

void ChestLadderLayer::showTexts(Node* layout, const ChestData& chest) {
    for (const char* name : {"Text_DW0", "Text_DW"}) setText(layout, name, chest.awardName);
    setText(layout, "Text_JSDJS", countdownWords(chest.waitTime, timeLeft));
    setText(layout, "Text_SJWB", countdownWords(secondsUntil(chest.canGetTime), timeLeft));
    const bool isReady = chest.status == ChestStatus::Ready;
    setText(layout, "Text_LJDK", textOf(isReady ? "key9" : "key11"));  // "Open" or "Open now"
    const int neededGrade = CGameData::getInstance()->unlockExladderboxNeedGrade;
    setText(layout, "Text_KQTJ", format(textOf("key2"), neededGrade));  // "Opens at ladder grade %d"
}

void ChestLadderLayer::showClock(const Slot& slot, bool isCounting) {
    if (slot.clockHands) slot.clockHands->setVisible(isCounting);
    if (!slot.glow || slot.glow->isVisible() == isCounting) return;
    slot.glow->setVisible(isCounting);
    if (isCounting) slot.glow->playForever("animation");  // from its first frame
}

void ChestLadderLayer::setDancing(Slot& slot, bool isDancing) {
    if (slot.isDancing == isDancing) return;
    slot.isDancing = isDancing;
    slot.layout->stopAllActions();
    playMotion(slot.layout, isDancing ? dancingFrames : restingFrames);
}

// --- Opening a chest

void ChestLadderLayer::itemClickBack(int index) {
    const auto& chests = CGameData::getInstance()->chestList;
    if (index >= static_cast<int>(chests.size())) return;
    const ChestData& chest = chests[static_cast<size_t>(index)];
    const bool isFirst = index == 0;
    // Both the pop-up and a pending request block touches, so this is still the same chest when the reply
    // arrives. The reply replaces the data of all chests, so the picture has to be chosen now.
    touchedIndex = index;
    openPicture = isFirst ? "icon_tiantibaoxiang01_open.png" : chestPicture(chest.quality, "_open");
    if (chest.status == ChestStatus::Ready) return RequestData::getInstance()->send_openTimeBox(index);

    const std::optional<int> form = dialogFormFor(index, chest);
    if (!form) return;
    dialog = ChestDeblockLayer::create(*form, index, chest);
    addChild(dialog, dialogZ);
}

// Returns the form of the pop-up for a chest that is not ready. The first chest and empty slots have no
// pop-up.
std::optional<int> ChestLadderLayer::dialogFormFor(int index, const ChestData& chest) {
    const bool isWaiting = chest.status == ChestStatus::Waiting;
    if (index == 0 || (!isWaiting && chest.status != ChestStatus::Counting)) return {};
    if (isAnotherCounting(index)) return ChestDeblockLayer::OnlyOpen;
    return isWaiting ? ChestDeblockLayer::Start : ChestDeblockLayer::Counting;
}

void ChestLadderLayer::openTimeCallback(Ref*) {
    const auto content = std::exchange(CGameData::getInstance()->openedBoxItems, {});
    if (touchedIndex < 0) return updateSelf();  // the request was sent before this screen opened
    isOpening = !content.empty();
    updateSelf();
    if (isOpening) {
        openChest(content);
    } else {
        CreateTIPLayer(textOf("key6"));  // "This chest was empty."
    }
}

// Waits until the pop-up has closed, then shows the open chest in its slot, and after that the contents.
void ChestLadderLayer::openChest(const std::vector<itemMap>& content) {
    Node* touchBlocker = Node::create();
    swallowTouches(touchBlocker);
    addChild(touchBlocker, dialogZ);
    const auto index = static_cast<size_t>(touchedIndex);
    const WeakPtr<Node> layout = slots[index].layout;
    auto openLid = [this, layout] {
        if (!openPicture.empty()) setPicture(layout, "opened", openPicture);
        setShown(layout, "opened", true);
        hide(layout, "Image_LB0");
    };
    auto showRewards = [this, touchBlocker, content, index] {
        touchBlocker->removeFromParent();
        const Vec2 chest = firstChest + distanceToSlot(index);
        addChild(RewardTipLayer::create(content, RewardTipLayer::Celebrates, chest), dialogZ);
    };
    auto showSlotAgain = [this, layout] {
        hide(layout, "opened");
        isOpening = false;
        updateSelf();
    };
    const bool isDialogClosing = dialog != nullptr;
    runAction(sequence(wait(isDialogClosing ? dialogClosingSeconds : 0), call(openLid), wait(openLidSeconds),
                       call(showRewards), wait(rewardsAppearSeconds), call(showSlotAgain)));
}

// The server has unlocked the last slot, which needs a certain ladder grade.
void ChestLadderLayer::unlockTimeCallback(Ref*) {
    playSpine("interfacettbxcjsdh_1", this, {.place = lastChest, .isLight = true});
    runAction(sequence(wait(unlockingSeconds), call([this] { updateSelf(); })));
}
