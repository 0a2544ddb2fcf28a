// Requests at the start of the game: the notices and the login. While the loading screen is shown, the login
// reply is processed step by step.
#include "NetWork/NetworkManager.h"
#include "NetWork/RequestData.h"
#include "NetWork/RequestText.h"
#include "Parse/CGameData.h"
#include "Parse/ConfigTables.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "Platform/PlatformTools.h"
#include "SystemManager.h"
#include "Tools/MultiLanguageTools.h"
#include "Tools/ParseData.h"
#include "Tools/SaveLoadData.h"
#include "Updater/FileTools.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/io/KeyValueStore.h"

namespace {

constexpr const char* clientVersion = "1.0.11";
constexpr const char* serverRegion = "iOS_Asia";  // on all platforms

void readSignIn(Json sign, UserSignValue& value) {
    if (!sign.isObject()) return;
    value.refreshTime = sign["refresh_time"].number();
    value.canSignToday = sign["can_sign_today"].flag();
    value.nowSignDay = sign["now_sign_day"].number();
}

NewServerGift readLaunchGift(Json json) {
    NewServerGift gift;
    gift.hasGot = json["has_got"].flag();
    gift.remainDays = json["remian_days"].number();
    gift.giftIndex = leadingNumber(json["now_gift_index"].text("1")) - 1;
    Json awards = json["awards"];  // an object with the keys "1", "2" ...
    for (int day = 0; day < awards.size(); ++day) {
        Json one = awards[std::to_string(day + 1)];
        if (!one.isObject()) continue;
        CGameData* game = CGameData::getInstance();
        ServerAward& award = gift.days.emplace_back();
        award.day = day;
        award.award = game->GetAwardJsonToItemMap(one["award"]);
        auto extra = game->GetAwardJsonToItemMap(one["ext_award"]);
        if (!extra.empty()) award.extAward = extra.front();
    }
    return gift;
}

// Runs one step of the loading. Returns the key of the text that the loading screen shows, or null.
//
// The order matters. The steps 0 and 10 fill the configuration tables, which later steps read. Step 50
// creates the cards and cities, which step 80 needs for the player's own.
const char* runLoadingStep(int percent, RequestData* requests, Json reply) {
    CGameData* game = CGameData::getInstance();
    const Json activity = reply["activity"];
    switch (percent) {
        case 0:
            game->beginPlayer();
            if (reply.has("update_configs")) readConfigTables(reply);
            return nullptr;
        case 10: SaveLoadData::getInstance()->UpdateConfigJson(); return "key752";
        case 20: requests->parse_aniData(game->aniConfig); return "key753";
        case 40:
            requests->parse_chestData(activity["timingboxes"]);
            readSignIn(activity["sign"], game->signValue);
            requests->parse_signJson(game->signConfig);
            return "key754";
        case 50:
            game->createAllCardData();
            requests->pare_getloginAware(reply["login_awards"]);
            requests->pare_activityInfo(activity);
            requests->parse_cityData(game->cityConfig);
            return "key755";
        case 60: requests->parse_commonData(game->commonConfig); return "key756";
        case 70: requests->parse_cardupData(game->cardupConfig); return "key757";
        case 80:
            requests->pare_userinfo(game->myMaster, reply["user_info"], /*isUpdate=*/false);
            return "key758";
        case 90: requests->parse_cityWarShopData(game->invadeshopConfig); return "key759";
        case 100:  // these tables have been converted to records
            game->cardConfig.clear();
            game->cityConfig.clear();
            return nullptr;
        default: return nullptr;
    }
}

}  // namespace

// --- Notices and updates

void RequestData::send_GetNotice() {
    const std::string& packed = FileTools::shareInstance()->m_resourceVersion;
    RequestText text;
    text.add("platform", "android")
        .add("version", clientVersion)
        .add("channel", "")
        .add("resource_version", KeyValueStore::getInstance()->getString("versionres", packed))
        .add("arena", serverRegion);
    send(RequestKind::None, text, "notice");
}

void RequestData::parse_ActivtyData(const std::string& text) {
    JsonDocument news("notice", text);
    if (!news.isValid()) return;
    CGameData* game = CGameData::getInstance();

    auto& notices = SystemManager::getInstance()->notices;
    notices.clear();
    for (Json page : news["notice"].items()) {
        const bool isEmptyPage = !page;  // null: an empty row on the notice board
        if (!page.isArray() && !isEmptyPage) continue;
        notices.push_back({.pageName = page[0].text(),
                           .title = page[1].text(),
                           .picture = page[2].text(),
                           .heading = page[4].text(),
                           .content = page[3].text()});
    }
    Json root = news.root();
    root.get("new_version_path", game->newVersionPath);
    if (bool inStore; root.get("open_iTunes", inStore)) game->openInBrowser = !inStore;
    game->updateFiles.clear();
    root.get("update_files", game->updateFiles);
    root.get("downloadurlhead", game->downloadUrlHead);
    root.get("latest_resource_version", game->latestResourceVersion);
    root.get("upadte_size", game->updateSize);
    SystemManager::getInstance()->otherConfig.clear();  // the login stores this table, but nothing reads it
    post("CMD_Notice_Show");
}

// --- The login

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

// The text of the reply is already in `loginReplyText`, from which `loadingDisplyLogic` reads it.
void RequestData::takeLoginReply(Json) {
    isLoginReply = true;
    loadingStep = 0;
}

void RequestData::LoadingUpadteData(int progress, const std::string& text) {
    loadingProgress = progress;
    loadingText = text;
}

// Runs the next step. The loading screen calls this once per frame, so it can move during the loading.
void RequestData::loadingDisplyLogic() {
    constexpr int percentPerStep = 10;
    const char* textKey = runLoadingStep(loadingStep, this, loginReplyText.json()["data"]);
    if (!isLoaded) LoadingUpadteData(loadingStep, textKey ? textOf(textKey) : "");
    loadingStep += percentPerStep;
    if (loadingStep <= 100) return;
    isLoaded = true;  // until the player returns to the login screen
    isLoginReply = false;
    loginReplyText.clear();
}

void RequestData::pare_activityInfo(Json json) {
    CGameData* game = CGameData::getInstance();
    if (Json gift = json["launchgift"]; gift.isObject()) game->newServerGift = readLaunchGift(gift);
    readGachaReward(json["gachaward"]);
    json.get("frist_charge_award", game->firstChargeAward);
}

void RequestData::pare_getloginAware(Json json) {
    CGameData* game = CGameData::getInstance();
    for (Json one : json.items()) {
        if (!one.isObject()) continue;
        game->loginAwards.push_back({.type = one["type"].text(),
                                     .title = one["title"].text(),
                                     .content1 = one["content1"].text(),
                                     .content2 = one["content2"].text(),
                                     .award = game->GetAwardJsonToItemMap(one["award"])});
    }
}
