// Requests for cities: opening a city, choosing the capital, the token shops, and the challenge floors with
// their chests. Replies without a function here only change the player's data (see `RequestKinds.cpp`).
//
// Some requests start with the player's uid (`fromPlayer`) and others end with it (`addPlayer`), because the
// order of the members is part of the protocol.
#include "NetWork/RequestData.h"
#include "NetWork/RequestText.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "engine/base/NotificationCenter.h"

namespace {

// Returns the id of the item or card that was bought, so that the shop can show it. Returns null for other
// goods.
//
// `awards` is {"card": [[id, count]]} or {"item": [[id, count]]}.
Ref* boughtId(Json awards) {
    for (const char* kind : {"item", "card"}) {
        const std::string id = awards[kind][0][0].text();
        if (!id.empty()) return TextObject::create(id);
    }
    return nullptr;
}

}  // namespace

void RequestData::send_WillConquerCityName(const std::string& cityId) {
    send(RequestKind::OpenCity, fromPlayer().add("city_id", cityId));
}

void RequestData::send_SetMainCity(const std::string& cityId) {
    send(RequestKind::SetCapital, RequestText().add("city_id", cityId).addPlayer());
}

// Claims the daily reward of the capital.
void RequestData::send_getMainCityAward() {
    send(RequestKind::CityAward, fromPlayer());
}

void RequestData::pare_getMainCityAwardBack(Json json) {
    pare_getloginAware(json["login_awards"]);  // opens automatically, like the awards after a login
    post("cmd_miancityaward");
}

// --- Shops

void RequestData::send_reputation_shopping(const std::string& cityId, const std::string& key) {
    send(RequestKind::ReputationShopping, RequestText().add("city_id", cityId).add("index", key).addPlayer());
}

void RequestData::para_reputation_shoppingBack(Json json) {
    post("CityReputationShopBuySomething", boughtId(json["awards"]));
}

void RequestData::send_invade_shopping(const std::string& key) {
    send(RequestKind::InvadeShopping, RequestText().add("index", key).addPlayer());
}

void RequestData::pare_invade_shoppingBack(Json json) {
    post("CityInvadeShoppingBuySomething", boughtId(json["awards"]));
}

// --- Challenge floors. Each floor has a chest, which the protocol calls "award".

// Restarts the first floor. No screen sends this request, but apps that use the game as a library may.
void RequestData::send_RefreshCity(const std::string& cityId) {
    send(RequestKind::RefreshChallengeFloor, RequestText().add("city_id", cityId).addPlayer());
}

void RequestData::send_unlockCustom(const std::string& cityId, const std::string& floor,
                                    const std::string& coinOrDiamond) {
    send(RequestKind::UnlockFloor,
         fromPlayer().add("city_id", cityId).add("floor", floor).add("consume_type", coinOrDiamond));
}

void RequestData::send_refreshChallengeRoom(const std::string& cityId, const std::string& floor,
                                            const std::string& room) {
    send(RequestKind::RefreshRoom, fromPlayer().add("city_id", cityId).add("floor", floor).add("room", room));
}

// Requests the contents of a chest that is still closed.
void RequestData::send_showChallengeAward(const std::string& cityId, const std::string& floor) {
    send(RequestKind::ShowFloorAward, fromPlayer().add("city_id", cityId).add("floor", floor));
}

void RequestData::parse_showChallengeBox(Json json) {
    CGameData* game = CGameData::getInstance();
    game->challengeBoxAward = game->GetAwardJsonToItemMap(json["award"]);
    game->challengeBoxExtAward = game->GetAwardJsonToItemMap(json["ext_award"]);
    post("cmd_showchallengebox");
}

void RequestData::send_openChallengeBox(const std::string& cityId, const std::string& floor) {
    send(RequestKind::GetFloorAward, fromPlayer().add("city_id", cityId).add("floor", floor));
}

void RequestData::takeFloorAward(Json json) {
    CGameData* game = CGameData::getInstance();
    if (Json award = json["award"]; award.isObject())
        game->openedBoxItems = game->GetAwardJsonToItemMap(award);
    post("cmd_open_challenge_box");
}
