// The way out of a result, by the kind of fight.
#include <algorithm>
#include <utility>

#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/Novice.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/NewBieTeachLayer.h"
#include "UI/Team/ResultLayer.h"

namespace {

constexpr int lessonZ = 10000, hub = -1, asksServer = -2;

CurentCityData* cityOfFight() {
    auto* game = CGameData::getInstance();
    return game->getTargetIndexCurentCityData(game->currentCityId);
}

// Its stage screen plays the box that was won; that of the last stage waits on the map.
void markBox() {
    auto* game = CGameData::getInstance();
    CurentCityData* city = cityOfFight();
    if (city &&
        std::ranges::count(game->getCurrentConquerBoxAward(game->currentCityId), game->currentStage)) {
        city->boxStageWon = true;
    }
}

void takeNewStanding() {
    auto* game = CGameData::getInstance();
    game->ladderGrade = game->ladderNewGrade;
    game->ladderLightStar = game->ladderNewLightStar;
    game->ladderShadeStar = game->ladderNewShadeStar;
}

}  // namespace

bool ResultLayer::mayLeave() const {
    return isLeavingAllowed && !isStarAwaited && !isLevelUpPending && !isBusy();
}

void ResultLayer::leave() {
    if (!mayLeave()) return;
    auto* scenes = SceneManager::getInctanse();
    if (isNoviceBattle() && look->isVictory) {  // the lesson has the last word
        addChild(NewBieTeachLayer::create(), lessonZ);
        return;
    }
    isLeavingAllowed = false;
    scenes->m_nextStage = hub;
    CGameData::getInstance()->loadingToBattle = false;
    const int stage = std::exchange(scenes->m_isNewBie, false) ? static_cast<int>(Stage::Hub) : wayOut();
    if (stage != asksServer) leaveTo(stage);
}

void ResultLayer::leaveTo(int stage) {
    SceneManager::getInctanse()->m_nextStage = stage;
    CGameData::getInstance()->loadingToBattle = false;
    SceneManager::getInctanse()->RunScece(Stage::BattleLoading);
}

int ResultLayer::wayOut() {
    auto* game = CGameData::getInstance();
    auto* scenes = SceneManager::getInctanse();
    const bool won = look->isVictory;
    switch (game->fightType) {
        case FightType::Conquest:
            if (!won) return Stage::TeamFormation;
            markBox();
            return Stage::StoryAfterStage;
        case FightType::ChallengeRoom:
            if (CurentCityData* city = cityOfFight()) city->lastChallenge.finished = true;
            return won && GuankaManager::getInstance()->getISSatisfy() ? Stage::StoryAfterRoom
                                                                       : Stage::Challenge;
        case FightType::CityWar: RequestData::getInstance()->send_CityWarInfo(); return asksServer;
        case FightType::Ladder:
            takeNewStanding();
            scenes->m_armyMode = ArmyMode::Ladder;
            return Stage::TeamFormation;
        case FightType::Arena:
            scenes->m_armyMode = ArmyMode::Arena;
            RequestData::getInstance()->send_checkArena(game->arenaSubMode == ArenaOpponent::Player ? "pvp"
                                                                                                    : "pve");
            return asksServer;
        case FightType::Replay: return Stage::Replays;
        default: return hub;
    }
}
