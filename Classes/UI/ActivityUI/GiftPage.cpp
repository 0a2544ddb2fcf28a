#include "UI/ActivityUI/GiftPage.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "UI/ActivityUI/DayWords.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/ui/Button.h"

namespace {

constexpr Size listSize{800, 630}, rowSize{800, 145};
constexpr Vec2 listPlace{520, 25};
constexpr int awards = 4, listZ = 10, cardZ = 100000;
constexpr float largestName = 20;

const NewServerGift& gift() {
    return CGameData::getInstance()->newServerGift;
}

}  // namespace

GiftPage* GiftPage::create(Vec2 place) {
    return make<GiftPage>(place);
}

bool GiftPage::init(Vec2 place) {
    if (!Layer::init()) return false;
    addLayout(this, "KFLB_R1.csb")->setPosition(place);
    std::vector<itemMap> all;
    for (const auto& day : gift().days) all.insert(all.end(), day.award.begin(), day.award.end());
    nameSize = sizeForNames(all, largestName);
    auto* list = addList(this, this, {listPlace, listSize}, ScrollDirection::Vertical, listZ);
    table = list;
    showDays();
    NotificationCenter::getInstance()->addObserver(this, &GiftPage::rewardCallBack, "cmd_lauchgift");
    return true;
}

// Scrolls past the days that are over, but not beyond the end of the list.
void GiftPage::showDays() {
    table->reloadData();
    table->scrollToTop();
    const float past = rowSize.height * static_cast<float>(gift().giftIndex);
    table->setContentOffset({0, std::min(table->getContentOffset().y + past, 0.f)});
}

int GiftPage::numberOfCellsInTableView(TableView*) {
    return static_cast<int>(gift().days.size());
}

Size GiftPage::cellSizeForTable(TableView*) {
    return rowSize;
}

TableViewCell* GiftPage::tableCellAtIndex(TableView* list, int day) {
    TableViewCell* cell = emptyCell(list);
    Node* row = addLayout(cell, "KFLB_R.csb");
    setText(row, "Text_TS", dayWords("key46", day + 1));
    setText(row, "Text_LQ", textOf("key29"));
    const int left = static_cast<int>(gift().days.size()) - gift().giftIndex - 1;
    setText(row, "Text_SJ", format(textOf("key28"), std::max(left, 0)));
    bindQuietClick(row, "btn_LQ", [this, day](Ref*) { claim(day); });

    const auto& award = gift().days[static_cast<size_t>(day)].award;
    for (int place = 0; place < awards; ++place) {
        const bool exists = place < static_cast<int>(award.size());
        for (const char* part : {"Image_JL%d", "Text_MC%d", "Image_ZYBG%d", "Text_JL%d"})
            setShown(row, format(part, place), exists);
        if (exists) addAward(row, award[static_cast<size_t>(place)], place);
    }
    showState(row, day);
    return cell;
}

// A tap on a card opens its details.
void GiftPage::addAward(Node* row, const itemMap& item, int place) {
    showItem(row, item, place);
    setAwardName(row, format("Text_MC%d", place), item, nameSize);
    Node* icon = find(row, format("Image_JL%d", place));
    Node* frame = find(row, "Image_ZYBG0");
    if (item.kind != "card" || !icon || !frame) return;
    auto* button = Button::create("icon_jinbi_big.png");
    button->setContentSize(frame->getContentSize());
    button->setOpacity(0);
    button->setPosition(icon->getPosition());
    button->onClick([this, id = item.name](Ref*) { showCard(id); });
    icon->getParent()->addChild(button);
}

void GiftPage::showState(Node* row, int day) {
    const bool isToday = day == gift().giftIndex, isComing = day > gift().giftIndex;
    const bool isOpen = isToday && !gift().hasGot;
    setShown(row, "Image_YJLQ", !isOpen && !isComing);
    setShown(row, "btn_LQ", isOpen);
    setShown(row, "Text_LQ", isOpen);
    setShown(row, "Text_SJ", isComing);
    setShown(row, "Image_ZTBG1", !isComing);
}

void GiftPage::claim(int day) {
    if (day < gift().giftIndex || gift().hasGot) return;
    claimed = day;
    RequestData::getInstance()->send_getLaunchgift();
}

void GiftPage::rewardCallBack(Ref*) {
    table->reloadData();
    post("cmd_reddotshow");
    if (claimed >= 0 && claimed < static_cast<int>(gift().days.size()))
        CreateTIPLayer(gift().days[static_cast<size_t>(claimed)].award, nullptr);
}

void GiftPage::showCard(const std::string& cardId) {
    addChild(Cardmoreinfolayer::create(std::atoi(cardId.c_str()), Cardmoreinfolayer::OfEvent, nullptr),
             cardZ);
}
