// The market of a city: sells goods for the city's tokens. Some goods need a high reputation in the city.
#include "UI/CityConstruction/CityReputationShop.h"

#include <algorithm>
#include <cstdlib>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/ScreenTools.h"
#include "engine/draw/Sprite.h"

namespace {

// "Needs reputation: <name of the level> or higher"
std::string wordsForLock(int reputationLevel) {
    const std::string level =
        CGameData::getInstance()->getLanguageFromConfig("reputation_name", reputationLevel, "");
    return textOf("532") + level + textOf("key533");  // "532" is the only key without the prefix "key"
}

}  // namespace

CityReputationShop* CityReputationShop::create() {
    return make<CityReputationShop>();
}

bool CityReputationShop::init() {
    city = chosenCityOrLeave(this);   // first, because `TokenShop::init` asks for the offers
    if (!city) return Layer::init();  // an empty screen, which the world map replaces
    if (!TokenShop::init()) return false;
    if (auto* token = find<Sprite>(this, "sp_DB")) {  // only this shop's layout also has a large token
        token->setPicture(look().token);
        token->setScale(0.5f);
    }
    return true;
}

const TokenShop::Look& CityReputationShop::look() const {
    static constexpr Look cityLook{
        .layout = "City_store.csb",
        .place = "Node_2",
        .topBar = "City_Store_Up.csb",
        .bottomBar = "City_Store_Down.csb",
        .slot = "City_Store_Middle3.csb",
        .firstColumn = 110,
        .token = "icon_chengshidaibi1_big.png",
        .greeting = "key530",  // "Earn your capital's tokens in duels. One tap ..."
        .bought = "key531",    // "It is yours!"
        .tooPoor = "key535",   // "You need more city tokens."
        .answer = "CityReputationShopBuySomething",
        .back = Stage::CityHub};
    return cityLook;
}

std::vector<TokenShop::Goods> CityReputationShop::offers() const {
    std::vector<Goods> goods;
    for (const ReputationShopConfig& one : CGameData::getInstance()->GetReputationShopItemMap(city->cityId)) {
        if (one.award.empty()) continue;
        const bool isLocked = one.needPrestigeLevel > city->reputationLevel;
        goods.push_back({.key = one.key,
                         .price = one.price,
                         .thing = one.award.front(),
                         .lock = isLocked ? wordsForLock(one.needPrestigeLevel) : ""});
    }
    std::ranges::stable_sort(goods, {}, [](const Goods& one) { return std::atoi(one.key.c_str()); });
    return goods;
}

int CityReputationShop::tokens() const {
    return city->jeton;
}

void CityReputationShop::buy(const Goods& goods) {
    RequestData::getInstance()->send_reputation_shopping(city->cityId, goods.key);
}
