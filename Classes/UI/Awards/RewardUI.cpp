// A pop-up that shows the items that the player has won, or the contents of a box.

#include "UI/Awards/RewardUI.h"

#include <cassert>

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "Tools/AudioManager.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"

namespace {

constexpr Size tableSize{1334, 435};
constexpr float tableY = 145, itemWidth = 374, gapInList = 10;

// The types of awards: see `RewardUI.h`.
constexpr const char *ofGuide = "guide", *ofArena = "arena";
constexpr const char *openedBox = "boxAward", *boxPreview = "boxAwardshow";

}  // namespace

RewardUI* RewardUI::create(const LoginAward& award) {
    return make<RewardUI>(award);
}

RewardUI* RewardUI::next() {
    const auto& queue = CGameData::getInstance()->loginAwards;
    assert(!queue.empty());
    RewardUI* first = create(queue.front());
    first->isFromQueue = true;
    return first;
}

bool RewardUI::init(const LoginAward& record) {
    if (!Layer::init()) return false;
    award = record;
    swallowTouches(this);
    playSound("common_get_reward.mp3");
    layout = addLayout(this, "lingqujiangli.csb");
    showWords();
    addItems();

    constexpr int aboveItems = 100000;
    Node* button = addLayout(this, "Queding.csb", aboveItems);
    moveToMarker(button, layout, "Queding");
    setText(button, "Text_QD", textOf("key51"));  // "OK"
    bindClick(button, "btn_ZF", {this, &RewardUI::menuCallback});
    if (award.type == ofGuide)
        playSpine("interface_fireworks", this, {.place = Vec2(677, 375), .isLight = true, .loops = true});
    return true;
}

// The layout has one widget for a single line of text, and two others for two lines.
void RewardUI::showWords() {
    const bool hasWords = award.type != openedBox && !award.content1.empty();
    const bool hasTwoLines = hasWords && !award.content2.empty();
    setText(layout, "Text_JJCJL", award.title);
    setText(layout, "Text_JLSM", award.content1);
    setText(layout, "Text_JG", award.content1);
    setText(layout, "Text_JGT", award.content2);
    setShown(layout, "Text_JLSM", hasWords && !hasTwoLines);
    for (const char* part : {"Text_JG", "Text_JGT"}) setShown(layout, part, hasTwoLines);
}

void RewardUI::addItems() {
    const size_t count = award.award.size();
    setShown(layout, "nothingWon", count == 0);
    constexpr size_t mostWithoutScrolling = 4;
    if (count > mostWithoutScrolling) {
        addList(this, this, {{0, tableY}, tableSize}, ScrollDirection::Horizontal);
        return;
    }
    for (size_t i = 0; i < count; ++i) {
        Node* item = createItem(i);
        item->setPosition(firstPlace(count) + Vec2(itemDistance() * static_cast<float>(i), 0));
        addChild(item);
    }
}

Vec2 RewardUI::firstPlace(size_t itemCount) const {
    constexpr size_t nodeForOneItem = 6;  // the next nodes are for two, three and four items
    return markedPosition(layout, format("ProjectNode_%d", nodeForOneItem + itemCount - 1));
}

// Rows are centred, so a row of three starts one item further to the left than a single item.
float RewardUI::itemDistance() const {
    return firstPlace(1).x - firstPlace(3).x;
}

Node* RewardUI::createItem(size_t index) {
    auto* game = CGameData::getInstance();
    const itemMap& item = award.award[index];
    Node* node = Layouts::load("JJCJL0.csb");
    if (const std::string light = game->getEffectFromItemMap(item); !light.empty())
        playSpine(light, node, {.place = Vec2(187, 410), .scale = 1.25f, .isLight = true, .loops = true});
    setPicture(node, "Image_YH", pictureOf(item));
    setText(node, "Text_YHS", std::to_string(item.count));
    setShown(node, "Image_SX0", index + 1 < award.award.size());  // the dividing line before the next item
    return node;
}

int RewardUI::numberOfCellsInTableView(TableView*) {
    return static_cast<int>(award.award.size());
}

Size RewardUI::cellSizeForTable(TableView*) {
    return {itemDistance() + gapInList, tableSize.height};
}

TableViewCell* RewardUI::tableCellAtIndex(TableView* table, int index) {
    TableViewCell* cell = emptyCell(table);
    Node* item = createItem(static_cast<size_t>(index));
    // The item's layout is made for the whole screen, but the cell starts at the bottom of the table.
    item->setPosition((cellSizeForTable(table).width - itemWidth) / 2, -tableY);
    cell->addChild(item);
    return cell;
}

// Runs when the player has tapped on "OK". If the queue contains another award, `UIBaseLayer::loginAwardShow`
// opens it.
void RewardUI::menuCallback(Ref*) {
    const RefPtr<RewardUI> held = this;  // the next lines may remove the last reference
    auto& queue = CGameData::getInstance()->loginAwards;
    if (isFromQueue && !queue.empty()) queue.erase(queue.begin());
    auto* scenes = SceneManager::getInctanse();
    const bool returnsToHub = award.type == ofArena && scenes->m_lastStage != Stage::Hub;
    if (returnsToHub) {
        scenes->RunScece(Stage::Hub);
    } else {
        removeFromParent();
    }
    // Tells `CityTollgate` to remove the opened box, unless this was only a preview.
    if (award.type != boxPreview) post("cmd_loginawareshow");
}
