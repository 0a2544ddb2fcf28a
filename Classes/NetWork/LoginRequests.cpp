// The login. The reply contains the player's data and all tables that have changed, so it is processed in
// steps while the loading screen is shown:
//
// 1. `send_getConfig` sends the request.
// 2. `PareJson` stores the reply in `loginReplyText`, and `takeLoginReply` starts the loading.
// 3. The loading screen calls `loadingDisplyLogic` once per frame, and each call runs the next step.
#include <functional>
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

void readPlayer(RequestData* requests, Json reply) {
    requests->pare_userinfo(CGameData::getInstance()->myMaster, reply["user_info"], /*isUpdate=*/false);
}

void freeConvertedTables(RequestData*, Json) {
    CGameData::getInstance()->cardConfig.clear();
    CGameData::getInstance()->cityConfig.clear();
}

using Work = std::function<void(RequestData*, Json reply)>;

// Passes the text of a table to its parser.
Work reads(void (RequestData::*parser)(const std::string&), ConfigTable CGameData::* table) {
    return [=](RequestData* requests, Json) { (requests->*parser)(CGameData::getInstance()->*table); };
}

struct LoadingStep {
    const char* textKey;  // the text on the loading screen, or null
    Work run;
};

// The first step runs at 0 percent, and each other step 10 percent later. The order matters: all steps need
// the tables, and the player's data needs the cards, the cities and the common table.
constexpr int percentPerStep = 10;
const LoadingStep loadingSteps[] = {
    {nullptr, startPlayer},
    {"key752", completeTables},
    {"key753", reads(&RequestData::parse_aniData, &CGameData::aniConfig)},
    {nullptr, [](RequestData*, Json) {}},  // only here so that the last step runs at 100 percent
    {"key754", readChestsAndSignIn},
    {"key755", createCardsAndCities},
    {"key756", reads(&RequestData::parse_commonData, &CGameData::commonConfig)},
    {"key757", reads(&RequestData::parse_cardupData, &CGameData::cardupConfig)},
    {"key758", readPlayer},
    {"key759", reads(&RequestData::parse_cityWarShopData, &CGameData::invadeshopConfig)},
    {nullptr, freeConvertedTables},
};
static_assert((std::size(loadingSteps) - 1) * percentPerStep == 100);  // the last step completes the bar

}  // namespace

// Runs the next step. The loading screen calls this once per frame, so that its animations keep moving.
// `loadingStep` is a percentage.
void RequestData::loadingDisplyLogic() {
    const auto index = static_cast<size_t>(loadingStep / percentPerStep);
    if (index >= std::size(loadingSteps)) return;  // everything has been loaded
    const LoadingStep& step = loadingSteps[index];
    step.run(this, loginReplyText.json()["data"]);  // parses the text only once
    if (!isLoaded) LoadingUpadteData(loadingStep, step.textKey ? textOf(step.textKey) : "");
    loadingStep += percentPerStep;

    const bool wasLast = index + 1 == std::size(loadingSteps);
    if (!wasLast) return;
    isLoaded = true;  // until the player returns to the login screen
    isLoginReply = false;
    loginReplyText.clear();
}

void RequestData::LoadingUpadteData(int progress, const std::string& text) {
    loadingProgress = progress;
    loadingText = text;
}
