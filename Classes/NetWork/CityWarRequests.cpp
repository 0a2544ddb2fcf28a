// Requests for the city war: the player's rank, opponents, the defence team and its log, and the fights. The
// order of the members in a request is part of the protocol.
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

// True if the player is making a counter-attack from the defence log.
bool isFightingBack() {
    const CityWarAttribute* war = CGameData::getInstance()->cityWarInfo.get();
    return war && war->warMode == WarMode::FightBack;
}

Opponent readOpponent(Json json) {
    Opponent opponent;
    const bool isFound = json["name"].isText();
    if (!isFound) return opponent;
    opponent.name = json["name"].text();
    opponent.capitalCity = json["capital_city"].text();
    opponent.level = json["lv"].number();
    opponent.expireTime = json["expire_time"].number();
    const Json award = json["win_award"];
    const std::string& capital = CGameData::getInstance()->capitalCity;
    if (!capital.empty()) {
        award.get(capital + "_city_reputation", opponent.winReputation);
        // The award contains either tokens of the capital or tokens of the city war.
        award.get(capital + "_city_jeton", opponent.winJeton);
    }
    award.get("invade_jeton", opponent.winJeton);
    opponent.winCup = award["cup"].number();
    opponent.loseCup = json["lose_award"]["cup"].number();
    return opponent;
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
    war->opponent = readOpponent(json["opponent"]);
    return war;
}

DefendHistory readAttack(Json json, int index) {
    DefendHistory attack;
    attack.index = index;
    json.get("status", attack.status);
    json.get("lv", attack.lv);
    json.get("cup", attack.cup);
    json.get("time", attack.time);
    json.get("capital_city", attack.capitalCity);
    json.get("name", attack.name);
    json.get("lose_coin", attack.loseCoin);
    json.get("win_invade_jeton", attack.winInvadeJeton);
    json.get("answered", attack.isAnswered);
    json.get("shield_time", attack.shieldTime);
    return attack;
}

// The reply lists the oldest fight first, but the screen shows the latest one first. `index` keeps the
// position in the reply, because the request for a counter-attack contains it.
void readDefenceLog(Json history, CityWarAttribute& war) {
    if (!history.isArray()) return;
    war.hasNewHistory = false;
    war.defenceLog.clear();
    for (int i = history.size() - 1; i >= 0; --i) {
        if (history[i].isObject()) war.defenceLog.push_back(readAttack(history[i], i));
    }
}

// Called when the player returns from the team screen. Ends the tutorial that led them there, which is about
// either the city war or the team's flag.
void endTutorialAfterTeamScreen() {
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

// --- Rank and opponents

void RequestData::send_CityWarInfo() {
    send(RequestKind::CityWarInfo, fromPlayer());
}

// Searches for another opponent. `pare_CityWarInfo` reads the reply.
void RequestData::send_SearchOppentInfo() {
    send(RequestKind::CityWarInfo, fromPlayer(), "api/invade/find_opponent");
}

// Replaces the whole state of the city war, including the defence log, which is requested again when the
// player opens it.
void RequestData::pare_CityWarInfo(Json json) {
    CGameData* game = CGameData::getInstance();
    game->cityWarInfo = readWar(json);
    const bool isSearchBoxOpen = game->cityWarSearchDone;     // true during the search, despite its name
    if (isSearchBoxOpen) return post("citywarserachoppent");  // the box shows the opponent
    endTutorialAfterTeamScreen();
    SceneManager::getInctanse()->openFromReply(Stage::CityWar);
}

// --- The defence

void RequestData::send_DefendLogInfo() {
    send(RequestKind::CityWarHistory, fromPlayer());
}

void RequestData::pare_DefendLogInfo(Json json) {
    if (CityWarAttribute* war = CGameData::getInstance()->cityWarInfo.get()) {
        readDefenceLog(json["history"], *war);
    } else {
        log("received the defence log without the data of the city war");
    }
    post("cityWardefendhistorylog");  // opens the log, which may be empty
}

void RequestData::send_CityWarNewTeam(const std::vector<std::string>& cardIds, const std::string& flagId) {
    send(RequestKind::CityWarSetTeam,
         fromPlayer().add("team_index", flagId).addList("new_team", teamSlots(cardIds)));
}

// --- Fights

// The server expects the number of the team as "team_index" here, but the team's flag in
// `send_CityWarNewTeam`.
void RequestData::send_CityWarFightStart(int teamIndex, const std::string& flagId, int historyIndex) {
    keepForResult();  // saves the player's level and experience
    const bool isCounterAttack = isFightingBack();
    RequestText text;
    text.add("team_index", teamIndex)
        .add("buff_city", flagId)
        .addList("new_team", Master::slotIds(CGameData::getInstance()->myMaster->army));
    if (isCounterAttack) text.add("history_index", historyIndex);
    send(RequestKind::CityWarFightStart, text.addPlayer(),
         isCounterAttack ? "api/invade/start_defense" : "api/invade/start_invade");
}

void RequestData::pare_CityFightStartBack(Master* opponent, Json json) {
    createOpponentPlayer(opponent, json["enemy"]);
    post("cmd_startfight");
}

// `takeFightEnd` reads the reply, as after other battles.
void RequestData::send_CityWarFightEnd() {
    const CityWarAttribute* war = CGameData::getInstance()->cityWarInfo.get();
    send(RequestKind::FightEnd, RequestText().add("win", war && war->fightWon).addPlayer().addBattle(),
         isFightingBack() ? "api/invade/end_defense" : "api/invade/end_invade");
}
