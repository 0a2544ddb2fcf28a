// The login. The reply contains the player's data and all tables that have changed, so it is processed in
// steps while the loading screen is shown:
//
// 1. `send_getConfig` sends the request.
// 2. `PareJson` stores the reply in `loginReplyText`, and `takeLoginReply` starts the loading.
// 3. The loading screen calls `loadingDisplyLogic` in every frame, which runs one step after the other.
#include <algorithm>
#include <iterator>

#include "NetWork/ClientVersion.h"
#include "NetWork/RequestData.h"
#include "NetWork/RequestText.h"
#include "Parse/CGameData.h"
#include "Parse/ConfigTables.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "Platform/PlatformTools.h"
#include "Tools/MultiLanguageTools.h"
#include "Tools/SaveLoadData.h"
#include "engine/base/Log.h"

void RequestData::send_getConfig() {
    const auto* platform = PlatformTools::getInstance();
    log("login: %s, %s, %s", platform->openid.c_str(), platform->platform.c_str(), clientVersion);
    send(RequestKind::Login, fromPlayer()
                                 .add("last_update_time", SaveLoadData::getInstance()->loadConfigVersion())
                                 .add("openid", platform->openid)
                                 .add("token", platform->token)
                                 .add("platform", platform->platform)
                                 .add("client_version", clientVersion)
                                 .add("arena", serverRegion));
}

// Starts the loading. `PareJson` has already stored the reply.
void RequestData::takeLoginReply(Json) {
    isLoginReply = true;
    loadingStep = 0;
}

// --- The steps of the loading

namespace {

void readSignIn(Json sign, UserSignValue& value) {
    if (!sign.isObject()) return;
    value.refreshTime = sign["refresh_time"].number();
    value.canSignToday = sign["can_sign_today"].flag();
    value.nowSignDay = sign["now_sign_day"].number();
}

void startPlayer(RequestData*, Json reply) {
    CGameData::getInstance()->beginPlayer();
    if (reply.has("update_configs")) readConfigTables(reply);
}

void completeTables(RequestData*, Json) {
    SaveLoadData::getInstance()->UpdateConfigJson();
}

void readAnimations(RequestData* requests, Json) {
    requests->parse_aniData(CGameData::getInstance()->aniConfig);
}

void readChestsAndSignIn(RequestData* requests, Json reply) {
    CGameData* game = CGameData::getInstance();
    requests->parse_chestData(reply["activity"]["timingboxes"]);
    readSignIn(reply["activity"]["sign"], game->signValue);
    requests->parse_signJson(game->signConfig);
}

void createCardsAndCities(RequestData* requests, Json reply) {
    CGameData* game = CGameData::getInstance();
    game->createAllCardData();
    requests->pare_getloginAware(reply["login_awards"]);
    requests->pare_activityInfo(reply["activity"]);
    requests->parse_cityData(game->cityConfig);
}

void readCommonTable(RequestData* requests, Json) {
    requests->parse_commonData(CGameData::getInstance()->commonConfig);
}

void readCardPrices(RequestData* requests, Json) {
    requests->parse_cardupData(CGameData::getInstance()->cardupConfig);
}

void readPlayer(RequestData* requests, Json reply) {
    requests->pare_userinfo(CGameData::getInstance()->myMaster, reply["user_info"], /*isUpdate=*/false);
}

void readWarShop(RequestData* requests, Json) {
    requests->parse_cityWarShopData(CGameData::getInstance()->invadeshopConfig);
}

void freeConvertedTables(RequestData*, Json) {
    CGameData::getInstance()->cardConfig.clear();
    CGameData::getInstance()->cityConfig.clear();
}

// Each step is run when the loading bar has reached its percentage; at 30 percent, there is nothing to do.
// The order matters: all steps need the tables, and the player's data needs the cards, the cities and the
// common table.
struct LoadingStep {
    int percent;
    const char* textKey;  // the text on the loading screen, or null
    void (*run)(RequestData*, Json reply);
};
constexpr LoadingStep loadingSteps[] = {
    {0, nullptr, startPlayer},
    {10, "key752", completeTables},
    {20, "key753", readAnimations},
    {40, "key754", readChestsAndSignIn},
    {50, "key755", createCardsAndCities},
    {60, "key756", readCommonTable},
    {70, "key757", readCardPrices},
    {80, "key758", readPlayer},
    {90, "key759", readWarShop},
    {100, nullptr, freeConvertedTables},
};

}  // namespace

// Runs the next step. The loading screen calls this once per frame, so that its animations keep moving.
// `loadingStep` is a percentage.
void RequestData::loadingDisplyLogic() {
    constexpr int percentPerFrame = 10, lastPercent = 100;
    const auto* step = std::ranges::find(loadingSteps, loadingStep, &LoadingStep::percent);
    const bool hasStep = step != std::end(loadingSteps);
    if (hasStep) step->run(this, loginReplyText.json()["data"]);  // parses the text only once
    if (!isLoaded) LoadingUpadteData(loadingStep, hasStep && step->textKey ? textOf(step->textKey) : "");
    loadingStep += percentPerFrame;
    if (loadingStep <= lastPercent) return;
    isLoaded = true;  // until the player returns to the login screen
    isLoginReply = false;
    loginReplyText.clear();
}

void RequestData::LoadingUpadteData(int progress, const std::string& text) {
    loadingProgress = progress;
    loadingText = text;
}

// --- Awards and gifts

namespace {

NewServerGift readLaunchGift(Json json) {
    NewServerGift gift;
    gift.hasGot = json["has_got"].flag();
    gift.remainDays = json["remian_days"].number();
    gift.giftIndex = leadingNumber(json["now_gift_index"].text("1")) - 1;
    CGameData* game = CGameData::getInstance();
    const Json days = json["awards"];  // an object with the keys "1", "2" ...
    for (int day = 0; day < days.size(); ++day) {
        const Json content = days[std::to_string(day + 1)];
        // An invalid day stays empty, so that the others keep their index.
        ServerAward& award = gift.days.emplace_back();
        award.day = day;
        if (!content.isObject()) continue;
        award.award = game->GetAwardJsonToItemMap(content["award"]);
        auto extra = game->GetAwardJsonToItemMap(content["ext_award"]);
        if (!extra.empty()) award.extAward = extra.front();
    }
    return gift;
}

}  // namespace

void RequestData::pare_activityInfo(Json json) {
    CGameData* game = CGameData::getInstance();
    if (Json gift = json["launchgift"]; gift.isObject()) game->newServerGift = readLaunchGift(gift);
    readGachaReward(json["gachaward"]);
    json.get("frist_charge_award", game->firstChargeAward);
}

// Adds awards that will open automatically. `beginPlayer` has cleared the list of the previous login.
void RequestData::pare_getloginAware(Json json) {
    CGameData* game = CGameData::getInstance();
    for (Json award : json.items()) {
        if (!award.isObject()) continue;
        game->loginAwards.push_back({.type = award["type"].text(),
                                     .title = award["title"].text(),
                                     .content1 = award["content1"].text(),
                                     .content2 = award["content2"].text(),
                                     .award = game->GetAwardJsonToItemMap(award["award"])});
    }
}
