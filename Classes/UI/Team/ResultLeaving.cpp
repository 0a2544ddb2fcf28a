// Leaves a result screen: stores what the battle has changed, and opens the screen that follows.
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

CurentCityData* cityOfFight() {
    auto* game = CGameData::getInstance();
    return game->getTargetIndexCurentCityData(game->currentCityId);
}

// If this stage has a chest, marks it as won for the conquest map.
void markChest() {
    CurentCityData* city = cityOfFight();
    if (!city) return;
    auto* game = CGameData::getInstance();
    const auto stagesWithChest = game->getCurrentConquerBoxAward(game->currentCityId);
    if (std::ranges::count(stagesWithChest, game->currentStage) > 0) city->boxStageWon = true;
}

void takeNewStanding() {
    auto* game = CGameData::getInstance();
    game->ladderGrade = game->ladderNewGrade;
    game->ladderLightStar = game->ladderNewLightStar;
    game->ladderShadeStar = game->ladderNewShadeStar;
}

void setStageAfterLoading(int stage) {
    SceneManager::getInctanse()->m_nextStage = stage;
    CGameData::getInstance()->loadingToBattle = false;
}

// Makes `SceneManager::openFromReply` open the next screen through the loading screen.
void prepareForReply() {
    setStageAfterLoading(SceneManager::AfterResult);
}

}  // namespace

void ResultLayer::leave() {
    if (!mayLeave()) return;
    isLeaving = true;  // first, because a request in `finishFight` may fail at once
    if (isNoviceBattle()) return leaveNoviceBattle();
    const std::optional<int> next = finishFight();
    if (next) leaveTo(*next);
}

// After a victory, a page sums up what this battle has taught. A tap on this page continues the tutorial.
// After a defeat, the player skips the remaining scripted battles.
void ResultLayer::leaveNoviceBattle() {
    if (look.isVictory) {
        addChild(NewBieTeachLayer::create(), lessonZ);
        return;
    }
    SceneManager::getInctanse()->m_isNewBie = false;
    leaveTo(Stage::Hub);
}

// The request for the next screen has failed, so the player can try again.
void ResultLayer::refused(Ref*) {
    isLeaving = false;
}

// Stores the result where the next screen looks for it. Returns the number of that screen, or nothing if the
// reply to a request will open it.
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
            if (CurentCityData* city = cityOfFight()) city->lastChallenge.finished = true;  // won or lost
            const bool isConditionMet = GuankaManager::getInstance()->getISSatisfy();
            return look.isVictory && isConditionMet ? Stage::StoryAfterRoom : Stage::Challenge;
        }
        case FightType::CityWar:
            prepareForReply();
            requests->send_CityWarInfo();
            return std::nullopt;
        case FightType::Ladder:
            takeNewStanding();
            scenes->m_armyMode = ArmyMode::Ladder;
            return Stage::TeamFormation;
        case FightType::Arena:
            scenes->m_armyMode = ArmyMode::Arena;
            prepareForReply();
            requests->send_checkArena(ArenaOpponent::arenaKind(game->arenaSubMode));
            return std::nullopt;
        case FightType::Replay: return Stage::Replays;
        default: return Stage::Hub;
    }
}

void ResultLayer::leaveTo(int stage) {
    setStageAfterLoading(stage);
    SceneManager::getInctanse()->RunScece(Stage::BattleLoading);
}
