// Requests for the ladder: the player's rank, the ranking list, battles against the computer (bots), and the
// results of duels.
#include <algorithm>

#include "NetWork/Opponents.h"
#include "NetWork/RequestData.h"
#include "NetWork/RequestText.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "engine/base/NotificationCenter.h"

namespace {

// Reads the number of won ("light") or empty ("shade") stars. Limits the number, because the screens animate
// the stars one by one.
void readStars(Json json, const char* member, int& stars) {
    constexpr int mostStars = 9999;
    if (json.get(member, stars)) stars = std::clamp(stars, 0, mostStars);
}

}  // namespace

void RequestData::send_checkPvp() {
    send(RequestKind::PvpInfo, fromPlayer());
}

// Opens the team screen for the ladder.
void RequestData::pare_checkPvpBack(Json json) {
    if (!json) return;
    CGameData* game = CGameData::getInstance();
    json.get("grade", game->ladderGrade);
    readStars(json, "light_star", game->ladderLightStar);
    readStars(json, "shade_star", game->ladderShadeStar);
    SceneManager::getInctanse()->m_armyMode = ArmyMode::Ladder;
    SceneManager::getInctanse()->RunScece(Stage::TeamFormation);
}

// Starts a battle against the computer, because the search for an opponent has taken too long.
void RequestData::send_GetPVPAIPlayer() {
    send(RequestKind::StartBotLadder, fromPlayer());
}

// `RequestKinds.cpp` has checked that the reply contains an opponent.
void RequestData::pare_GetPVPAIPlayerBack(Json json) {
    Json enemy = json["enemy"];
    Master* opponent = CGameData::getInstance()->enemyMaster;
    createOpponentPlayer(opponent, enemy);
    opponent->name = enemy["name"].text();
    opponent->lv = enemy["lv"].number();
    opponent->picture = enemy["picture"].number(1);
    opponent->capital = enemy["capital"].text();
    post("cmd_pvpreadytofight");
}

// Reports the result of a battle on the ladder, and the tokens that the player has won in it.
void RequestData::send_PvpEnd(int cityJeton, bool isBot, bool win) {
    RequestText text = fromPlayer();
    text.add("get_city_jeton", cityJeton).add("win", win).add("is_bot", isBot);
    if (isBot) text.addBattle();  // battles between players have no number
    send(RequestKind::PvpEnd, text);
}

// Stores the new rank without replacing the old one, because the result screen animates the change.
void RequestData::pare_PvpEndBack(Json json) {
    if (!json) return;
    CGameData* game = CGameData::getInstance();
    json.get("grade", game->ladderNewGrade);
    readStars(json, "light_star", game->ladderNewLightStar);
    readStars(json, "shade_star", game->ladderNewShadeStar);
    readExperience(json);
    json.get("get_city_jeton", game->ladderCityJeton);
    const Json chest = json["get_timingbox"];  // missing if the player has not won one
    game->ladderAwardName = chest["award_name"].text();
    game->ladderAwardQuality = chest["quality"].text();
    const bool hasWon = game->ladderFightWon;  // set at the end of the battle
    post(hasWon ? "cmd_fightWinLayer" : "cmd_fightLoseLayer");
}

void RequestData::send_checkPvpRank() {
    send(RequestKind::PvpTop, fromPlayer());
}

void RequestData::pare_checkPvpRankBack(Json json) {
    if (!json) return;
    CGameData* game = CGameData::getInstance();
    if (json["tops"].isArray()) {
        game->rankList.clear();
        for (Json player : json["tops"].items()) {
            const int rank = static_cast<int>(game->rankList.size()) + 1;
            game->rankList.push_back({.lv = player["lv"].number(),
                                      .star = player["star"].number(),
                                      .grade = player["grade"].number(),
                                      .name = player["name"].text(),
                                      .rank = rank});
        }
    }
    json.get("self_star", game->selfStar);
    json.get("star_gap", game->starGap);
    json.get("self_rank", game->selfRank);
    post("cmd_rankshow");
}
