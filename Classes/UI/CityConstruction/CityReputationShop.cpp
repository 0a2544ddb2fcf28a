#include "UI/CityConstruction/CityReputationShop.h"

#include <algorithm>
#include <cstdlib>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/ScreenTools.h"
#include "engine/draw/Sprite.h"

CityReputationShop* CityReputationShop::create() {
    return make<CityReputationShop>();
}

bool CityReputationShop::init() {
    city = chosenCity(this);
    if (!city) return Layer::init();
    if (!TokenShop::init()) return false;
    if (auto* token = find<Sprite>(this, "sp_DB")) {
        token->setPicture(look().token);
        token->setScale(0.5f);
    }
    return true;
}

const TokenShop::Look& CityReputationShop::look() const {
    static constexpr Look look{.layout = "City_store.csb",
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
    return look;
}

std::vector<TokenShop::Goods> CityReputationShop::offers() const {
    auto* game = CGameData::getInstance();
    std::vector<Goods> goods;
    for (const ReputationShopConfig& one : game->GetReputationShopItemMap(city->cityId)) {
        if (one.award.empty()) continue;
        std::string lock;
        if (one.needPrestigeLevel > city->reputationLevel) {
            // "Needs reputation: " and " or higher". The first key has no prefix.
            lock = textOf("532") + game->getLanguageFromConfig("reputation_name", one.needPrestigeLevel, "") +
                   textOf("key533");
        }
        goods.push_back({one.key, one.price, one.award.front(), lock});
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
