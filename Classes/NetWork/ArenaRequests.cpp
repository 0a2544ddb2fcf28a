// The arena: a run of picks and fights. `kind` is "pve", or "pvp" for fights against persons.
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

constexpr int lastPick = 4, runIsOver = 6;

void goOn() {
    int& step = CGameData::getInstance()->arenaStep;
    step = std::min(step, runIsOver) + 1;
}

void readPools(Json pools) {
    auto& list = CGameData::getInstance()->arenaCardPool;
    list.clear();
    for (Json pool : pools.items()) list.push_back(pool.places<std::string>());
}

void wearArenaTeam() {
    CGameData* game = CGameData::getInstance();
    game->myMaster->arenaArmy = owned(new Army);
    game->myMaster->createArenaArmy(game->arenaSelectedCards, game->myMaster->arenaArmy);
}

// The screen on which a run of this step goes on.
void showRun(int step) {
    SceneManager* scenes = SceneManager::getInctanse();
    if (step <= 0) {
        scenes->RunScece(Stage::ArenaTicket);
    } else if (step <= lastPick) {
        scenes->RunScece(Stage::ArenaDraft);
    } else {
        scenes->m_armyMode = ArmyMode::Arena;
        bool isFromResult = scenes->m_nextStage == -1;
        if (isFromResult) scenes->m_nextStage = Stage::TeamFormation;
        scenes->RunScece(isFromResult ? Stage::BattleLoading : Stage::TeamFormation);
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
        wearArenaTeam();
    }
    readPools(json["cards_pool"]);
    json.get("win", game->arenaWin);
    json.get("lose", game->arenaLose);
    json.get("team_index", game->arenaTeamIndex);
    showRun(game->arenaStep);
}

void RequestData::send_newArena(const std::string& kind) {
    send(RequestKind::NewArena, fromPlayer().add("kind", kind));
}

// The ticket screen has slid away already: without cards to pick from the player goes back to the entrance.
void RequestData::pare_newArenaBack(Json json) {
    readPools(json["cards_pool"]);
    if (!json["cards_pool"].isArray()) {
        SceneManager::getInctanse()->RunScece(Stage::ArenaEntrance);
        return;
    }
    goOn();
    SceneManager::getInctanse()->RunScece(Stage::ArenaDraft);
}

void RequestData::send_selectCard(int step, const std::string& cardId, const std::string& kind) {
    send(RequestKind::SelectCard, fromPlayer().add("kind", kind).add("step", step).add("card_id", cardId));
}

void RequestData::pare_selectCardBack(Json json) {
    if (!json) return;
    goOn();
    post("cmd_pvparenarefushcard");
}

void RequestData::send_cancleArena(const std::string& kind) {
    send(RequestKind::CancelArena, fromPlayer().add("kind", kind));
}

void RequestData::pare_cancleArenaBack(Json json) {
    if (!json) return;
    CGameData::getInstance()->arenaStep = runIsOver;
    post("cmd_pvparenagetaware");
}

void RequestData::send_ArenaAware(const std::string& kind) {
    send(RequestKind::ArenaAward, fromPlayer().add("kind", kind));
}

void RequestData::pare_ArenaAwareBack(Json json) {
    CGameData* game = CGameData::getInstance();
    json.get("cards_price", game->recommendCardPrice);
    game->loginAwards.push_back({.type = "arena",
                                 .title = json["title"].text(),
                                 .content1 = json["content0"].text(),
                                 .content2 = json["content1"].text(),
                                 .award = game->GetAwardJsonToItemMap(json["awards"])});
}

void RequestData::send_viewArenaAware() {
    send(RequestKind::ViewArenaAward, fromPlayer());
}

void RequestData::pare_viewArenaAwareBack(Json) {}

void RequestData::send_ArenaGetDiscountCards() {
    send(RequestKind::ArenaDiscountCards, fromPlayer());
}

void RequestData::pare_ArenaGetDiscountCardsBack(Json json) {
    if (json) post("oftergetdiscount");
}

// --- Fights

void RequestData::send_ArenaFightStart(const std::vector<std::string>& four, const std::string& flagId) {
    keepForResult();
    send(RequestKind::ArenaFightStart, fromPlayer().add("new_team", fourOf(four)).add("team_index", flagId));
}

void RequestData::pare_ArenaFightStartBack(Master* master, Json json) {
    CGameData* game = CGameData::getInstance();
    game->arenaFightReady = true;
    Json enemy = json["enemy"];
    master->name = enemy["name"].text();
    master->lv = enemy["lv"].number();
    master->uid = enemy["uid"].text();
    meetArmy(master, enemy["team"], std::vector<int>(Army::slots, game->arenaCardLv));
    for (CardSprite* card : master->army->cards) card->favor = game->arenaCardFavor;
    readNatures(master, enemy);
    post("cmd_startfight");
}

void RequestData::send_ArenaFightEnd(bool win) {
    send(RequestKind::ArenaFightEnd, fromPlayer().add("win", win).battle());
}

void RequestData::pare_ArenaFightEndBack(Json json) {
    if (!json) return;
    CGameData* game = CGameData::getInstance();
    game->expGained = 0;
    if (int exp; json["award"].get("exp", exp)) game->expGained = game->expBefore + exp;
    post("cmd_endfight");
}

void RequestData::send_ArenaSetArm(const std::vector<std::string>& four, const std::string& flagId,
                                   const std::string& kind) {
    send(RequestKind::ArenaSetTeam,
         fromPlayer().add("new_team", fourOf(four)).add("kind", kind).add("team_index", flagId));
}

void RequestData::pare_ArenaSetArmBack(Json json) {
    if (json) post("cmd_arenateamsaved");
}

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
