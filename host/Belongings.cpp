/*
 * Lists what the player owns, once from the game's memory and once from the server's record. Both
 * lists use the same keys, so they can be compared entry by entry. The two tables of names drive
 * both functions: a new row adds a value to both lists.
 */
#include "host/Belongings.h"

#include <utility>

#include "CoreFight/Cards/CardSprite.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "host/NewPlayer.h"

namespace {

// The server's name for each value, and the member that contains it in the game.
constexpr std::pair<const char*, int Master::*> playerValues[] = {
    {"lv", &Master::lv},           {"exp", &Master::exp},           {"coin", &Master::coin},
    {"diamond", &Master::diamond}, {"heroSoul", &Master::heroSoul}, {"stamina", &Master::stamina}};
// The server keeps these counts in the nested object "items", not beside the player's values, so
// they need a table of their own.
constexpr std::pair<const char*, int AllItems::*> itemCounts[] = {
    {"gachacoin_item", &AllItems::gachaCoinItem},
    {"gachadiamond_item", &AllItems::gachaDiamondItem},
    {"arenaticket_item", &AllItems::arenaTicketItem},
    {"challengerefresh_item", &AllItems::challengeRefreshItem},
    {"elementrefresh_item", &AllItems::elementRefreshItem}};

}  // namespace

Belongings ownedInGame() {
    const CGameData& game = *CGameData::getInstance();
    Belongings owned;
    for (const auto& [name, member] : playerValues) owned[name] = game.myMaster->*member;
    for (const auto& [name, member] : itemCounts) owned[name] = game.allItems.*member;
    for (const CardSprite* card : game.myMaster->cards) {
        // Each card gives two entries: an id "x" with 3 copies at level 5 becomes "x" = 3 and "x
        // level" = 5. `ownedOnServer` must build the same keys, or every card would seem to
        // differ.
        owned[card->id] = card->num;
        owned[card->id + " level"] = card->lv;
    }
    return owned;
}

Belongings ownedOnServer() {
    const JsonDocument player = recordOnServer();
    Belongings owned;
    for (const auto& [name, member] : playerValues) owned[name] = player[name].number();
    for (const auto& [name, member] : itemCounts) owned[name] = player["items"][name].number();
    for (auto [id, card] : player["cards"].members()) {
        owned[std::string(id)] = card["num"].number();
        owned[std::string(id) + " level"] = card["lv"].number();
    }
    return owned;
}

JsonDocument recordOnServer() {
    // The uid comes from the game's own player, so both lists describe the same one.
    const std::string& uid = CGameData::getInstance()->myMaster->uid;
    return {"player", tellServer("player", R"({"uid":")" + uid + R"("})")};
}
