#include "UI/ActivityUI/SignInPage.h"

#include <algorithm>
#include <utility>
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
constexpr CountdownKeys timeLeft{"key24", "key26", "key25", "key27"};

const SignData* awardOf(int day) {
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
    for (int slot = 0; slot < dayCount; ++slot) addDay(slot);
    bindClick(layout, "btn_LQ", [this](Ref*) { claim(); });
    showDays();
    showTime(0);
    schedule(&SignInPage::showTime, 1);
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &SignInPage::getSignDaily, "cmd_get_sign_daily");
    center->addObserver(this, &SignInPage::mayClaimAgain, "cmd_connecterrornotback");
    return true;
}

void SignInPage::addDay(int slot) {
    setText(layout, format("Text_SJ%d", slot), dayWords("key46", slot + 1));
    setText(layout, format("Text_JB%d", slot), dayWords("key32", slot + 1));
    if (Node* stamp = find(layout.get(), format("Image_%d", slot))) stamp->setLocalZOrder(stampZ);
    Node* ground = find(layout.get(), format("Image_BGL%d", slot));
    if (!ground) return;
    const Size size = ground->getContentSize();
    auto* shade = ColorLayer::create({0, 0, 0, 127}, size.width, size.height);
    shade->setPosition(ground->getPosition() - Vec2(size.width, size.height) / 2);
    ground->getParent()->addChild(shade, shadeZ);
    shades[static_cast<size_t>(slot)] = shade;
}

void SignInPage::showDays() {
    const UserSignValue& sign = CGameData::getInstance()->signValue;
    for (int slot = 0; slot < dayCount; ++slot) {
        const bool isToday = slot + 1 == sign.nowSignDay, isOpen = isToday && sign.canSignToday;
        const bool isOver = slot + 1 < sign.nowSignDay || (isToday && !sign.canSignToday);
        setShown(layout, format("Image_BGL%d", slot), isOpen);
        setShown(layout, format("Image_LGZ%d", slot), isOpen || isOver);
        setShown(layout, format("Image_%d", slot), isOver);
        if (Node* shade = shades[static_cast<size_t>(slot)]) shade->setVisible(isOver);
    }
    showAwards();
    setShown(layout, "btn_LQ", sign.canSignToday);
    setText(layout, "Text_LQ", translated(sign.canSignToday ? "Get" : "Geted"));
}

void SignInPage::showAwards() {
    std::vector<itemMap> all;
    for (int day = 1; day <= dayCount; ++day)
        if (const SignData* given = awardOf(day)) all.push_back(given->award.front());
    const float nameSize = sizeForNames(all, largestName);
    for (int slot = 0; slot < dayCount; ++slot) {
        const SignData* given = awardOf(slot + 1);
        if (!given) continue;
        const itemMap& item = given->award.front();
        setPicture(layout, format("Image_JB%d", slot), pictureOf(item));
        setText(layout, format("Text_JBS%d", slot), std::to_string(item.count));
        setAwardName(layout, format("Text_JB%d", slot), item, nameSize);
    }
}

void SignInPage::claim() {
    if (isClaiming) return;
    isClaiming = true;
    RequestData::getInstance()->send_signDailyGetOne();
}

void SignInPage::mayClaimAgain(Ref*) {
    isClaiming = false;
}

void SignInPage::getSignDaily(Ref*) {
    isClaiming = false;
    UserSignValue& sign = CGameData::getInstance()->signValue;
    sign.canSignToday = false;
    showDays();
    showTime(0);
    if (const SignData* day = awardOf(sign.nowSignDay)) CreateTIPLayer(day->award, nullptr);
}

void SignInPage::showTime(float) {
    const UserSignValue& sign = CGameData::getInstance()->signValue;
    setShown(layout, "Text_CZSJ", sign.refreshTime > 0 && !sign.canSignToday);
    setText(layout, "Text_CZSJ", countdownWords(secondsUntil(sign.refreshTime), timeLeft));
}
