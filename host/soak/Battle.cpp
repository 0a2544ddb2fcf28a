// Plays a battle without a window, and measures how long the player has to wait between two moves.
// `BattleSetup` chooses the teams, and `BattleChecks` looks for faults after each frame.
#include "host/soak/Battle.h"

#include <functional>
#include <iterator>

#include "CoreFight/AI.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/PlayLayer.h"
#include "NetWork/NetworkManager.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "engine/base/Random.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "host/players/CarelessPlayer.h"
#include "host/players/OrdinaryPlayer.h"
#include "host/soak/BattleChecks.h"
#include "host/soak/BattleSetup.h"

namespace {

using battlesetup::randomFrom;

constexpr float frameSeconds = 4.0f / 60;  // the longest step that the game supports
constexpr double longestBattle = 3600;     // seconds of game time

class BattleRun {
public:
    explicit BattleRun(const battlesetup::Sides& sides) {
        outcome.ownTeam = sides.ownTeam;
        outcome.enemyTeam = sides.enemyTeam;
        outcome.room = sides.room;
        outcome.fault = sides.fault;
        if (outcome.fault.empty()) openScreen();
    }

    // Both sides use the same random strategy.
    Battle::Outcome playRandom() {
        // Any type except `AiType::Patient`, which never moves.
        AI::getInstance()->aiType = randomFrom(AiType::SparesAttackGems, AiType::Plain);
        return run([this] { careless.act(*battle, frameSeconds); });
    }

    Battle::Outcome play(Battle::Style style) {
        return run([this, style] { actWithOwnAiType(style); });
    }

private:
    // Runs the battle until it ends. `act` lets the player act for one frame.
    Battle::Outcome run(const std::function<void()>& act) {
        BattleChecks checks(battle.get(), outcome.room);  // unused if the screen has not opened
        while (isRunning()) {
            Director::getInstance()->step(frameSeconds);
            outcome.seconds += frameSeconds;
            outcome.isGivenUp = outcome.seconds > longestBattle;
            if (!battle) break;  // the battle has closed its screen
            outcome.fault = checks.check(frameSeconds);
            measureWaits();
            if (battle->isFightActive) act();
        }
        recordResult();
        closeScreen();
        return outcome;
    }

    bool isRunning() const {
        return battle && outcome.fault.empty() && battle->isFightActive && !outcome.isGivenUp;
    }

    // A battle ends when one side has no cards left. A battle that has closed its screen, failed a check or
    // taken too long counts as lost.
    void recordResult() {
        const bool hasCards = battle && battle->ownArmy && !battle->ownArmy->cards.empty();
        outcome.hasWon = hasCards && !outcome.isGivenUp && outcome.fault.empty();
        outcome.hasMetCondition = outcome.hasWon && GuankaManager::getInstance()->getISSatisfy();
        outcome.turns = game->roundCount;
        outcome.touchHash = careless.getTouchHash();
    }

    // `AI` chooses the moves of both sides, so the opponent's `aiType` is replaced while the player acts.
    void actWithOwnAiType(Battle::Style style) {
        const bool isCareless = style == Battle::Style::Careless;
        const bool lovesAttackGems = !isCareless || randomFrom(0, 1) == 1;  // may change in each frame
        int& aiType = AI::getInstance()->aiType;
        const int opponentType = aiType;
        aiType = lovesAttackGems ? AiType::LovesAttackGems : AiType::SparesAttackGems;
        if (isCareless) {
            careless.act(*battle, frameSeconds);
        } else {
            ordinary.act(*battle, frameSeconds);
        }
        aiType = opponentType;
    }

    // A wait begins after a move and ends when the player may swap again. Choosing the target of a skill does
    // not end it, because that belongs to the previous move.
    void measureWaits() {
        const bool hasBegun = outcome.activeSeconds > 0;  // the opening scenes are over
        if (OrdinaryPlayer::canAct(*battle)) {
            outcome.activeSeconds += frameSeconds;
        } else if (hasBegun) {
            waitedSeconds += frameSeconds;
        }

        const bool isWaitOver = waitedSeconds > 0 && battle->maySwap();
        if (!isWaitOver) return;
        outcome.waits.push_back(waitedSeconds);
        waitedSeconds = 0;
    }

    void openScreen() {
        auto* scene = Scene::create();
        battle = PlayLayer::create();
        if (!battle) {
            outcome.fault = "the battle screen cannot be created";
            return;
        }
        scene->addChild(battle);
        Director::getInstance()->replaceScene(scene);
        SceneManager::getInctanse()->m_curLayer = battle.get();
    }

    void closeScreen() {
        NetworkManager::getInstance()->forgetRequests();  // no server will answer them
        Director::getInstance()->replaceScene(Scene::create());
        Director::getInstance()->step(frameSeconds);
        game->tryDestoryCard();  // frees the cards that have left the battle
    }

    Battle::Outcome outcome;
    CGameData* game = CGameData::getInstance();
    WeakPtr<PlayLayer> battle;
    CarelessPlayer careless;
    OrdinaryPlayer ordinary;
    double waitedSeconds = 0;  // since the last move, while the player could not act
};

void seedRandomNumbers(uint64_t seed) {
    GameMath::getInstance();  // the first call seeds from the clock, so it must come first
    Random::seed(seed);
}

}  // namespace

Battle::Outcome Battle::playRandom(uint64_t seed) {
    seedRandomNumbers(seed);
    using Kind = battlesetup::RandomKind;
    constexpr Kind kinds[] = {Kind::Duel, Kind::ChallengeRoom, Kind::Plain};
    return BattleRun(battlesetup::prepareRandomBattle(kinds[seed % std::size(kinds)])).playRandom();
}

Battle::Outcome Battle::play(const Opponent& opponent, Style style, uint64_t seed) {
    seedRandomNumbers(seed);
    return BattleRun(battlesetup::prepareBattle(opponent)).play(style);
}
