// The part of `UIBaseLayer` for buying: any screen can have buttons that sell stamina or open the shop.

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Platform/DataAnalysis.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/ScreenTools.h"
#include "UI/UIBaseLayer.h"
#include "engine/base/Log.h"

void UIBaseLayer::bindBuyButton(Node* root, const std::string& name, BuyButton purchase) {
    Widget* button = bindQuietClick(root, name, [this](Ref* sender) { addBntCallback(sender); });
    if (button) button->setTag(purchase);
}

void UIBaseLayer::addBntCallback(Ref* button) {
    switch (static_cast<Node*>(button)->getTag()) {
        case BuyGold: return openShop(ShopTab::Gold);
        case BuyDiamonds: return openShop(ShopTab::Diamonds);
        case BuyStamina: return offerStamina();
        default: return;
    }
}

void UIBaseLayer::GoToStore(Ref*) {
    openShop(ShopTab::Diamonds);
}

// Asks whether the player wants to buy stamina. The message box shows the price, which changes with each
// purchase on the same day.
void UIBaseLayer::offerStamina() {
    if (CGameData::getInstance()->staminaPricesLeft().empty()) return refuseStamina();
    CreateTIPLayer("", {this, &UIBaseLayer::BuyStatima}, TIPLayer::BuyStamina);
}

void UIBaseLayer::refuseStamina() {
    CreateTIPLayer(textOf("key637"));  // "No more stamina for sale today. More tomorrow!"
}

// Runs when the player has accepted the price.
void UIBaseLayer::BuyStatima(Ref*) {
    auto* game = CGameData::getInstance();
    const auto prices = game->staminaPricesLeft();
    // The day may have changed, or the last price may have been paid, while the question was open.
    if (prices.empty()) {
        log("%s function:%s line:%d", __FILE__, __func__, __LINE__);
        return refuseStamina();
    }
    const int price = prices.front();
    if (game->myMaster->diamond < price) {
        return CreateTIPLayer("", {this, &UIBaseLayer::GoToStore}, TIPLayer::NoDiamonds);
    }
    DataAnalysis::getInstance()->ConsumeItem("diamond", /*count=*/1, price);
    RequestData::getInstance()->send_BuyStamina({this, &UIBaseLayer::UpdeStaminaText});
}

// Runs after the purchase. Screens that display the player's stamina override this function.
void UIBaseLayer::UpdeStaminaText(Ref*) {}
