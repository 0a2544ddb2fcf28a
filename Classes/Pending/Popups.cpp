#include "Pending/Popups.h"

#include "Parse/CGameData.h"
#include "UI/HelpUILayer/RewardTipLayer.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "engine/base/NotificationCenter.h"

bool PlainPopup::init(const std::string& words) {
    CreateTIPLayer(words, {this, &PlainPopup::done}, TIPLayer::Ok, nullptr);
    return true;
}

void PlainPopup::done(Ref*) {
    UICallbackTarget();
    removeFromParent();
}

RewardUI* RewardUI::create(const LoginAward& award) {
    return make<RewardUI>(award);
}

bool RewardUI::init(const LoginAward& award) {
    auto* list = RewardTipLayer::create(award.award, false);
    if (!list) return init(award.title);
    list->SetTitle(award.title);
    list->ADDUITarget({this, &RewardUI::done});
    list->ADDUIQuitTarget({this, &RewardUI::done});
    addChild(list);
    return true;
}

void RewardUI::done(Ref* sender) {
    auto& awards = CGameData::getInstance()->loginAwards;
    if (isWaiting && !awards.empty()) awards.erase(awards.begin());
    PlainPopup::done(sender);
    post("cmd_loginawareshow");
}

RecommendCard* RecommendCard::create() {
    CGameData::getInstance()->recommendCardPrice = -1;
    return make<RecommendCard>("An offer of cards");
}

TaskRemindLayer* TaskRemindLayer::create() {
    return make<TaskRemindLayer>("Tasks wait");
}
