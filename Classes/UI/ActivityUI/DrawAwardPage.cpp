// The page of the event that rewards players for drawing cards: a list of rewards, each with the number of
// cards that the player has to draw for it.

#include "UI/ActivityUI/DrawAwardPage.h"

#include <utility>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"

namespace {

constexpr Size listSize{1100, 460}, rowSize{1100, 170};
constexpr Vec2 headPlace{150, 485}, listPlace{173, 25};
constexpr int headZ = 2, listZ = 10;
constexpr CountdownKeys timeLeftKeys{
    .days = "key820", .hours = "key822", .minutes = "key821", .seconds = "key823"};

}  // namespace

DrawAwardPage* DrawAwardPage::create() {
    return make<DrawAwardPage>();
}

bool DrawAwardPage::init() {
    if (!Layer::init()) return false;
    head = addLayout(this, "ChouKaJiangLi1.csb", headZ);
    head->setPosition(headPlace);
    constexpr std::pair<const char*, const char*> texts[] = {{"Text_WZ0", "key813"},    // "Draw rewards"
                                                             {"Text_WZ3", "key814"},    // "Limited event"
                                                             {"Text_WZ1", "key815"},    // "Draw cards ..."
                                                             {"Text_WZ2", "key816"},    // "... and earn"
                                                             {"Text_Time", "key818"}};  // "Ends in:"
    for (const auto& [text, key] : texts) setText(head, text, textOf(key));

    table = addList(this, this, {listPlace, listSize}, ScrollDirection::Vertical, listZ);
    showTime(0);
    schedule(&DrawAwardPage::showTime, 1);
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &DrawAwardPage::getGachaRewardCallback, "cmd_GetGachaReward");
    center->addObserver(this, &DrawAwardPage::refused, "cmd_connecterrornotback");
    center->addObserver(this, &DrawAwardPage::updateRows, "cmd_updateuserinfo");
    return true;
}

bool DrawAwardPage::canBeClaimed(const GachaReward& tier) {
    return !tier.hasGot && tier.nowValue >= tier.value;
}

int DrawAwardPage::numberOfCellsInTableView(TableView*) {
    return static_cast<int>(CGameData::getInstance()->gachaRewards.size());
}

Size DrawAwardPage::cellSizeForTable(TableView*) {
    return rowSize;
}

TableViewCell* DrawAwardPage::tableCellAtIndex(TableView* list, int index) {
    TableViewCell* cell = emptyCell(list);
    const GachaReward& tier = CGameData::getInstance()->gachaRewards[index];
    Node* row = addLayout(cell, "ChouKaJiangLi2.csb");
    setText(row, "Text_25", format(textOf("key817"), tier.value));  // "Draw %d cards"
    setText(row, "Text_QWF", format("%d/%d", tier.nowValue, tier.value));
    setText(row, "Text_QW", textOf("key630"));  // "Go"
    setText(row, "Text_LQ", textOf("key631"));  // "Claim"

    const bool isClaimable = canBeClaimed(tier);
    const bool isOpen = !tier.hasGot && !isClaimable;
    setShown(row, "Text_QWF", isOpen);         // the progress
    setShown(row, "btn_QW", isOpen);           // "Go"
    setShown(row, "btn_LQ", isClaimable);      // "Claim"
    setShown(row, "Image_YJLQ", tier.hasGot);  // "Claimed"
    bindClick(row, "btn_QW", [](Ref*) {
        enableGuide("gacha");  // starts on the next screen, unless the player has already finished it
        SceneManager::getInctanse()->RunScece(Stage::CardDraw);
    });
    bindClick(row, "btn_LQ", [this, index](Ref*) { claim(index); });
    showAwards(row, tier);
    return cell;
}

void DrawAwardPage::showAwards(Node* row, const GachaReward& tier) {
    constexpr int places = 3;
    for (int place = 0; place < places; ++place) {
        const bool exists = place < std::ssize(tier.award);
        for (const char* part : {"Image_ZYBG%d", "Image_JL%d", "Text_JL%d"}) {
            setShown(row, format(part, place), exists);
        }
        if (exists) showItem(row, tier.award[place], place);
    }
}

void DrawAwardPage::claim(int index) {
    isClaiming = true;
    CGameData::getInstance()->gachaRewardItems.clear();
    RequestData::getInstance()->send_getGachaReward(index);
}

// Runs when the server has refused a request. If this was a claim, the page is out of date, so it sends a
// harmless request whose reply contains the changes.
void DrawAwardPage::refused(Ref*) {
    if (!isClaiming) return;
    isClaiming = false;
    constexpr bool opensScreen = false;
    RequestData::getInstance()->send_taskInfo(opensScreen);
}

void DrawAwardPage::updateRows(Ref*) {
    table->reloadData();
}

void DrawAwardPage::getGachaRewardCallback(Ref*) {
    isClaiming = false;
    CreateTIPLayer(CGameData::getInstance()->gachaRewardItems, nullptr);
    table->reloadData();
}

void DrawAwardPage::showTime(float) {
    const int end = CGameData::getInstance()->gachaRewardEndTime;
    setShown(head, "Text_Time1", end > 0);
    setText(head, "Text_Time1", countdownWords(secondsUntil(end), timeLeftKeys));
}
