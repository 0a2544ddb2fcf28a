// Requests for the arena. In a run, the player first picks four cards and then fights with them. `kind` is
// "pve" for the arena against the computer and "pvp" for the Elite Arena, where players fight each other.
//
// If the "data" of a reply is null, the server has not changed anything. Functions that only report a change
// to the screen do nothing then.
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

// Advances the run after the purchase of a ticket and after each pick. `RunOver` is the last step.
void startNextStep() {
    int& step = CGameData::getInstance()->arenaStep;
    step = std::min<int>(step + 1, ArenaStep::RunOver);
}

void readPools(Json pools) {
    auto& list = CGameData::getInstance()->arenaCardPool;
    list.clear();
    for (Json pool : pools.items()) list.push_back(pool.places<std::string>());
}

// Replaces the player's arena team with the picked cards.
void createArenaTeam() {
    CGameData* game = CGameData::getInstance();
    Master* player = game->myMaster;
    player->arenaArmy = owned(new Army);
    player->createArenaArmy(game->arenaSelectedCards, player->arenaArmy);
}

// Returns the request that saves a team. Its member "team_index" contains the team's flag, which is the id of
// a city.
RequestText teamToSave(const std::vector<std::string>& cardIds, const std::string& flagId,
                       const std::string& kind) {
    RequestText text = fromPlayer();
    text.addList("new_team", teamSlots(cardIds)).add("kind", kind).add("team_index", flagId);
    return text;
}

// Opens the screen for this step of a run. A finished run also leads to the team screen, which claims its
// reward.
void continueRun(int step) {
    SceneManager* scenes = SceneManager::getInctanse();
    if (step <= ArenaStep::NoRun) {
        scenes->RunScece(Stage::ArenaTicket);
    } else if (step <= ArenaStep::LastPick) {
        scenes->RunScece(Stage::ArenaDraft);
    } else {
        scenes->m_armyMode = ArmyMode::Arena;
        scenes->openFromReply(Stage::TeamFormation);
    }
}

}  // namespace

// --- A run: its state, tickets, picks and rewards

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

// Lets the player pick the first card after buying a ticket. If the reply contains no cards, opens the
// entrance of the arenas, because the ticket screen has already slid out of view.
void RequestData::pare_newArenaBack(Json json) {
    const Json pools = json["cards_pool"];
    readPools(pools);
    if (pools.isArray()) {
        startNextStep();
        SceneManager::getInctanse()->RunScece(Stage::ArenaDraft);
    } else {
        SceneManager::getInctanse()->RunScece(Stage::ArenaEntrance);
    }
}

void RequestData::send_selectCard(int step, const std::string& cardId, const std::string& kind) {
    send(RequestKind::SelectCard, fromPlayer().add("kind", kind).add("step", step).add("card_id", cardId));
}

void RequestData::pare_selectCardBack(Json json) {
    if (!json) return;
    startNextStep();
    post("cmd_pvparenarefushcard");
}

void RequestData::send_cancleArena(const std::string& kind) {
    send(RequestKind::CancelArena, fromPlayer().add("kind", kind));
}

void RequestData::pare_cancleArenaBack(Json json) {
    if (!json) return;
    CGameData::getInstance()->arenaStep = ArenaStep::RunOver;
    post("cmd_pvparenagetaware");
}

void RequestData::send_ArenaAware(const std::string& kind) {
    send(RequestKind::ArenaAward, fromPlayer().add("kind", kind));
}

// Adds a reward even if the reply is empty, because closing the reward leads the player back to the hub.
void RequestData::pare_ArenaAwareBack(Json json) {
    CGameData* game = CGameData::getInstance();
    json.get("cards_price", game->recommendCardPrice);  // the price in the discount offer after a run
    // Despite its name, `loginAwards` contains all rewards that open automatically.
    game->loginAwards.push_back({.type = "arena",
                                 .title = json["title"].text(),
                                 .content1 = json["content0"].text(),  // this reply numbers the texts from 0
                                 .content2 = json["content1"].text(),
                                 .award = game->GetAwardJsonToItemMap(json["awards"])});
}

void RequestData::send_viewArenaAware() {
    send(RequestKind::ViewArenaAward, fromPlayer());
}

// The client does not use this reply, because the reply to `send_ArenaAware` already contains the rewards.
void RequestData::pare_viewArenaAwareBack(Json) {}

// Buys the cards of the discount offer.
void RequestData::send_ArenaGetDiscountCards() {
    send(RequestKind::ArenaDiscountCards, fromPlayer());
}

void RequestData::pare_ArenaGetDiscountCardsBack(Json json) {
    if (json) post("oftergetdiscount");
}

// --- Fights and teams

// Saves the team and starts a fight against the computer.
void RequestData::send_ArenaFightStart(const std::vector<std::string>& cardIds, const std::string& flagId) {
    keepForResult();  // the player's level and experience
    send(RequestKind::ArenaFightStart,
         fromPlayer().addList("new_team", teamSlots(cardIds)).add("team_index", flagId));
}

void RequestData::pare_ArenaFightStartBack(Master* opponent, Json json) {
    CGameData* game = CGameData::getInstance();
    game->arenaFightReady = true;  // the player fights with the cards that they have picked
    const Json enemy = json["enemy"];
    opponent->name = enemy["name"].text();
    opponent->lv = enemy["lv"].number();
    opponent->uid = enemy["uid"].text();
    createOpponentArmy(opponent, enemy["team"], std::vector<int>(Army::slots, game->arenaCardLv));
    for (CardSprite* card : opponent->army->cards) card->favor = game->arenaCardFavor;
    readNatures(opponent, enemy);
    post("cmd_startfight");
}

void RequestData::send_ArenaFightEnd(bool win) {
    send(RequestKind::ArenaFightEnd, fromPlayer().add("win", win).addBattle());
}

void RequestData::pare_ArenaFightEndBack(Json json) {
    if (!json) return;
    CGameData::getInstance()->expGained = 0;
    readExperience(json["award"]);
    post("cmd_endfight");
}

// Saves the team when the player leaves the team screen, in both arenas.
void RequestData::send_ArenaSetArm(const std::vector<std::string>& cardIds, const std::string& flagId,
                                   const std::string& kind) {
    send(RequestKind::ArenaSetTeam, teamToSave(cardIds, flagId, kind));
}

void RequestData::pare_ArenaSetArmBack(Json json) {
    if (json) post("cmd_arenateamsaved");
}

// Saves the team before a duel in the Elite Arena. After the reply, the search for an opponent begins.
void RequestData::send_ArenaSetPvpArm(const std::vector<std::string>& cardIds, const std::string& flagId,
                                      const std::string& kind) {
    send(RequestKind::ArenaSetPvpTeam, teamToSave(cardIds, flagId, kind));
}

void RequestData::pare_ArenaSetPvpArmBack(Json json) {
    if (!json) return;
    CGameData::getInstance()->arenaFightReady = true;
    post("cmd_arenapvpback");
}
