// The page of the daily sign-in: the awards of seven days, a button that claims today's award, and the time
// until the next one.

#include "UI/ActivityUI/SignInPage.h"

#include <algorithm>
#include <vector>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "UI/ActivityUI/DayWords.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/draw/ColorLayer.h"

namespace {

constexpr int shadeZ = 100, stampZ = 2000;
constexpr float largestName = 32;
// The widgets of a day. Only today's frame is visible.
constexpr const char *frameOfDay = "Image_BGL%d", *glowOfDay = "Image_LGZ%d", *stampOfDay = "Image_%d";
constexpr CountdownKeys timeLeftKeys{
    .days = "key24", .hours = "key26", .minutes = "key25", .seconds = "key27"};

// Returns the name of a day's widget. Days count from 1, widgets from 0.
std::string ofDay(const char* widget, int day) {
    return format(widget, day - 1);
}

// Returns null if there is no award on this day.
const SignData* dayWithAward(int day) {
    const auto& days = CGameData::getInstance()->signList;
    const auto found = std::ranges::find(days, std::to_string(day), &SignData::day);
    return found == days.end() || found->award.empty() ? nullptr : &*found;
}

}  // namespace

SignInPage* SignInPage::create(Vec2 place) {
    return make<SignInPage>(place);
}

bool SignInPage::init(Vec2 place) {
    if (!Layer::init()) return false;
    layout = addLayout(this, "KFLB_R2.csb");
    layout->setPosition(place);
    playLayout(layout, "KFLB_R2.csb");
    for (int day = 1; day <= dayCount; ++day) addDay(day);
    bindClick(layout, "btn_LQ", [](Ref*) { RequestData::getInstance()->send_signDailyGetOne(); });
    showAwards();
    showDays();
    showTime(0);
    schedule(&SignInPage::showTime, 1);
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &SignInPage::getSignDaily, "cmd_get_sign_daily");
    center->addObserver(this, &SignInPage::showDays, "cmd_newday");
    return true;
}

void SignInPage::addDay(int day) {
    setText(layout, ofDay("Text_SJ%d", day), dayWords("key46", day));  // "Day one"
    // "Day one reward". If there is an award, `showAwards` replaces this with its name.
    setText(layout, ofDay("Text_JB%d", day), dayWords("key32", day));
    if (Node* stamp = find(layout.get(), ofDay(stampOfDay, day))) stamp->setLocalZOrder(stampZ);
    Node* frame = find(layout.get(), ofDay(frameOfDay, day));
    if (!frame) return;
    const Size size = frame->getContentSize();
    auto* shade = ColorLayer::create({0, 0, 0, 127}, size.width, size.height);
    shade->setPosition(frame->getPosition() - Vec2(size.width, size.height) / 2);
    frame->getParent()->addChild(shade, shadeZ);
    shades[day - 1] = shade;
}

void SignInPage::showDays(Ref*) {
    const UserSignValue& sign = CGameData::getInstance()->signValue;
    const int lastDayOver = sign.canSignToday ? sign.nowSignDay - 1 : sign.nowSignDay;
    for (int day = 1; day <= dayCount; ++day) {
        const bool isOver = day <= lastDayOver;
        const bool isOpen = sign.canSignToday && day == sign.nowSignDay;
        setShown(layout, ofDay(frameOfDay, day), isOpen);
        setShown(layout, ofDay(glowOfDay, day), isOpen || isOver);
        setShown(layout, ofDay(stampOfDay, day), isOver);
        if (Node* shade = shades[day - 1]) shade->setVisible(isOver);
    }
    setShown(layout, "btn_LQ", sign.canSignToday);
    // The text remains visible when the button is hidden.
    setText(layout, "Text_LQ", translated(sign.canSignToday ? "Get" : "Geted"));  // "Claim", "Claimed"
}

void SignInPage::showAwards() {
    std::vector<itemMap> all;
    for (int day = 1; day <= dayCount; ++day) {
        if (const SignData* given = dayWithAward(day)) all.push_back(given->award.front());
    }
    const float nameSize = sizeForNames(all, largestName);
    for (int day = 1; day <= dayCount; ++day) {
        const SignData* given = dayWithAward(day);
        if (!given) continue;
        const itemMap& item = given->award.front();
        setPicture(layout, ofDay("Image_JB%d", day), pictureOf(item));
        setText(layout, ofDay("Text_JBS%d", day), std::to_string(item.count));
        setAwardName(layout, ofDay("Text_JB%d", day), item, nameSize);
    }
}

// Runs when the server has accepted the claim.
void SignInPage::getSignDaily(Ref*) {
    UserSignValue& sign = CGameData::getInstance()->signValue;
    sign.canSignToday = false;  // the reply does not contain the new state
    showDays();
    showTime(0);
    if (const SignData* day = dayWithAward(sign.nowSignDay)) CreateTIPLayer(day->award, nullptr);
}

// Shows how long the player has to wait for the next award.
void SignInPage::showTime(float) {
    const UserSignValue& sign = CGameData::getInstance()->signValue;
    setShown(layout, "Text_CZSJ", sign.refreshTime > 0 && !sign.canSignToday);
    setText(layout, "Text_CZSJ", countdownWords(secondsUntil(sign.refreshTime), timeLeftKeys));
}
