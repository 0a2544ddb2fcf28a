// The shop that sells goods for the tokens of the city war.
#include "UI/CityConstruction/War/CityWarShop.h"

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"

// Adapts the general token shop to the city war by supplying its appearance, goods, balance and
// purchase request. Goods and balance are read from `CGameData` at each call, so nothing is stored
// here.
CityWarShop* CityWarShop::create() {
    return make<CityWarShop>();
}

const TokenShop::Look& CityWarShop::look() const {
    // The caller gets a reference, so the object must outlive this call; hence `static`.
    static constexpr Look look{.layout = "shangdian.csb",
                               .place = "Node_1",
                               .topBar = "Store_Up.csb",
                               .bottomBar = "Store_Down.csb",
                               .slot = "Store_Middle.csb",
                               .firstColumn = 100,
                               .token = "icon_chengzhandaibi_big.png",
                               .greeting = "key539",  // "Win city wars to earn war tokens. One tap buys; ..."
                               .bought = "key540",    // "It is yours!"
                               .tooPoor = "key98",    // "You need more war tokens."
                               .answer = "CityInvadeShoppingBuySomething",
                               .back = Stage::CityWar};
    return look;
}

std::vector<TokenShop::Goods> CityWarShop::offers() const {
    std::vector<Goods> goods;
    for (const InvadeShopConfig& one : CGameData::getInstance()->invadeShopGoods) {
        // `front` needs at least one award, so entries without any are skipped. If an entry has
        // several, only the first is offered.
        if (!one.award.empty())
            goods.push_back(
                {.key = one.id, .price = one.costInvadeJeton, .thing = one.award.front(), .lock = ""});
    }
    return goods;
}

int CityWarShop::tokens() const {
    const CityWarAttribute* war = CGameData::getInstance()->cityWarInfo.get();
    // Without war data the balance counts as 0.
    return war ? war->invadeJeton : 0;
}

void CityWarShop::buy(const Goods& goods) {
    // The key is the `id` that `offers` stored. No tokens are deducted here; this only sends the
    // request.
    RequestData::getInstance()->send_invade_shopping(goods.key);
}
