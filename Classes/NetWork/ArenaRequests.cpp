// Requests for the arena. In a run, the player first picks four cards and then fights with them. `kind` is
// "pve" for the arena against the computer and "pvp" for the Elite Arena, where players fight each other.
#include <algorithm>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/Opponents.h"
#include "NetWork/RequestData.h"
#include "NetWork/RequestText.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "engine/base/NotificationCenter.h"

namespace {

// The steps of a run, as the server counts them. The player picks their cards in the steps 1 to 4 and fights
// in step 5.
enum ArenaStep { NoRun = 0, LastPick = 4, RunOver = 6 };

// This also starts a new run. The step is then `NoRun`, because only in that case does `continueRun` open the
// screen for it.
//
// Limits the step first, because an invalid one from the server could be the largest `int`.
void startNextStep() {
    int& step = CGameData::getInstance()->arenaStep;
    step = std::min<int>(step, RunOver) + 1;
}

void readPools(Json pools) {
    auto& list = CGameData::getInstance()->arenaCardPool;
    list.clear();
    for (Json pool : pools.items()) list.push_back(pool.places<std::string>());
}

void createArenaTeam() {
    CGameData* game = CGameData::getInstance();
    game->myMaster->arenaArmy = owned(new Army);
    game->myMaster->createArenaArmy(game->arenaSelectedCards, game->myMaster->arenaArmy);
}

// Opens the screen for this step of a run. The team screen also pays the reward of a finished run.
void continueRun(int step) {
    SceneManager* scenes = SceneManager::getInctanse();
    if (step <= NoRun) {
        scenes->RunScece(Stage::ArenaTicket);
    } else if (step <= LastPick) {
        scenes->RunScece(Stage::ArenaDraft);
    } else {
        scenes->m_armyMode = ArmyMode::Arena;
        scenes->openFromReply(Stage::TeamFormation);
    }
}

}  // namespace

void RequestData::send_checkArena(const std::string& kind) {
    send(RequestKind::CheckArena, fromPlayer().add("kind", kind));
}

void RequestData::pare_checkArenaBack(Json json) {
    CGameData* game = CGameData::getInstance();
    game->arenaSelectedCards.clear();
    json.get("step", game->arenaStep);
    if (json["selected_cards"].isArray()) {
        game->arenaSelectedCards = json["selected_cards"].places<std::string>();
        createArenaTeam();
    }
    readPools(json["cards_pool"]);
    json.get("win", game->arenaWin);
    json.get("lose", game->arenaLose);
    json.get("team_index", game->arenaTeamIndex);
    continueRun(game->arenaStep);
}

void RequestData::send_newArena(const std::string& kind) {
    send(RequestKind::NewArena, fromPlayer().add("kind", kind));
}

// If there are no cards to pick from, this opens the entrance of the arenas: the ticket screen has already
// slid out of view.
void RequestData::pare_newArenaBack(Json json) {
    readPools(json["cards_pool"]);
    if (!json["cards_pool"].isArray()) {
        SceneManager::getInctanse()->RunScece(Stage::ArenaEntrance);
        return;
    }
    startNextStep();
    SceneManager::getInctanse()->RunScece(Stage::ArenaDraft);
}

void RequestData::send_selectCard(int step, const std::string& cardId, const std::string& kind) {
    send(RequestKind::SelectCard, fromPlayer().add("kind", kind).add("step", step).add("card_id", cardId));
}

void RequestData::pare_selectCardBack(Json json) {
    if (!json) return;  // null: the server has not changed anything
    startNextStep();
    post("cmd_pvparenarefushcard");
}

void RequestData::send_cancleArena(const std::string& kind) {
    send(RequestKind::CancelArena, fromPlayer().add("kind", kind));
}

void RequestData::pare_cancleArenaBack(Json json) {
    if (!json) return;
    CGameData::getInstance()->arenaStep = RunOver;
    post("cmd_pvparenagetaware");
}

void RequestData::send_ArenaAware(const std::string& kind) {
    send(RequestKind::ArenaAward, fromPlayer().add("kind", kind));
}

void RequestData::pare_ArenaAwareBack(Json json) {
    CGameData* game = CGameData::getInstance();
    json.get("cards_price", game->recommendCardPrice);
    // Despite its name, this list contains all rewards that open automatically.
    game->loginAwards.push_back({.type = "arena",
                                 .title = json["title"].text(),
                                 .content1 = json["content0"].text(),  // this reply counts from 0
                                 .content2 = json["content1"].text(),
                                 .award = game->GetAwardJsonToItemMap(json["awards"])});
}

void RequestData::send_viewArenaAware() {
    send(RequestKind::ViewArenaAward, fromPlayer());
}

// Nothing to do: the reply to `send_ArenaAware` already contains the rewards.
void RequestData::pare_viewArenaAwareBack(Json) {}

void RequestData::send_ArenaGetDiscountCards() {
    send(RequestKind::ArenaDiscountCards, fromPlayer());
}

void RequestData::pare_ArenaGetDiscountCardsBack(Json json) {
    if (json) post("oftergetdiscount");
}

// --- Fights and teams
//
// `four` contains the ids of the team's cards. `flagId` is the city whose flag the team carries; the server
// calls it "team_index".

// Saves the team and starts a fight against the computer.
void RequestData::send_ArenaFightStart(const std::vector<std::string>& four, const std::string& flagId) {
    keepForResult();  // the player's level and experience
    send(RequestKind::ArenaFightStart, fromPlayer().add("new_team", fourOf(four)).add("team_index", flagId));
}

void RequestData::pare_ArenaFightStartBack(Master* master, Json json) {
    CGameData* game = CGameData::getInstance();
    game->arenaFightReady = true;
    Json enemy = json["enemy"];
    master->name = enemy["name"].text();
    master->lv = enemy["lv"].number();
    master->uid = enemy["uid"].text();
    createOpponentArmy(master, enemy["team"], std::vector<int>(Army::slots, game->arenaCardLv));
    for (CardSprite* card : master->army->cards) card->favor = game->arenaCardFavor;
    readNatures(master, enemy);
    post("cmd_startfight");
}

void RequestData::send_ArenaFightEnd(bool win) {
    send(RequestKind::ArenaFightEnd, fromPlayer().add("win", win).battle());
}

void RequestData::pare_ArenaFightEndBack(Json json) {
    if (!json) return;
    CGameData::getInstance()->expGained = 0;
    readExperience(json["award"]);
    post("cmd_endfight");
}

// Saves the team when the player leaves the team screen, in both arenas.
void RequestData::send_ArenaSetArm(const std::vector<std::string>& four, const std::string& flagId,
                                   const std::string& kind) {
    send(RequestKind::ArenaSetTeam,
         fromPlayer().add("new_team", fourOf(four)).add("kind", kind).add("team_index", flagId));
}

void RequestData::pare_ArenaSetArmBack(Json json) {
    if (json) post("cmd_arenateamsaved");
}

// Saves the team before a duel in the Elite Arena. After the reply, the search for an opponent begins.
void RequestData::send_ArenaSetPvpArm(const std::vector<std::string>& four, const std::string& flagId,
                                      const std::string& kind) {
    send(RequestKind::ArenaSetPvpTeam,
         fromPlayer().add("new_team", fourOf(four)).add("kind", kind).add("team_index", flagId));
}

void RequestData::pare_ArenaSetPvpArmBack(Json json) {
    if (!json) return;
    CGameData::getInstance()->arenaFightReady = true;
    post("cmd_arenapvpback");
}
