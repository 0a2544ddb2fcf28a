#include "UI/Team/FightAgain.h"

#include "NetWork/NetworkManager.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "SceneManager.h"

namespace {}  // namespace

void chooseFightAgain(const SentRequest& wish) {
    const JsonDocument document("wish", wish.text);
    const Json text = document.root();
    auto* game = CGameData::getInstance();
    switch (wish.kind) {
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
            // The wish does not name the enemy, in whose landscape he would fight.
            game->cityWarInfo->opponent.capitalCity = game->capitalCity;
            return;
        default: return;
    }
}

void goOnToBattle() {
    auto* game = CGameData::getInstance();
    game->initMyteamCardData();  // the answer may have brought the team
    game->loadingToBattle = true;
    SceneManager::getInctanse()->RunScece(Stage::BattleLoading);
}
