#include "UI/Team/FightAgain.h"

#include "NetWork/NetworkManager.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "SceneManager.h"
#include "UI/CityConstruction/Challenge/ChallengeFloors.h"

namespace {

constexpr int attacks = 0, fightsBack = 1;

bool chooseRoomAgain(Json wish) {
    auto* game = CGameData::getInstance();
    const std::string room = wish["room"].text();
    const auto floors = readChallengeFloors(wish["city_id"].text());
    const auto floor = floors.find(wish["floor"].text());
    CurentCityData* city = game->getTargetIndexCurentCityData(wish["city_id"].text());
    if (!city || floor == floors.end() || !floor->second.rooms.contains(room)) return false;
    chooseRoom(*city, floor->second.rooms.at(room), room);
    return true;
}

bool chooseStageAgain(Json wish) {
    auto* game = CGameData::getInstance();
    const CurentCityData* city = game->getTargetIndexCurentCityData(wish["city_id"].text());
    if (!city) return false;
    const bool isReplay = wish["dungeon_type"].text() == "replay";
    game->currentCityId = city->cityId;
    game->fightType = isReplay ? FightType::Replay : FightType::Conquest;
    game->challengeFloor = wish["floor"].text();
    game->currentStage = isReplay ? leadingNumber(game->challengeFloor) : city->curConquer;
    game->replayPending = isReplay;
    return true;
}

}  // namespace

bool chooseFightAgain(const SentRequest& wish) {
    const JsonDocument document("wish", wish.text);
    const Json text = document.root();
    auto* game = CGameData::getInstance();
    switch (wish.kind) {
        case RequestKind::FightStart:
            return text["dungeon_type"].text() == "challenge" ? chooseRoomAgain(text)
                                                              : chooseStageAgain(text);
        case RequestKind::ArenaFightStart:
            game->fightType = FightType::Arena;
            game->arenaSubMode = ArenaOpponent::Computer;
            game->arenaSelectedCards = text["new_team"].places<std::string>();
            game->arenaTeamIndex = text["team_index"].text();
            return true;
        case RequestKind::StartBotLadder:
            game->fightType = FightType::Ladder;
            game->arenaSubMode = 0;
            game->isPvpAiFight = true;
            return true;
        case RequestKind::CityWarFightStart:
            game->fightType = FightType::CityWar;
            game->cityWarInfo = std::make_unique<CityWarAttribute>();
            game->cityWarInfo->warMode = text.has("history_index") ? fightsBack : attacks;
            return true;
        default: return false;
    }
}

void goOnToBattle() {
    auto* game = CGameData::getInstance();
    game->initMyteamCardData();  // the answer may have brought the team
    game->loadingToBattle = true;
    SceneManager::getInctanse()->RunScece(Stage::BattleLoading);
}
