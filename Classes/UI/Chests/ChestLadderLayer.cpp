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

constexpr const char* placeFile = "TianTiBaoX0.csb";
constexpr float step = 330;
constexpr Vec2 firstChest{177, 407}, middle{0.5f, 0.5f}, newPlace{1168, 410};
constexpr int dialogZ = 5000;
constexpr float dialogCloses = 0.3f, lidIsUp = 0.4f, rewardsCover = 0.5f;
constexpr CountdownKeys timeLeft{nullptr, "key4", "key3", "key5"};

// Frames of the place's timeline.
constexpr std::pair<float, float> rests{120, 470}, dances{470, 668};

Vec2 placeOfChest(size_t index) {
    return firstChest + Vec2(step * static_cast<float>(index), 0);
}

}  // namespace

ChestLadderLayer* ChestLadderLayer::create() {
    return make<ChestLadderLayer>();
}

bool ChestLadderLayer::init() {
    if (!Layer::init()) return false;
    swallowTouches(this);
    Node* root = bgActNodeCreate("tiantijunqi.csb", true);
    addChild(root);
    setText(root, "Text_13", textOf("key12"));
    setText(root, "Text_13_0", textOf("key13"));
    const Node* first = find(root, "TianTiBaoX0");
    for (size_t i = 0; i < placeCount && first; ++i)
        addPlace(i, first->getPosition() + Vec2(step * static_cast<float>(i), 0));

    Node* bar = addLayout(root, "TianTiBaoXS.csb");
    if (Node* place = find(root, "TianTiBaoXS")) bar->setPosition(place->getPosition());
    setDiamondText(find<Text>(bar, "Text_ZUAN"));
    bindQuietClick(bar, "btn_FH", [](Ref*) { SceneManager::getInctanse()->RunScece(Stage::Hub); });
    bindQuietClick(bar, "btn_ZUAN", [this](Ref*) { GoToStore(nullptr); });
    updateSelf(0);
    schedule(&ChestLadderLayer::updateSelf, 1);

    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &ChestLadderLayer::openTimeCallback, "cmd_opentimebox");
    center->addObserver(this, &ChestLadderLayer::unlockTimeCallback, "cmd_unlocktimebox");
    center->addObserver(this, &ChestLadderLayer::refresh, "cmd_starttimebox");
    center->addObserver(this, &ChestLadderLayer::refused, "cmd_connecterrornotback");
    return true;
}

void ChestLadderLayer::addPlace(size_t index, Vec2 position) {
    Place& place = places[index];
    place.layout = addLayout(this, placeFile, 1);
    place.layout->setPosition(position);
    auto* motion = Layouts::timeline(placeFile);
    place.layout->runAction(motion);
    motion->play(rests.first, rests.second, true);
    constexpr std::pair<const char*, const char*> captions[] = {
        {"Text_DJJS", "key7"}, {"Text_BXW", "key8"}, {"Text_DK", "key9"}, {"Text_LJDK", "key11"}};
    for (const auto& [text, key] : captions) setText(place.layout, text, textOf(key));
    if (index == 0) setPicture(place.layout, "Image_LB0", "icon_tiantibaoxiang01.png");

    Node* clock = find(place.layout.get(), "Image_SJZ");
    Spine* hands =
        clock ? CREATE_COMMON_SPINE("interface_clockswalk_0", clock->getParent(), false, middle) : nullptr;
    if (hands) {
        hands->setPosition(clock->getPosition());
        hands->setAnimation(0, "animation", true);
        place.clock = hands;
    }
    place.glow = CREATE_COMMON_SPINE("interfacettbxdjsbxc_1", this, false, middle);
    if (place.glow) {
        place.glow->setPosition(placeOfChest(index));
        place.glow->setVisible(false);
    }

    Node* ground = find(place.layout.get(), "Image_BG0");
    if (!ground) return;
    auto* button = Button::create("icon_jinbi_big.png");
    button->setContentSize(ground->getContentSize());
    button->setAnchorPoint(ground->getAnchorPoint());
    button->setOpacity(0);
    button->setPosition(ground->getPosition());
    button->onClick([this, index](Ref*) { itemClickBack(static_cast<int>(index)); });
    ground->getParent()->addChild(button);
}

// --- What stands in the places

void ChestLadderLayer::refresh(Ref*) {
    updateSelf(0);
}

void ChestLadderLayer::updateSelf(float) {
    auto& chests = CGameData::getInstance()->chestList;
    for (size_t i = 0; i < std::min(placeCount, chests.size()); ++i) {
        if (chests[i].status == ChestStatus::Counting && secondsUntil(chests[i].canGetTime) == 0)
            chests[i].status = ChestStatus::Ready;
        if (!standsOpen || static_cast<int>(i) != touched) updateItem(i, chests[i]);
    }
}

void ChestLadderLayer::updateItem(size_t index, const ChestData& chest) {
    Place& place = places[index];
    if (!place.layout) return;
    const bool counts = chest.status == ChestStatus::Counting;
    dance(place, chest.status == ChestStatus::Ready);
    setText(place.layout, "Text_SJWB", countdownWords(secondsUntil(chest.canGetTime), timeLeft));
    for (const char* part : {"Image_SJBG", "Image_SJZ", "Text_SJWB"}) setShown(place.layout, part, counts);
    if (place.clock) place.clock->setVisible(counts);
    index == 0 ? showFirst(place, chest) : showOther(place, chest);
    if (!place.glow || place.glow->isVisible() == counts) return;
    place.glow->setVisible(counts);
    if (counts) place.glow->setAnimation(0, "animation", true);
}

// The first chest comes by itself, again and again.
void ChestLadderLayer::showFirst(const Place& place, const ChestData& chest) {
    for (const char* part : {"Image_DJJS", "Text_DJJS", "Text_JSDJS", "Text_BXW", "Text_KQTJ", "Image_BG2",
                             "Image_BG1", "Text_DK", "Text_DW", "Text_LJDK"})
        setShown(place.layout, part, false);
    for (const char* part : {"Image_LB0", "Image_GX0"}) setShown(place.layout, part, true);
    setText(place.layout, "Text_DW0", chest.awardName);
    setShown(place.layout, "Text_DW0", chest.status != ChestStatus::Ready);
}

void ChestLadderLayer::showOther(const Place& place, const ChestData& chest) {
    Node* layout = place.layout;
    const bool isLocked = chest.status == ChestStatus::Locked, waits = chest.status == ChestStatus::Waiting;
    const bool hasChest = chest.status >= ChestStatus::Waiting;
    for (const char* part : {"Text_DW0", "Image_BG2", "Text_DK"}) setShown(layout, part, false);
    for (const char* part : {"Image_DJJS", "Text_DJJS", "Text_JSDJS", "Text_DW"})
        setShown(layout, part, waits);
    for (const char* part : {"Image_LB0", "Image_GX0"}) setShown(layout, part, hasChest);
    setShown(layout, "Text_LJDK", hasChest && !waits);
    setText(layout, "Text_LJDK", textOf(chest.status == ChestStatus::Ready ? "key9" : "key11"));
    setShown(layout, "Text_BXW", !hasChest);
    setShown(layout, "Text_KQTJ", isLocked);
    setText(layout, "Text_KQTJ",
            format(textOf("key2"), CGameData::getInstance()->unlockExladderboxNeedGrade));
    setText(layout, "Text_JSDJS", countdownWords(chest.waitTime, timeLeft));
    setText(layout, "Text_DW", chest.awardName);
    if (Node* ground = find(layout, "Image_BG1")) ground->setOpacity(hasChest ? 255 : 100);
    const std::string picture = chestPicture(chest.quality);
    if (hasChest && !picture.empty()) setPicture(layout, "Image_LB0", picture);
}

void ChestLadderLayer::dance(Place& place, bool on) {
    if (std::exchange(place.isDancing, on) == on) return;
    place.layout->stopAllActions();
    auto* motion = Layouts::timeline(placeFile);
    place.layout->runAction(motion);
    const auto& frames = on ? dances : rests;
    motion->play(frames.first, frames.second, true);
}

// --- Touching one

void ChestLadderLayer::itemClickBack(int index) {
    const auto& chests = CGameData::getInstance()->chestList;
    if (index >= static_cast<int>(chests.size())) return;
    const ChestData& chest = chests[static_cast<size_t>(index)];
    if (isOpening) return;
    touched = index;
    openedPicture = index == 0 ? "icon_tiantibaoxiang01_open.png" : chestPicture(chest.quality, "_open");
    if (chest.status == ChestStatus::Ready) {
        isOpening = true;
        return RequestData::getInstance()->send_openTimeBox(index);
    }
    const bool waits = chest.status == ChestStatus::Waiting;
    if (index == 0 || (!waits && chest.status != ChestStatus::Counting)) return;
    const int form = isAnotherCounting(index) ? ChestDeblockLayer::OnlyOpen
                     : waits                  ? ChestDeblockLayer::Start
                                              : ChestDeblockLayer::Countdown;
    dialog = ChestDeblockLayer::create(form, index, chest);
    addChild(dialog, dialogZ);
}

void ChestLadderLayer::openTimeCallback(Ref*) {
    const auto content = std::exchange(CGameData::getInstance()->openedBoxItems, {});
    isOpening = false;
    standsOpen = touched >= 0 && !content.empty();
    updateSelf(0);
    standsOpen ? openChest(content) : CreateTIPLayer(textOf("key6"));
}

// It opens where it stood, as soon as it can be seen; what was in it follows.
void ChestLadderLayer::openChest(const std::vector<itemMap>& content) {
    Node* cover = Node::create();
    swallowTouches(cover);
    addChild(cover, dialogZ);
    const auto index = static_cast<size_t>(touched);
    const WeakPtr<Node> place = places[index].layout;
    auto open = [this, place] {
        if (!openedPicture.empty()) setPicture(place, "opened", openedPicture);
        setShown(place, "opened", true);
        setShown(place, "Image_LB0", false);
    };
    auto tell = [this, cover, content, index] {
        cover->removeFromParent();
        addChild(RewardTipLayer::create(content, true, placeOfChest(index)), dialogZ);
    };
    auto clear = [this, place] {
        setShown(place, "opened", false);
        standsOpen = false;
        updateSelf(0);
    };
    runAction(sequence(wait(dialog ? dialogCloses : 0), call(open), wait(lidIsUp), call(tell),
                       wait(rewardsCover), call(clear)));
}

void ChestLadderLayer::refused(Ref*) {
    isOpening = false;
}

void ChestLadderLayer::unlockTimeCallback(Ref*) {
    if (Spine* light = CREATE_COMMON_SPINE("interfacettbxcjsdh_1", this, true, middle)) {
        light->setPosition(newPlace);
        light->setAnimation(0, "animation", false);
    }
    runAction(sequence(wait(1.5f), call([this] { updateSelf(0); })));
}
