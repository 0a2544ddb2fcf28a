// Plays whole battles without a screen, between random teams or against a given opponent. It measures them,
// and checks the battle after each frame.
#include "host/soak/Battle.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <functional>
#include <map>

#include "CoreFight/AI.h"
#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "NetWork/NetworkManager.h"
#include "NetWork/Opponents.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "engine/base/Format.h"
#include "engine/base/Random.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "host/players/CarelessPlayer.h"
#include "host/players/OrdinaryPlayer.h"

namespace {

constexpr float frameSeconds = 4.0f / 60;  // the longest step that the game supports
constexpr double longestBattle = 3600;     // seconds of game time

// A battle fails if one of these states lasts longer than this many seconds.
constexpr double longestWithoutChange = 60, longestWithoutHitPoints = 10, longestOutOfPlace = 5,
                 longestWithoutMove = 1;
constexpr float allowedDistance = 30;  // points; the cards of the side whose turn it is float a little

// The game reports the result of a battle to the server, unless the type of the battle is unknown.
constexpr int unreportedFightType = 6;
constexpr int teamSize = 4, highestLevel = 15;

int randomFrom(int low, int high) {
    return GameMath::getInstance()->getRand(low, high);
}

template <class T>
T randomElement(const std::vector<T>& list) {
    return list.empty() ? T{} : list[static_cast<size_t>(randomFrom(0, static_cast<int>(list.size()) - 1))];
}

// Chooses different cards at random. If there is an opposing team, each card has the same quality as the one
// it faces, so that the results show which cards are too strong.
std::vector<std::string> randomTeam(const std::vector<std::string>& opposingTeam = {}) {
    auto* game = CGameData::getInstance();
    std::vector<const CardBase*> remaining(game->allCardBase.begin(), game->allCardBase.end());
    std::vector<std::string> team;
    for (int slot = 0; slot < teamSize; ++slot) {
        std::vector<const CardBase*> candidates = remaining;
        if (!opposingTeam.empty()) {
            const std::string& opposingCard = opposingTeam[static_cast<size_t>(slot)];
            const int quality = game->getTargetIndexCardBase(opposingCard)->quality;
            std::erase_if(candidates, [=](const CardBase* card) { return card->quality != quality; });
        }
        const CardBase* card = randomElement(candidates);
        team.push_back(card->id);
        std::erase(remaining, card);
    }
    return team;
}

RefPtr<Army> makeArmy(Master* owner, const std::vector<std::string>& cardIds,
                      const std::vector<int>& levels) {
    const bool isOwn = owner == CGameData::getInstance()->myMaster;
    const RefPtr<Army> army = owned(new Army);
    owner->createArmy(cardIds, army, isOwn, levels);
    army->name = "0";  // no flag
    return army;
}

class BattleRun {
public:
    explicit BattleRun(Battle::Outcome& outcome) : outcome(outcome) {}

    enum RandomKind { Duel, ChallengeRoom, Plain, randomKinds };

    void playRandom(RandomKind kind) {
        drawTeams(kind);
        openScreen();
        AI::getInstance()->aiType = randomFrom(AiType::SparesAttackGems, AiType::Plain);  // any that moves
        run([this] { careless.act(*battle, frameSeconds); });
    }

    void play(const Battle::Opponent& opponent, Battle::Style style) {
        meet(opponent);
        openScreen();
        run([this, style] { actWithOwnAiType(style); });
    }

private:
    // Runs the battle until it ends. `act` lets the player act for one frame.
    void run(const std::function<void()>& act) {
        while (battle && outcome.fault.empty() && battle->isFightActive && !outcome.isGivenUp) {
            Director::getInstance()->step(frameSeconds);
            outcome.seconds += frameSeconds;
            outcome.isGivenUp = outcome.seconds > longestBattle;
            if (!battle) break;  // the battle has closed its screen
            check();
            measureWaits();
            if (battle->isFightActive) act();
        }
        const bool hasCards = battle && battle->ownArmy && !battle->ownArmy->cards.empty();
        outcome.hasWon = hasCards && !outcome.isGivenUp;
        outcome.hasMetCondition = outcome.hasWon && GuankaManager::getInstance()->getISSatisfy();
        outcome.turns = game->roundCount;
        outcome.touchHash = careless.getTouchHash();
        closeScreen();
    }

    // `AI` chooses the moves of both sides. The opponent's `aiType` must not influence the player, so it is
    // replaced while the player acts.
    void actWithOwnAiType(Battle::Style style) {
        const bool isCareless = style == Battle::Style::Careless;
        const bool lovesAttackGems = !isCareless || randomFrom(0, 1) == 1;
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

    // A wait ends when the player may swap again. Choosing the target of a skill does not end it, because
    // that belongs to the previous move.
    void measureWaits() {
        if (OrdinaryPlayer::canAct(*battle)) {
            outcome.activeSeconds += frameSeconds;
        } else if (outcome.activeSeconds > 0) {
            waitedSeconds += frameSeconds;
        }
        if (!battle->maySwap() || waitedSeconds == 0) return;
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
        game->tryDestoryCard();
    }

    // --- The opponent and the teams

    void meet(const Battle::Opponent& opponent) {
        Master* enemy = game->enemyMaster;
        game->isPvpAiFight = bool(opponent.player);
        if (opponent.player) {
            game->fightType = unreportedFightType;
            createOpponentPlayer(enemy, opponent.player);
        } else if (opponent.room.empty()) {
            game->fightType = FightType::Conquest;
            game->currentCityId = opponent.city;
            game->currentStage = opponent.stage;
            const Json stage = game->conquerConfig.json()[opponent.city][std::to_string(opponent.stage)];
            createOpponentArmy(enemy, stage["_enemy"], std::vector<int>(teamSize, stage["_lv"].number()));
            strengthenEnemy({.favour = stage["_favor"].number(), .elements = stage["_nature"].number()});
        } else {
            const Room room = enterRoom(opponent.city, opponent.floor, opponent.room);
            if (room.team.empty()) outcome.fault = "there is no such challenge room";
            enemy->setArmy(makeArmy(enemy, room.team, room.levels));
            strengthenEnemy({.favour = room.favour, .elements = room.elements});
        }
        for (const CardSprite* card : game->myMaster->army->cards) outcome.ownTeam.push_back(card->id);
        for (const CardSprite* card : enemy->army->cards) outcome.enemyTeam.push_back(card->id);
    }

    struct Strength {
        int favour;    // favour of each card
        int elements;  // level of all the player's elements
    };
    void strengthenEnemy(const Strength& strength) {
        for (CardSprite* card : game->enemyMaster->army->cards) card->favor = strength.favour;
        game->enemyMaster->nature.fill(strength.elements);
    }

    void drawTeams(RandomKind kind) {
        const int level = randomFrom(1, highestLevel), favour = randomFrom(0, 3),
                  elements = randomFrom(0, 100);
        game->fightType = unreportedFightType;
        game->isPvpAiFight = kind == Duel;
        game->currentCityId = "0";
        for (CardBase* card : game->allCardBase) card->favor = favour;
        outcome.ownTeam = randomTeam();
        outcome.enemyTeam = randomTeam(outcome.ownTeam);
        const std::vector<int> ownLevels(teamSize, level);
        std::vector<int> enemyLevels = ownLevels;
        if (kind == ChallengeRoom) {
            const std::string city = std::to_string(randomFrom(0, 4)),
                              floor = std::to_string(randomFrom(1, 4)),
                              number = std::to_string(randomFrom(1, 5));
            const Room room = enterRoom(city, floor, number);
            if (!room.team.empty()) {
                outcome.enemyTeam = room.team;
                enemyLevels = room.levels;
            }
        }
        Master* player = game->myMaster;
        player->cards.clear();
        for (const std::string& id : outcome.ownTeam) {  // a team can only contain cards that the player owns
            CardSprite* card = CardSprite::create(id, true);
            card->setCardBase(game->getTargetIndexCardBase(id));
            card->lv = level;
            card->initDatafromLv(false);
            player->cards.pushBack(card);
        }
        player->nature.fill(elements);
        player->curTeamIndex = 0;
        player->setTeams({makeArmy(player, outcome.ownTeam, ownLevels)});
        player->fightWithCurrentTeam();
        game->enemyMaster->nature.fill(elements);
        game->enemyMaster->setArmy(makeArmy(game->enemyMaster, outcome.enemyTeam, enemyLevels));
    }

    // The enemies in a challenge room.
    struct Room {
        std::vector<std::string> team;  // empty if there is no such room
        std::vector<int> levels;
        int favour = 0, elements = 0;  // see `Strength`
    };

    // Prepares the script of a challenge room and returns its enemies.
    Room enterRoom(const std::string& city, const std::string& floor, const std::string& number) {
        const Json row = game->challengeConfig.json()[city][floor]["rooms"][number];
        if (!row) return {};
        Room room;
        for (Json enemy : row["enemy"].items()) {
            room.team.push_back(enemy[0].text());
            room.levels.push_back(enemy[1].number());
        }
        room.favour = row["enemy_favor"].number();
        room.elements = row["enemy_nature"].number();
        game->presetCardIds.clear();
        row.get("params", game->presetCardIds);
        game->fightType = FightType::ChallengeRoom;
        game->currentCityId = city;
        outcome.room =
            format("%d_%s_%s", std::atoi(city.c_str()) + 1, floor, number);  // counts cities from 1
        auto* script = GuankaManager::getInstance();
        script->levelId = outcome.room;
        script->createGuanka(outcome.room);
        script->talkList = game->getTZTalkStringFromData(city, floor, number, 1);
        return room;
    }

    // --- Checks, made after each frame

    void check() {
        checkProgress();
        const auto* skills = SkillManage::getInstance();
        const bool isSkillShown = !skills->isIdle || skills->isBeingShown;
        for (Army* army : {battle->ownArmy, battle->enemyMaster->army}) {
            if (!army) continue;
            for (CardSprite* card : army->cards) {
                checkDeath(card, isSkillShown);
                checkPosition(card);
                checkValues(card);
            }
        }
        if (battle->maySwap()) checkBoard();
    }

    void checkProgress() {
        const std::array progress{battle->gameStage, int(battle->isActionOver),
                                  int(SkillManage::getInstance()->isSkillEffectOver)};
        secondsWithoutChange = progress != lastProgress ? 0 : secondsWithoutChange + frameSeconds;
        lastProgress = progress;
        if (secondsWithoutChange > longestWithoutChange)
            fail(format("battle stage %d does not end", battle->gameStage));
    }

    // A card without hit points leaves the field as soon as the hits on it and the current skill have been
    // shown.
    void checkDeath(const CardSprite* card, bool isSkillShown) {
        const bool shouldLeave = card->currentHp <= 0 && card->hitsDue == 0 && !isSkillShown;
        double& seconds = secondsWithoutHitPoints[card->tagID];
        seconds = shouldLeave ? seconds + frameSeconds : 0;
        if (seconds > longestWithoutHitPoints) fail(format("%s stays with 0 hit points", card->cardID));
    }

    void checkPosition(const CardSprite* card) {
        const float distance = (card->getPosition() - card->effectPosition).length();
        double& seconds = secondsOutOfPlace[card->tagID];
        seconds = battle->maySwap() && distance > allowedDistance ? seconds + frameSeconds : 0;
        if (seconds > longestOutOfPlace)
            fail(format("%s is %.0f points away from its place", card->cardID, distance));
    }

    void checkValues(CardSprite* card) {
        const int least = std::min({card->getCurrentAttack(true), card->getCurrentArror(true),
                                    card->getCurrentHp(true), card->getCurrentMagic(true), card->mp});
        if (least < 0) fail(format("%s has a value below 0", card->cardID));
        if (!card->isCanAddMp && card->mp > 0) fail(format("%s is silenced, but has energy", card->cardID));
        const Army* army = card->isOnOwnSide() ? battle->ownArmy : battle->enemyMaster->army;
        if (std::ranges::count(army->cards, card->tagID, &CardSprite::tagID) != 1)
            fail(format("two cards are at place %d", card->tagID));
    }

    // When the player can move, the board must be full and without rows that should have been cleared, and
    // there must be a possible move.
    void checkBoard() {
        board::Colours colours{};
        for (int cell = 0; cell < board::cells; ++cell) {
            SushiSprite* gem = battle->sushiMatrix[cell];
            if (!gem || gem->getCellIndex() != cell) return fail(format("cell %d has no gem", cell));
            colours[static_cast<size_t>(cell)] = gem->getImgIndex();
        }
        for (int cell = 0; cell < board::cells; ++cell) {
            if (board::matchAt(colours, cell))
                return fail(format("the row at cell %d was not cleared", cell));
        }
        secondsWithoutMove = board::hasMove(colours) ? 0 : secondsWithoutMove + frameSeconds;
        if (secondsWithoutMove > longestWithoutMove) fail("there is no possible move");
    }

    void fail(const std::string& fault) {
        if (outcome.fault.empty()) outcome.fault = fault + describeState();
    }

    // Room, turn, flags and cards. Each card is followed by its attack, armour and hit points.
    std::string describeState() const {
        std::string text = format(" (room %s, turn %d, %s turn; %s)", outcome.room, game->roundCount,
                                  game->isMyTurn ? "own" : "enemy", battle->whatHoldsItUp());
        for (Army* army : {battle->ownArmy, battle->enemyMaster->army}) {
            for (CardSprite* card : army ? army->cards : std::vector<CardSprite*>())
                text += format(" %s %d/%d/%d", card->cardID, card->getCurrentAttack(true),
                               card->getCurrentArror(true), card->getCurrentHp(true));
            text += ";";
        }
        return text;
    }

    Battle::Outcome& outcome;
    CGameData* game = CGameData::getInstance();
    WeakPtr<PlayLayer> battle;
    CarelessPlayer careless;
    OrdinaryPlayer ordinary;
    double waitedSeconds = 0;  // how long the player has only been able to watch since the last move

    // For the checks. The maps use the place of a card (`tagID`) as their key.
    std::array<int, 3> lastProgress{};
    double secondsWithoutChange = 0, secondsWithoutMove = 0;
    std::map<int, double> secondsWithoutHitPoints, secondsOutOfPlace;
};

void seedRandomNumbers(uint64_t seed) {
    GameMath::getInstance();  // on its first use, it seeds the random numbers from the clock
    Random::seed(seed);
}

}  // namespace

Battle::Outcome Battle::playRandom(uint64_t seed) {
    Outcome outcome;
    seedRandomNumbers(seed);
    BattleRun(outcome).playRandom(BattleRun::RandomKind(seed % BattleRun::randomKinds));
    return outcome;
}

Battle::Outcome Battle::play(const Opponent& opponent, Style style, uint64_t seed) {
    Outcome outcome;
    seedRandomNumbers(seed);
    BattleRun(outcome).play(opponent, style);
    return outcome;
}
