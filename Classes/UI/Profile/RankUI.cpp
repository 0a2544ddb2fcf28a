// The ranking of the ladder: the player's own rank above the list of the best players.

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
constexpr Vec2 listPlace{68, 110};
constexpr int medals = 3;  // for the first three ranks

bool hasMedal(int rank) {
    return rank >= 1 && rank <= medals;
}

// Shows a rank as a medal, or in the text `number`. A player without a rank (0) has neither.
void showRank(Node* root, const char* number, int rank) {
    setText(root, number, std::to_string(rank));
    setShown(root, number, rank > medals);
    setShown(root, "Image_HG", hasMedal(rank));
    if (hasMedal(rank)) setPicture(root, "Image_HG", format("icon_paiming0%d.png", rank));
}

}  // namespace

RankUI* RankUI::create() {
    return make<RankUI>();
}

bool RankUI::init() {
    if (!Layer::init()) return false;
    Node* ground = addLayout(this, "paihangbang.csb");
    panel = addLayout(this, "panhangbangR.csb");
    const Vec2 home = markedPosition(ground, "ProjectNode_1");
    leftShow(panel, {-880, home.y}, home);
    setText(panel, "Text_PHB", textOf("key48"));   // "Ranking"
    setText(panel, "Text_WDPM", textOf("key49"));  // "My rank"
    bindClick(panel, "btn_FH", [this](Ref*) { leave(); });
    showOwnRank();
    const bool isAlone = CGameData::getInstance()->rankList.size() <= 1;
    setShown(panel, "Text_1", isAlone);  // "There is room on this ladder."

    addList(panel, this, {listPlace, listSize}, ScrollDirection::Vertical);
    closeByTouchBeside();
    callAfter(0.5f, [this] { mayClose = true; });  // when the panel has slid in
    return true;
}

void RankUI::showOwnRank() {
    const auto* game = CGameData::getInstance();
    const bool isRanked = game->selfRank > 0;
    showRank(panel, "Text_PMDJ", game->selfRank);
    setText(panel, "Text_LV2", std::to_string(game->myMaster->lv));
    setText(panel, "Text_LV", std::to_string(game->ladderGrade));
    setText(panel, "Text_XS", std::to_string(game->selfStar));
    setText(panel, "Text_WCJ", textOf("key50"));  // "Unranked"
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
    const RankInfo& player = CGameData::getInstance()->rankList[index];
    Node* row = addLayout(cell, "paiming.csb");
    row->setPosition(1, 0);
    setText(row, "Text_LV3", textOf("key708"));  // "Lv."
    setText(row, "Text_LV2", std::to_string(player.lv));
    fitText(setText(row, "Text_16", player.name), widestName);
    setText(row, "Text_LV", std::to_string(player.grade));
    setText(row, "Text_XS", std::to_string(player.star));
    showRank(row, "fnt_PM", player.rank);
    if (hasMedal(player.rank)) {
        playSpine(format("interface_paihangbang0%d_1", player.rank), find(row, "Panel_1"),
                  {.isLight = true, .loops = true});
    }

    const bool isFirst = player.rank == 1;
    for (const char* ornament : {"Image_DYPMBG", "Image_JDG", "Image_DGT_0"})
        setShown(row, ornament, isFirst);
    setShown(row, "Image_DGT", !isFirst);         // the normal frame
    setShown(row, "Image_PMBG", index % 2 == 1);  // makes every other row darker
    hide(row, "Image_PMBG0");                     // another background, which this list does not use
    return cell;
}

// --- Closing

void RankUI::closeByTouchBeside() {
    auto isBeside = [this](Vec2 place) {
        const Node* area = find(panel.get(), "Image_BG");
        return area && !Rect({}, area->getContentSize()).contains(area->convertToNodeSpace(place));
    };
    swallowTouches(this)->onTouchEnded = [this, isBeside](Touch* touch, Event*) {
        if (isBeside(touch->getStartLocation()) && isBeside(touch->getLocation())) leave();
    };
}

void RankUI::leave() {
    if (mayClose) exitLayer({this, &RankUI::exitCb});
}

void RankUI::exitCb(Ref*) {
    post("cmd_rankshow");  // the team screen shows the button for the ranking again
    removeFromParent();
}
