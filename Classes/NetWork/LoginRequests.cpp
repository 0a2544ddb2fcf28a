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
constexpr const char* arena = "iOS_Asia";
constexpr int lastStep = 100, stepWidth = 10;

// Returns the key of the text that the loading screen shows at this step.
const char* textKeyOf(int step) {
    switch (step) {
        case 10: return "key752";
        case 20: return "key753";
        case 40: return "key754";
        case 50: return "key755";
        case 60: return "key756";
        case 70: return "key757";
        case 80: return "key758";
        case 90: return "key759";
        default: return nullptr;
    }
}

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
    Json awards = json["awards"];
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

}  // namespace

// --- Notices and updates

void RequestData::send_GetNotice() {
    const std::string& packed = FileTools::shareInstance()->m_resourceVersion;
    RequestText text;
    text.add("platform", "android")
        .add("version", clientVersion)
        .add("channel", "")
        .add("resource_version", KeyValueStore::getInstance()->getString("versionres", packed))
        .add("arena", arena);
    send(RequestKind::None, text, "notice");
}

void RequestData::parse_ActivtyData(const std::string& text) {
    JsonDocument news("notice", text);
    if (!news.isValid()) return;
    CGameData* game = CGameData::getInstance();

    auto& notices = SystemManager::getInstance()->notices;
    notices.clear();
    for (Json page : news["notice"].items()) {
        if (page && !page.isArray()) continue;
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
    SystemManager::getInstance()->otherConfig.clear();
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
                                 .add("arena", arena));
}

void RequestData::takeLoginReply(Json) {
    isLoginReply = true;
    loadingStep = 0;
}

void RequestData::LoadingUpadteData(int progress, const std::string& text) {
    loadingProgress = progress;
    loadingText = text;
}

void RequestData::loadingDisplyLogic() {
    const Json data = loginReplyText.json()["data"], activity = data["activity"];
    CGameData* game = CGameData::getInstance();

    switch (loadingStep) {
        case 0:
            game->beginPlayer();
            if (data.has("update_configs")) readConfigTables(data);
            break;
        case 10: SaveLoadData::getInstance()->UpdateConfigJson(); break;
        case 20: parse_aniData(game->aniConfig); break;
        case 40:
            parse_chestData(activity["timingboxes"]);
            readSignIn(activity["sign"], game->signValue);
            parse_signJson(game->signConfig);
            break;
        case 50:
            game->createAllCardData();
            pare_getloginAware(data["login_awards"]);
            pare_activityInfo(activity);
            parse_cityData(game->cityConfig);
            break;
        case 60: parse_commonData(game->commonConfig); break;
        case 70: parse_cardupData(game->cardupConfig); break;
        case 80: pare_userinfo(game->myMaster, data["user_info"], false); break;
        case 90: parse_cityWarShopData(game->invadeshopConfig); break;
        case lastStep:  // these tables have been converted to records
            game->cardConfig.clear();
            game->cityConfig.clear();
            break;
        default: break;
    }

    const char* key = textKeyOf(loadingStep);
    if (!isLoaded) LoadingUpadteData(loadingStep, key ? textOf(key) : "");
    loadingStep += stepWidth;
    if (loadingStep <= lastStep) return;
    isLoaded = true;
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
