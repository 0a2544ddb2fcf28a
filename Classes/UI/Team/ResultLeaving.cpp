// Decides which screen follows a result screen.
#include <algorithm>

#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/Novice.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/NewBieTeachLayer.h"
#include "UI/Team/ResultLayer.h"

namespace {

constexpr int lessonZ = 10000;
constexpr int hub = -1, stageFollowsReply = -2;  // returned by `nextStage` instead of a `Stage`

CurentCityData* cityOfFight() {
    auto* game = CGameData::getInstance();
    return game->getTargetIndexCurentCityData(game->currentCityId);
}

// Remembers that the player has won a chest, so that the conquest map shows it.
void markChest() {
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
    if (isNoviceBattle() && look->isVictory) {  // the tutorial continues on this screen
        addChild(NewBieTeachLayer::create(), lessonZ);
        return;
    }
    isLeavingAllowed = false;
    scenes->m_nextStage = hub;
    CGameData::getInstance()->loadingToBattle = false;
    const bool wasTutorial = scenes->m_isNewBie;
    scenes->m_isNewBie = false;
    const int stage = wasTutorial ? int{Stage::Hub} : nextStage();
    if (stage != stageFollowsReply) leaveTo(stage);
}

void ResultLayer::leaveTo(int stage) {
    SceneManager::getInctanse()->m_nextStage = stage;
    CGameData::getInstance()->loadingToBattle = false;
    SceneManager::getInctanse()->RunScece(Stage::BattleLoading);
}

int ResultLayer::nextStage() {
    auto* game = CGameData::getInstance();
    auto* scenes = SceneManager::getInctanse();
    const bool won = look->isVictory;
    switch (game->fightType) {
        case FightType::Conquest:
            if (!won) return Stage::TeamFormation;
            markChest();
            return Stage::StoryAfterStage;
        case FightType::ChallengeRoom:
            if (CurentCityData* city = cityOfFight()) city->lastChallenge.finished = true;
            return won && GuankaManager::getInstance()->getISSatisfy() ? Stage::StoryAfterRoom
                                                                       : Stage::Challenge;
        case FightType::CityWar: RequestData::getInstance()->send_CityWarInfo(); return stageFollowsReply;
        case FightType::Ladder:
            takeNewStanding();
            scenes->m_armyMode = ArmyMode::Ladder;
            return Stage::TeamFormation;
        case FightType::Arena:
            scenes->m_armyMode = ArmyMode::Arena;
            RequestData::getInstance()->send_checkArena(game->arenaSubMode == ArenaOpponent::Player ? "pvp"
                                                                                                    : "pve");
            return stageFollowsReply;
        case FightType::Replay: return Stage::Replays;
        default: return hub;
    }
}
