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
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/ui/Text.h"

namespace {

constexpr int slotCount = 4;
constexpr float slotWidth = 330;
constexpr Vec2 unlockingPlace{1168, 410};  // in the middle of the last slot
constexpr int dialogZ = 5000;
constexpr float dialogClosingSeconds = 0.3f, openLidSeconds = 0.4f, rewardsAppearSeconds = 0.5f;
constexpr float unlockingSeconds = 1.5f;

// Checks whether another chest is counting down, apart from the free one. Only one of the chests won in duels
// can count down at a time.
bool isAnotherCounting(size_t index) {
    const auto& chests = CGameData::getInstance()->chestList;
    for (size_t other = 0; other < chests.size(); ++other) {
        const bool isCounting = chests[other].status == ChestStatus::Counting;
        if (other != index && isCounting && chests[other].isTimed == 1) return true;
    }
    return false;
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
    addSlots(find(root, "TianTiBaoX0"));

    Node* bar = addLayout(root, "TianTiBaoXS.csb");
    moveToMarker(bar, root, "TianTiBaoXS");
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

void ChestLadderLayer::addSlots(const Node* firstPlace) {
    if (!firstPlace) return;
    for (int i = 0; i < slotCount; ++i) {
        const Vec2 position = firstPlace->getPosition() + Vec2(slotWidth * static_cast<float>(i), 0);
        const auto kind = i == 0 ? ChestSlot::ForFreeChest : ChestSlot::ForWonChests;
        slots.emplace_back(this, position, kind, [this, i](Ref*) { itemClickBack(i); });
    }
}

// --- Showing the chests

void ChestLadderLayer::refresh(Ref*) {
    updateSelf();
}

void ChestLadderLayer::updateSelf(float) {
    markReadyChests();
    const auto& chests = CGameData::getInstance()->chestList;
    for (size_t i = 0; i < std::min(slots.size(), chests.size()); ++i) updateItem(slots[i], chests[i]);
}

void ChestLadderLayer::updateItem(ChestSlot& slot, const ChestData& chest) {
    if (&slot != openingSlot) slot.show(chest);
}

// --- Opening a chest

void ChestLadderLayer::itemClickBack(int index) {
    const auto& chests = CGameData::getInstance()->chestList;
    const auto place = static_cast<size_t>(index);
    if (place >= chests.size()) return;
    // Both the pop-up and a pending request block touches, so this is still the same slot when the reply
    // arrives.
    touchedSlot = &slots[place];
    const ChestData& chest = chests[place];
    if (chest.status == ChestStatus::Ready) return RequestData::getInstance()->send_openTimeBox(index);

    const std::optional<int> form = dialogFormFor(place);
    if (!form) return;
    dialog = ChestDeblockLayer::create(*form, index, chest);
    addChild(dialog, dialogZ);
}

// Returns the form of the pop-up for a chest that is not ready. The free chest and empty slots have no
// pop-up.
std::optional<int> ChestLadderLayer::dialogFormFor(size_t index) {
    const ChestData& chest = CGameData::getInstance()->chestList[index];
    const bool isFree = chest.isTimed == 0;
    const bool isWaiting = chest.status == ChestStatus::Waiting;
    const bool isCounting = chest.status == ChestStatus::Counting;
    const bool hasPopup = !isFree && (isWaiting || isCounting);
    if (!hasPopup) return {};
    if (isAnotherCounting(index)) return ChestDeblockLayer::OnlyOpen;
    return isWaiting ? ChestDeblockLayer::Start : ChestDeblockLayer::Counting;
}

void ChestLadderLayer::openTimeCallback(Ref*) {
    const auto content = std::exchange(CGameData::getInstance()->openedBoxItems, {});
    if (!touchedSlot) return updateSelf();  // the request was sent before this screen opened
    if (!content.empty()) return openChest(*touchedSlot, content);
    updateSelf();
    CreateTIPLayer(textOf("key6"));  // "This chest was empty."
}

// Waits until the pop-up has closed, then shows the open chest in its slot, and after that the contents.
void ChestLadderLayer::openChest(ChestSlot& slot, const std::vector<itemMap>& content) {
    openingSlot = &slot;
    updateSelf();
    Node* touchBlocker = Node::create();
    swallowTouches(touchBlocker);
    addChild(touchBlocker, dialogZ);
    auto showRewards = [this, &slot, touchBlocker, content] {
        touchBlocker->removeFromParent();
        addChild(RewardTipLayer::create(content, RewardTipLayer::Celebrates, slot.placeOfChest()), dialogZ);
    };
    auto showSlotAgain = [this, &slot] {
        slot.removeOpenChest();
        openingSlot = nullptr;
        updateSelf();
    };
    const bool isDialogClosing = dialog != nullptr;
    runAction(sequence(wait(isDialogClosing ? dialogClosingSeconds : 0),
                       call([&slot] { slot.showOpenChest(); }), wait(openLidSeconds), call(showRewards),
                       wait(rewardsAppearSeconds), call(showSlotAgain)));
}

// The server has unlocked the last slot, which needs a certain ladder grade.
void ChestLadderLayer::unlockTimeCallback(Ref*) {
    playSpine("interfacettbxcjsdh_1", this, {.place = unlockingPlace, .isLight = true});
    callAfter(unlockingSeconds, [this] { updateSelf(); });
}
