// Requests for battles in the stages of a city, in replays and in challenge rooms. The reply to the end of a
// city war's battle is read here, too.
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

// A team that a challenge room prescribes fights at level 1.
void rebuildPrescribedTeam() {
    CGameData* game = CGameData::getInstance();
    if (!game->specialMaster) return;
    Master* side = game->specialMaster = owned(new Master);
    side->cardLevels = {1, 1, 1, 1};
    side->army = owned(new Army);
    side->createArmy(fourOf(game->fightCardIds), side->army, true, side->cardLevels);
}

// For the server, the scripted battles are the rooms -7 to 0 of city "0".
std::string scriptedRoom(int step) {
    constexpr int firstRoom = -7;
    return std::to_string(std::clamp(firstRoom + step, firstRoom, 0));
}

}  // namespace

void RequestData::keepForResult() {
    CGameData* game = CGameData::getInstance();
    game->expBefore = game->myMaster->exp;
    game->lvBefore = game->myMaster->lv;
    game->expGained = 0;
}

void RequestData::send_fightStart(int teamIndex, const std::string& flagId) {
    keepForResult();
    CGameData* game = CGameData::getInstance();
    const SceneManager* scenes = SceneManager::getInctanse();
    RequestText text = fromPlayer();
    switch (game->fightType) {
        case FightType::ChallengeRoom:
            text.add("dungeon_type", "challenge")
                .add("floor", game->challengeFloor)
                .add("room", game->challengeRoom);
            break;
        case FightType::Replay: text.add("dungeon_type", "replay").add("floor", game->challengeFloor); break;
        default: {
            const bool isScripted = scenes->m_isNewBie && game->fightType == FightType::Conquest;
            if (isScripted) text.add("room", scriptedRoom(scenes->m_newBieStep));
            text.add("dungeon_type", "conquer");
        }
    }
    rebuildPrescribedTeam();
    send(RequestKind::FightStart, text.add("city_id", game->currentCityId)
                                      .add("team_index", teamIndex)
                                      .add("buff_city", flagId)
                                      .add("new_team", Master::slotIds(game->myMaster->army)));
}

void RequestData::pare_enemyinfo(Master* master, Json json) {
    createOpponentArmy(master, json["enemy_team"], levelsOf(json["enemy_lv"]));
    for (CardSprite* card : master->army->cards) card->favor = json["enemy_favor"].number();
    master->nature.fill(json["enemy_nature"].number());

    CGameData* game = CGameData::getInstance();
    if (SceneManager::getInctanse()->m_isNewBie && game->isNoviceContinue) {
        game->isNoviceContinue = false;
        enterScriptedBattle();
    } else {
        post("cmd_startfight");
    }
}

// Sends the result that is in `isFightWin`. The arguments have no effect.
void RequestData::send_fightEnd(bool, bool) {
    CGameData* game = CGameData::getInstance();
    RequestText text = fromPlayer();
    if (game->fightType == FightType::ChallengeRoom) {
        // The room's condition may be met even if the player gives up. It stays met, because the battle
        // continues if the server refuses this request.
        text.add("dungeon_type", "challenge")
            .add("win", game->isFightWin)
            .add("get_ext_award", game->isFightWin && GuankaManager::getInstance()->getISSatisfy());
    } else if (game->fightType == FightType::Replay) {
        text.add("dungeon_type", "replay").add("win", game->isFightWin);
    } else {
        if (SceneManager::getInctanse()->m_isNewBie) game->isNoviceEnd = game->isNoviceEndBack = false;
        text.add("dungeon_type", "conquer").add("win", game->isFightWin);
    }
    send(RequestKind::FightEnd, text.add("city_id", game->currentCityId).battle());
}

void RequestData::takeFightEnd(Json json) {
    if (SceneManager::getInctanse()->m_isNewBie) CGameData::getInstance()->isNoviceEndBack = true;
    parse_endFightData(json);
    post("cmd_endfight");
}

// The result screen shows the rewards in this order.
void RequestData::parse_endFightData(Json json) {
    CGameData* game = CGameData::getInstance();
    auto& rewards = game->fightRewardItems;
    rewards.clear();
    game->expGained = 0;
    pare_getloginAware(json["login_awards"]);
    auto addAmount = [&](const std::string& name) {
        if (int count; json.get(name, count)) rewards.push_back({name, count, ""});
    };
    for (const char* name : {"coin", "heroSoul", "diamond"}) addAmount(name);
    readExperience(json);
    for (const char* kind : {"item", "card"}) {
        for (Json pair : json[kind].items()) {
            if (pair.isArray()) rewards.push_back({pair[0].text(), pair[1].number(), ""});
        }
    }
    addAmount(game->capitalCity + "_city_reputation");
    addAmount(game->capitalCity + "_city_jeton");
    for (const char* name : {"cup", "invade_jeton"}) addAmount(name);
}
