/*
 * Shows a login award in a pop-up. Closing it goes through `done`, which takes the award off the
 * waiting list if it came from there, tells the opener, and posts the message that can bring the
 * next one.
 */
#include "Parse/CGameData.h"
#include "Pending/PlainPopup.h"
#include "UI/Awards/RecommendCard.h"
#include "UI/Awards/RewardUI.h"
#include "UI/HelpUILayer/RewardTipLayer.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "engine/base/NotificationCenter.h"

RewardUI* RewardUI::create(const LoginAward& award) {
    auto* popup = make<RewardUI>();
    auto* list = RewardTipLayer::create(award.award, false);
    // Without a list, a message box shows the title and ends through the same `done`.
    if (!list) {
        popup->CreateTIPLayer(award.title, {popup, &RewardUI::done}, TIPLayer::Ok, nullptr);
        return popup;
    }
    list->SetTitle(award.title);
    list->ADDUITarget({popup, &RewardUI::done});
    list->ADDUIQuitTarget({popup, &RewardUI::done});
    popup->addChild(list);
    return popup;
}

void RewardUI::done(Ref*) {
    auto& awards = CGameData::getInstance()->loginAwards;
    // A pop-up made for another award must leave the waiting list alone, and erasing from an empty
    // list is undefined.
    if (isWaiting && !awards.empty()) awards.erase(awards.begin());
    UICallbackTarget();
    removeFromParent();
    post("cmd_loginawareshow");
}

RecommendCard* RecommendCard::create() {
    CGameData::getInstance()->recommendCardPrice = -1;
    return plainPopup<RecommendCard>("An offer of cards");
}
