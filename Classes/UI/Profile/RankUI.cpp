#include "UI/Profile/RankUI.h"

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr float widestName = 315;  // the space before the badge
constexpr Size listSize{767, 610}, rowSize{718, 110};
constexpr Vec2 listPlace{68, 110}, middle{0.5f, 0.5f};
constexpr int medals = 3;

bool hasMedal(int rank) {
    return rank >= 1 && rank <= medals;
}

}  // namespace

RankUI* RankUI::create() {
    return make<RankUI>();
}

bool RankUI::init() {
    if (!Layer::init()) return false;
    Node* ground = addLayout(this, "paihangbang.csb");
    panel = addLayout(this, "panhangbangR.csb");
    Node* place = find(ground, "ProjectNode_1");
    const Vec2 home = place ? place->getPosition() : Vec2();
    leftShow(panel, {-880, home.y}, home);
    setText(panel, "Text_PHB", textOf("key48"));
    setText(panel, "Text_WDPM", textOf("key49"));
    bindClick(panel, "btn_FH", [this](Ref*) { leave(); });
    showOwnRank();
    setShown(panel, "Text_1", CGameData::getInstance()->rankList.size() <= 1);

    addList(panel, this, {listPlace, listSize}, ScrollDirection::Vertical);
    closeByTouchBeside();
    runAction(sequence(wait(0.5f), call([this] { mayClose = true; })));
    return true;
}

void RankUI::showOwnRank() {
    const auto* game = CGameData::getInstance();
    const int rank = game->selfRank;
    const bool isRanked = rank > 0;
    setText(panel, "Text_PMDJ", std::to_string(rank));
    setShown(panel, "Text_PMDJ", rank > medals);
    if (hasMedal(rank)) setPicture(panel, "Image_HG", format("icon_paiming0%d.png", rank));
    setShown(panel, "Image_HG", hasMedal(rank));
    setText(panel, "Text_LV2", std::to_string(game->myMaster->lv));
    setText(panel, "Text_LV", std::to_string(game->ladderGrade));
    setText(panel, "Text_XS", std::to_string(game->selfStar));
    setText(panel, "Text_WCJ", textOf("key50"));
    for (const char* part : {"Image_WSB", "Text_WCJ"}) setShown(panel, part, !isRanked);
    for (const char* part : {"Text_LV", "Image_HZ", "Image_XS", "Text_XS"}) setShown(panel, part, isRanked);
}

// --- The rows

int RankUI::numberOfCellsInTableView(TableView*) {
    return static_cast<int>(CGameData::getInstance()->rankList.size());
}

Size RankUI::cellSizeForTable(TableView*) {
    return rowSize;
}

TableViewCell* RankUI::tableCellAtIndex(TableView* table, int index) {
    TableViewCell* cell = emptyCell(table);
    const RankInfo& player = CGameData::getInstance()->rankList[static_cast<size_t>(index)];
    Node* row = addLayout(cell, "paiming.csb");
    row->setPosition(1, 0);
    setText(row, "Text_LV3", textOf("key708"));
    setText(row, "Text_LV2", std::to_string(player.lv));
    fitText(setText(row, "Text_16", player.name), widestName);
    setText(row, "Text_LV", std::to_string(player.grade));
    setText(row, "Text_XS", std::to_string(player.star));
    setText(row, "fnt_PM", std::to_string(player.rank));
    setShown(row, "fnt_PM", player.rank > medals);
    setShown(row, "Image_HG", hasMedal(player.rank));
    setShown(row, "Image_PMBG0", false);
    setShown(row, "Image_PMBG", index % 2 == 1);
    for (const char* part : {"Image_DYPMBG", "Image_JDG", "Image_DGT_0"})
        setShown(row, part, player.rank == 1);
    setShown(row, "Image_DGT", player.rank != 1);
    if (!hasMedal(player.rank)) return cell;
    setPicture(row, "Image_HG", format("icon_paiming0%d.png", player.rank));
    Spine* light =
        CREATE_CARD_SPINE(format("interface_paihangbang0%d_1", player.rank), find(row, "Panel_1"), middle);
    if (light) light->setAnimation(0, "animation", true);
    return cell;
}

// --- Closing

void RankUI::closeByTouchBeside() {
    auto isBeside = [this](const Touch* touch) {
        Node* area = find(panel.get(), "Image_BG");
        if (!area) return false;
        const Size size = area->getContentSize();
        return !Rect({}, size).contains(area->convertToNodeSpace(touch->getLocation()));
    };
    auto* touches = swallowTouches(this);
    touches->onTouchBegan = [this, isBeside](Touch* touch, Event*) {
        beganBeside = isBeside(touch);
        return true;
    };
    touches->onTouchEnded = [this, isBeside](Touch* touch, Event*) {
        if (beganBeside && isBeside(touch)) leave();
    };
}

void RankUI::leave() {
    if (mayClose) exitLayer({this, &RankUI::exitCb});
}

void RankUI::exitCb(Ref*) {
    post("cmd_rankshow");
    removeFromParent();
}
