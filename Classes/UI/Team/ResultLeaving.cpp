// Decides which screen follows a result screen.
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

constexpr int lessonZ = 10000;

CurentCityData* cityOfFight() {
    auto* game = CGameData::getInstance();
    return game->getTargetIndexCurentCityData(game->currentCityId);
}

// If this stage has a chest, the conquest map will show that the player has won it.
void markChest() {
    auto* game = CGameData::getInstance();
    const auto stagesWithChest = game->getCurrentConquerBoxAward(game->currentCityId);
    const bool hasChest = std::ranges::count(stagesWithChest, game->currentStage) > 0;
    CurentCityData* city = cityOfFight();
    if (city && hasChest) city->boxStageWon = true;
}

void takeNewStanding() {
    auto* game = CGameData::getInstance();
    game->ladderGrade = game->ladderNewGrade;
    game->ladderLightStar = game->ladderNewLightStar;
    game->ladderShadeStar = game->ladderNewShadeStar;
}

}  // namespace

bool ResultLayer::mayLeave() const {
    return isLeavingAllowed && !isLastStarFlying && !isLevelUpPending && !isBusy();
}

void ResultLayer::leave() {
    if (!mayLeave()) return;
    auto* scenes = SceneManager::getInctanse();
    if (isNoviceBattle() && look.isVictory) {  // the tutorial continues with a lesson above this screen
        addChild(NewBieTeachLayer::create(), lessonZ);
        return;
    }
    isLeavingAllowed = false;
    // If the next screen needs a reply, `SceneManager::openFromReply` opens it through the loading screen.
    scenes->m_nextStage = SceneManager::AfterResult;
    CGameData::getInstance()->loadingToBattle = false;
    const bool wasTutorial = std::exchange(scenes->m_isNewBie, false);
    const std::optional<int> next = wasTutorial ? Stage::Hub : finishFight();
    if (next) leaveTo(*next);
}

void ResultLayer::leaveTo(int stage) {
    SceneManager::getInctanse()->m_nextStage = stage;
    CGameData::getInstance()->loadingToBattle = false;
    SceneManager::getInctanse()->RunScece(Stage::BattleLoading);
}

// Stores the result where the next screen looks for it. Returns this screen, or nothing if the reply to a
// request opens it.
std::optional<int> ResultLayer::finishFight() {
    auto* game = CGameData::getInstance();
    auto* scenes = SceneManager::getInctanse();
    auto* requests = RequestData::getInstance();
    switch (game->fightType) {
        case FightType::Conquest:
            if (!look.isVictory) return Stage::TeamFormation;
            markChest();
            return Stage::StoryAfterStage;
        case FightType::ChallengeRoom: {
            if (CurentCityData* city = cityOfFight()) city->lastChallenge.finished = true;
            const bool hasStory = look.isVictory && GuankaManager::getInstance()->getISSatisfy();
            return hasStory ? Stage::StoryAfterRoom : Stage::Challenge;
        }
        case FightType::CityWar: requests->send_CityWarInfo(); return {};
        case FightType::Ladder:
            takeNewStanding();
            scenes->m_armyMode = ArmyMode::Ladder;
            return Stage::TeamFormation;
        case FightType::Arena:
            scenes->m_armyMode = ArmyMode::Arena;
            requests->send_checkArena(game->arenaSubMode == ArenaOpponent::Player ? "pvp" : "pve");
            return {};
        case FightType::Replay: return Stage::Replays;
        default: return Stage::Hub;
    }
}
