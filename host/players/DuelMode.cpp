/*
 * Notes the kind of duel and the waiting time in the shared CGameData, then sends the request that
 * belongs to that kind.
 */
#include "host/players/DuelMode.h"

#include "NetWork/RequestData.h"
#include "Numbers.h"
#include "Parse/CGameData.h"

void askForDuelScreen(DuelMode mode, int secondsUntilComputer) {
    constexpr int notInArena = 0;
    auto* game = CGameData::getInstance();
    game->pvpBotWaitSeconds = secondsUntilComputer;
    // The ladder writes its value too, which clears an earlier arena choice.
    game->arenaSubMode = mode == DuelMode::EliteArena ? ArenaOpponent::Player : notInArena;
    switch (mode) {
        case DuelMode::Ladder: return RequestData::getInstance()->send_checkPvp();
        case DuelMode::EliteArena: return RequestData::getInstance()->send_checkArena("pvp");
    }
}
