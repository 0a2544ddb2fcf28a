// Restarts a battle after a lost connection.
#include "UI/Team/FightAgain.h"

#include "NetWork/NetworkManager.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "SceneManager.h"

void chooseFightAgain(const SentRequest& request) {
    const JsonDocument document("stored request", request.text);
    const Json text = document.root();
    auto* game = CGameData::getInstance();
    switch (request.kind) {
        case RequestKind::ArenaFightStart:
            game->fightType = FightType::Arena;
            game->arenaSubMode = ArenaOpponent::Computer;
            game->arenaSelectedCards = text["new_team"].places<std::string>();
            game->arenaTeamIndex = text["team_index"].text();
            return;
        case RequestKind::StartBotLadder:
            game->fightType = FightType::Ladder;
            game->arenaSubMode = 0;
            game->isPvpAiFight = true;
            return;
        case RequestKind::CityWarFightStart:
            game->fightType = FightType::CityWar;
            game->cityWarInfo = std::make_unique<CityWarAttribute>();
            game->cityWarInfo->warMode = text.has("history_index") ? WarMode::FightBack : WarMode::Attack;
            // The scenery of this battle is the enemy's capital. The request does not say which city that is,
            // so the player's own capital takes its place.
            game->cityWarInfo->opponent.capitalCity = game->capitalCity;
            return;
        default: return;
    }
}

void goOnToBattle() {
    auto* game = CGameData::getInstance();
    game->initMyteamCardData();  // the reply may contain a new team
    game->loadingToBattle = true;
    SceneManager::getInctanse()->RunScece(Stage::BattleLoading);
}
