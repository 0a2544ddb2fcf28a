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
constexpr std::nullopt_t opensWithReply = std::nullopt;

CurentCityData* cityOfFight() {
    auto* game = CGameData::getInstance();
    return game->getTargetIndexCurentCityData(game->currentCityId);
}

// If this stage has a chest, marks it as won for the conquest map.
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

// `SceneManager::openFromReply` then opens the next screen through the loading screen.
void prepareForReply() {
    SceneManager::getInctanse()->m_nextStage = SceneManager::AfterResult;
    CGameData::getInstance()->loadingToBattle = false;
}

}  // namespace

void ResultLayer::leave() {
    if (!mayLeave()) return;
    if (isNoviceBattle() && look.isVictory) {
        // A summary of what this battle has taught covers the screen. A tap on the summary goes on.
        addChild(NewBieTeachLayer::create(), lessonZ);
        return;
    }
    isLeaving = true;
    if (isNoviceBattle()) {  // the player has lost a scripted battle, which ends these battles
        SceneManager::getInctanse()->m_isNewBie = false;
        return leaveTo(Stage::Hub);
    }
    const std::optional<int> next = finishFight();
    if (next) leaveTo(*next);
}

// The request for the next screen has failed, so the player can try again.
void ResultLayer::refused(Ref*) {
    isLeaving = false;
}

// Stores the result where the next screen looks for it. Returns this screen, or nothing if the screen needs a
// request, whose reply opens it.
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
            return opensWithReply;
        case FightType::Ladder:
            takeNewStanding();
            scenes->m_armyMode = ArmyMode::Ladder;
            return Stage::TeamFormation;
        case FightType::Arena:
            scenes->m_armyMode = ArmyMode::Arena;
            prepareForReply();
            requests->send_checkArena(game->arenaSubMode == ArenaOpponent::Player ? "pvp" : "pve");
            return opensWithReply;
        case FightType::Replay: return Stage::Replays;
        default: return Stage::Hub;
    }
}

// Opens the loading screen and then this stage.
void ResultLayer::leaveTo(int stage) {
    SceneManager::getInctanse()->m_nextStage = stage;
    CGameData::getInstance()->loadingToBattle = false;
    SceneManager::getInctanse()->RunScece(Stage::BattleLoading);
}
