// Requests that start and end battles in the stages of a city, in replays and in challenge rooms. Also reads
// the reply that the server sends at the end of a city war battle.
#include <algorithm>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "NetWork/Opponents.h"
#include "NetWork/RequestData.h"
#include "NetWork/RequestText.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "engine/base/NotificationCenter.h"

namespace {

// True for the first battles of a new player.
bool isScriptedBattle() {
    return SceneManager::getInctanse()->m_isNewBie &&
           CGameData::getInstance()->fightType == FightType::Conquest;
}

// Returns the server's name for the game mode.
std::string dungeonType(int fightType) {
    switch (fightType) {
        case FightType::ChallengeRoom: return "challenge";
        case FightType::Replay: return "replay";
        default: return "conquer";
    }
}

// Returns the server's name for a scripted battle's room in city "0": "-7" to "0" for the battles 0 to 7, and
// "0" for later battles of the tutorial.
std::string scriptedRoom(int step) {
    constexpr int lastBattle = GuiderId::FightEight;
    return std::to_string(std::clamp(step, 0, lastBattle) - lastBattle);
}

// Creates the team that a challenge room prescribes again, so that no values remain from an earlier attempt.
// Its cards fight at level 1.
void rebuildPrescribedTeam() {
    CGameData* game = CGameData::getInstance();
    if (!game->specialMaster) return;  // the player fights with their own team
    const RefPtr<Master> side = owned(new Master);
    side->cardLevels = {1, 1, 1, 1};
    side->army = owned(new Army);
    side->createArmy(teamSlots(game->fightCardIds), side->army, /*isOwnSide=*/true, side->cardLevels);
    game->specialMaster = side;
}

// Returns the rewards in the order in which the result screen shows them.
std::vector<itemMap> rewardsIn(Json json, const std::string& city) {
    std::vector<itemMap> rewards;
    auto addAmount = [&](const std::string& name) {
        if (int count; json.get(name, count)) rewards.push_back({name, count, ""});
    };
    for (const char* name : {"coin", "heroSoul", "diamond"}) addAmount(name);
    for (const char* kind : {"item", "card"}) {
        for (Json pair : json[kind].items()) {
            if (pair.isArray()) rewards.push_back({pair[0].text(), pair[1].number(), ""});
        }
    }
    addAmount(city + "_city_reputation");
    addAmount(city + "_city_jeton");
    for (const char* name : {"cup", "invade_jeton"}) addAmount(name);  // rewards from the city war
    return rewards;
}

}  // namespace

// --- The start

void RequestData::keepForResult() {
    CGameData* game = CGameData::getInstance();
    game->expBefore = game->myMaster->exp;
    game->lvBefore = game->myMaster->lv;
    game->expGained = 0;
}

// "new_team" is always the player's own team. If the room prescribes another one, the server ignores this
// member.
void RequestData::send_fightStart(int teamIndex, const std::string& flagId) {
    keepForResult();
    rebuildPrescribedTeam();
    const CGameData* game = CGameData::getInstance();
    const bool isChallenge = game->fightType == FightType::ChallengeRoom;
    const bool isReplay = game->fightType == FightType::Replay;

    RequestText text = fromPlayer();
    // `startsScriptedBattle` recognises a scripted battle by its room, so no other conquest may have one.
    if (isScriptedBattle()) text.add("room", scriptedRoom(SceneManager::getInctanse()->m_newBieStep));
    text.add("dungeon_type", dungeonType(game->fightType));
    if (isChallenge || isReplay) text.add("floor", game->challengeFloor);
    if (isChallenge) text.add("room", game->challengeRoom);
    text.add("city_id", game->currentCityId)
        .add("team_index", teamIndex)
        .add("buff_city", flagId)
        .addList("new_team", Master::slotIds(game->myMaster->army));
    send(RequestKind::FightStart, text);
}

// Reads the opponent in the reply to `send_fightStart` and opens the battle.
void RequestData::pare_enemyinfo(Master* opponent, Json json) {
    createOpponentArmy(opponent, json["enemy_team"], levelsOf(json["enemy_lv"]));
    for (CardSprite* card : opponent->army->cards) card->favor = json["enemy_favor"].number();
    opponent->nature.fill(json["enemy_nature"].number());

    CGameData* game = CGameData::getInstance();
    const bool continuesTutorial = SceneManager::getInctanse()->m_isNewBie && game->isNoviceContinue;
    if (!continuesTutorial) return post("cmd_startfight");
    game->isNoviceContinue = false;
    enterScriptedBattle();
}

// --- The end

// Sends the result from `isFightWin`, and ignores the arguments.
void RequestData::send_fightEnd(bool, bool) {
    CGameData* game = CGameData::getInstance();
    if (isScriptedBattle()) {  // the tutorial waits for the reply, and then opens the victory screen
        game->isNoviceEndBack = false;
        game->isNoviceEnd = false;
    }

    RequestText text = fromPlayer();
    text.add("dungeon_type", dungeonType(game->fightType)).add("win", game->isFightWin);
    if (game->fightType == FightType::ChallengeRoom) {
        // A player who gives up gets no extra award, even if they have already met the room's condition.
        text.add("get_ext_award", game->isFightWin && GuankaManager::getInstance()->getISSatisfy());
    }
    text.add("city_id", game->currentCityId).addBattle();
    send(RequestKind::FightEnd, text);
}

// Reads the replies to `send_fightEnd` and `send_CityWarFightEnd`.
void RequestData::takeFightEnd(Json json) {
    if (SceneManager::getInctanse()->m_isNewBie) CGameData::getInstance()->isNoviceEndBack = true;
    parse_endFightData(json);
    post("cmd_endfight");
}

void RequestData::parse_endFightData(Json json) {
    pare_getloginAware(json["login_awards"]);  // they open later, like the awards after a login
    CGameData* game = CGameData::getInstance();
    game->expGained = 0;
    readExperience(json);
    game->fightRewardItems = rewardsIn(json, game->capitalCity);
}
