// Requests for the city war: the player's rank, opponents, the defence team and its log, and the fights.
#include "NetWork/Opponents.h"
#include "NetWork/RequestData.h"
#include "NetWork/RequestText.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"

namespace {

bool isFightingBack() {
    const CityWarAttribute* war = CGameData::getInstance()->cityWarInfo.get();
    return war && war->warMode == WarMode::FightBack;
}

// A victory pays either tokens of the city war, or reputation and tokens of the player's capital.
// `winJeton` is the number of tokens of either kind.
void readOpponent(Json json, Opponent& opponent) {
    if (!json["name"].isText()) return;
    opponent.name = json["name"].text();
    opponent.capitalCity = json["capital_city"].text();
    opponent.level = json["lv"].number();
    opponent.expireTime = json["expire_time"].number();
    Json won = json["win_award"];
    const std::string& capital = CGameData::getInstance()->capitalCity;
    if (!capital.empty()) {
        won.get(capital + "_city_reputation", opponent.winReputation);
        won.get(capital + "_city_jeton", opponent.winJeton);
    }
    won.get("invade_jeton", opponent.winJeton);
    opponent.winCup = won["cup"].number();
    opponent.loseCup = json["lose_award"]["cup"].number();
}

std::unique_ptr<CityWarAttribute> readWar(Json json) {
    auto war = std::make_unique<CityWarAttribute>();
    json.get("has_new_history", war->hasNewHistory);
    json.get("cup", war->cup);
    json.get("cup_rank", war->cupRank);
    json.get("shield_time", war->shieldTime);
    json.get("refresh_coin", war->refreshCoin);
    json.get("invade_jeton", war->invadeJeton);
    json.get("award_time", war->awardTime);
    json.get("watch_team_index", war->watchTeamIndex);
    if (json["watch_team"].isArray()) war->watchTeam = json["watch_team"].places<std::string>();
    readOpponent(json["opponent"], war->opponent);
    return war;
}

// The tutorials of the city war and of the flag end when the player returns from the team screen.
void endWarTutorial() {
    CGameData* game = CGameData::getInstance();
    if (!game->returnToCityWar) return;
    const auto isUnfinished = [&](const char* tutorial) { return game->valueOfNewBieType(tutorial) > 0; };
    const bool isWarTutorial = isUnfinished("invade") && game->guideFlagName == "invade";
    const bool isFlagTutorial = isUnfinished("team_index_normal");
    if (!isWarTutorial && !isFlagTutorial) return;
    SceneManager::getInctanse()->endThisNewBieGuide();
    game->returnToCityWar = false;
}

}  // namespace

void RequestData::send_CityWarInfo() {
    send(RequestKind::CityWarInfo, fromPlayer());
}

// `pare_CityWarInfo` reads this reply, too.
void RequestData::send_SearchOppentInfo() {
    send(RequestKind::CityWarInfo, fromPlayer(), "api/invade/find_opponent");
}

void RequestData::pare_CityWarInfo(Json json) {
    CGameData* game = CGameData::getInstance();
    game->cityWarInfo = readWar(json);
    const bool isSearchBoxOpen = game->cityWarSearchDone;  // true during the search, despite its name
    if (isSearchBoxOpen) {
        post("citywarserachoppent");  // the box shows the opponent
        return;
    }
    endWarTutorial();
    SceneManager::getInctanse()->openFromReply(Stage::CityWar);
}

void RequestData::send_DefendLogInfo() {
    send(RequestKind::CityWarHistory, fromPlayer());
}

// The reply lists the oldest fight first, but the screen shows the latest one first. `index` keeps the
// position in the reply, because the request for a counter-attack contains it.
void RequestData::pare_DefendLogInfo(Json json) {
    CityWarAttribute* war = CGameData::getInstance()->cityWarInfo.get();
    if (!war) log("received the defence log without the data of the city war");
    Json history = json["history"];
    if (war && history.isArray()) {
        war->hasNewHistory = false;
        war->defenceLog.clear();
        for (int i = history.size() - 1; i >= 0; --i) {
            Json one = history[i];
            if (!one.isObject()) continue;
            DefendHistory& entry = war->defenceLog.emplace_back();
            entry.index = i;
            one.get("status", entry.status);
            one.get("lv", entry.lv);
            one.get("cup", entry.cup);
            one.get("time", entry.time);
            one.get("capital_city", entry.capitalCity);
            one.get("name", entry.name);
            one.get("lose_coin", entry.loseCoin);
            one.get("win_invade_jeton", entry.winInvadeJeton);
            one.get("answered", entry.isAnswered);
            one.get("shield_time", entry.shieldTime);
        }
    }
    post("cityWardefendhistorylog");
}

void RequestData::send_CityWarNewTeam(const std::vector<std::string>& four, const std::string& flagId) {
    send(RequestKind::CityWarSetTeam, fromPlayer().add("team_index", flagId).add("new_team", fourOf(four)));
}

// Here, "team_index" is the number of the team, but in `send_CityWarNewTeam`, it is the flag. The server
// expects both.
void RequestData::send_CityWarFightStart(int teamIndex, const std::string& flagId, int historyIndex) {
    keepForResult();  // saves the player's level and experience
    RequestText text;
    text.add("team_index", teamIndex)
        .add("buff_city", flagId)
        .add("new_team", Master::slotIds(CGameData::getInstance()->myMaster->army));
    if (isFightingBack()) text.add("history_index", historyIndex);
    send(RequestKind::CityWarFightStart, text.player(),
         isFightingBack() ? "api/invade/start_defense" : "api/invade/start_invade");
}

void RequestData::pare_CityFightStartBack(Master* master, Json json) {
    createOpponentPlayer(master, json["enemy"]);
    post("cmd_startfight");
}

void RequestData::send_CityWarFightEnd() {
    const CityWarAttribute* war = CGameData::getInstance()->cityWarInfo.get();
    send(RequestKind::FightEnd, RequestText().add("win", war && war->fightWon).player().battle(),
         isFightingBack() ? "api/invade/end_defense" : "api/invade/end_invade");
}
