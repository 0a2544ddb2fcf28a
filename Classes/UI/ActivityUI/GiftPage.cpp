// The page with the gifts for a player's first days: a row for each day, with its awards and a button that
// claims today's gift.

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
constexpr int awardsPerRow = 4, listZ = 10, cardZ = 100000;
constexpr float largestNameSize = 20;

const NewServerGift& gift() {
    return CGameData::getInstance()->newServerGift;
}

// Returns the day of the latest gift, counted from 0. The next gift does not come until the player has
// claimed this one.
int latestDay() {
    return gift().giftIndex;
}

int dayCount() {
    return static_cast<int>(gift().days.size());
}

const std::vector<itemMap>& awardOf(int day) {
    return gift().days[day].award;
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
    nameSize = sizeForNames(all, largestNameSize);
    table = addList(this, this, {listPlace, listSize}, ScrollDirection::Vertical, listZ);
    showDays();
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &GiftPage::rewardCallBack, "cmd_lauchgift");
    center->addObserver(this, &GiftPage::showDays, "cmd_newday");
    return true;
}

// Scrolls to the latest gift, but not beyond the end of the list.
void GiftPage::showDays(Ref*) {
    table->reloadData();
    table->scrollToTop();
    const float heightOfEarlierDays = rowSize.height * static_cast<float>(latestDay());
    constexpr float endOfList = 0;  // the offset is negative at the top
    table->setContentOffset({0, std::min(table->getContentOffset().y + heightOfEarlierDays, endOfList)});
}

int GiftPage::numberOfCellsInTableView(TableView*) {
    return dayCount();
}

Size GiftPage::cellSizeForTable(TableView*) {
    return rowSize;
}

TableViewCell* GiftPage::tableCellAtIndex(TableView* list, int day) {
    TableViewCell* cell = emptyCell(list);
    Node* row = addLayout(cell, "KFLB_R.csb");
    setText(row, "Text_TS", dayWords("key46", day + 1));  // "Day %s"
    setText(row, "Text_LQ", textOf("key29"));             // "Claim"
    // "Still to come". A translation may add the number of days until the last gift.
    const int daysUntilLastGift = std::max(dayCount() - 1 - latestDay(), 0);
    setText(row, "Text_SJ", format(textOf("key28"), daysUntilLastGift));
    bindQuietClick(row, "btn_LQ", [this](Ref*) { claim(); });

    const auto& award = awardOf(day);
    for (int place = 0; place < awardsPerRow; ++place) {
        const bool exists = place < std::ssize(award);
        // picture, name, frame and quantity
        for (const char* part : {"Image_JL%d", "Text_MC%d", "Image_ZYBG%d", "Text_JL%d"})
            setShown(row, format(part, place), exists);
        if (exists) addAward(row, award[place], place);
    }
    showState(row, day);
    return cell;
}

// A tap on a card opens its details.
void GiftPage::addAward(Node* row, const itemMap& item, int place) {
    showItem(row, item, place);
    setAwardName(row, format("Text_MC%d", place), item, nameSize);
    const Node* icon = find(row, format("Image_JL%d", place));
    const Node* frame = find(row, "Image_ZYBG0");  // all frames have this size
    if (item.kind != "card" || !icon || !frame) return;
    const Size size = frame->getContentSize();
    const Rect area{icon->getPosition() - Vec2(size.width, size.height) / 2, size};
    addInvisibleButton(icon->getParent(), area, [this, id = item.name](Ref*) { showCard(id); });
}

void GiftPage::showState(Node* row, int day) {
    const bool isClaimed = day < latestDay() || (day == latestDay() && gift().hasGot);
    const bool isComing = day > latestDay();
    const bool isOpen = !isClaimed && !isComing;
    setShown(row, "Image_YJLQ", isClaimed);  // "Claimed"
    setShown(row, "btn_LQ", isOpen);
    setShown(row, "Text_LQ", isOpen);
    setShown(row, "Text_SJ", isComing);  // "Still to come"
    setShown(row, "Image_ZTBG1", !isComing);
}

void GiftPage::claim() {
    if (!gift().hasGot) RequestData::getInstance()->send_getLaunchgift();
}

// Runs when the server has accepted the claim. The hub then removes its red dot.
void GiftPage::rewardCallBack(Ref*) {
    table->reloadData();
    post("cmd_reddotshow");
    const bool hasGift = latestDay() >= 0 && latestDay() < dayCount();  // the event may be over by now
    if (hasGift) CreateTIPLayer(awardOf(latestDay()), nullptr);
}

void GiftPage::showCard(const std::string& cardId) {
    addChild(Cardmoreinfolayer::create(std::atoi(cardId.c_str()), Cardmoreinfolayer::OfEvent, nullptr),
             cardZ);
}
