#include "host/soak/Battle.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <map>
#include <utility>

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

constexpr float step = 4.0f / 60;
constexpr double longestStandstill = 60, longestDying = 10, longestBattle = 3600, longestWithoutMove = 1,
                 longestAstray = 5;  // seconds
constexpr float longestWay = 30;     // points: who has the turn drifts about
constexpr int unreported = 6;        // a kind of battle whose end nobody is told
constexpr int teamSize = 4, highestLevel = 15;

int chance(int low, int high) {
    return GameMath::getInstance()->getRand(low, high);
}

template <class T>
T anyOf(const std::vector<T>& list) {
    return list.empty() ? T{} : list[static_cast<size_t>(chance(0, static_cast<int>(list.size()) - 1))];
}

// A team of different cards: any, or each as rare as the one that it meets, so that cards are measured
// against their equals.
std::vector<std::string> drawTeam(const std::vector<std::string>& against = {}) {
    auto* game = CGameData::getInstance();
    std::vector<const CardBase*> left(game->allCardBase.begin(), game->allCardBase.end());
    std::vector<std::string> team;
    for (int slot = 0; slot < teamSize; ++slot) {
        std::vector<const CardBase*> fitting = left;
        if (!against.empty()) {
            const int quality = game->getTargetIndexCardBase(against[static_cast<size_t>(slot)])->quality;
            std::erase_if(fitting, [=](const CardBase* card) { return card->quality != quality; });
        }
        const CardBase* card = anyOf(fitting);
        team.push_back(card->id);
        std::erase(left, card);
    }
    return team;
}

Army* makeArmy(Master* side, const std::vector<std::string>& ids, bool isOwn,
               const std::vector<int>& levels) {
    auto* army = new Army;
    side->createArmy(ids, army, isOwn, levels);
    army->name = "0";
    return army;
}

class Run {
public:
    enum Kind { Duel, Room, Plain, kinds };  // a duel is one with a clock, against a computer
    Run(Battle::Outcome& outcome, Kind kind) : outcome(outcome), kind(kind) {}
    Run(Battle::Outcome& outcome, const Battle::Stage& stage)
        : outcome(outcome), kind(Plain), stage(&stage) {}

    void play() {
        begin();
        while (layer && outcome.fault.empty() && layer->isFightActive && !outcome.isGivenUp) {
            Director::getInstance()->step(step);
            outcome.seconds += step;
            outcome.isGivenUp = outcome.seconds > longestBattle;
            if (!layer) break;
            watch();
            noteWait();
            if (layer->isFightActive) act();
        }
        outcome.ownWon = layer && layer->ownArmy && !layer->ownArmy->cards.empty();
        outcome.hasMetTerm = outcome.ownWon && GuankaManager::getInstance()->getISSatisfy();
        outcome.rounds = game->roundCount;
        outcome.moves = player.course();
        end();
    }

private:
    void act() {
        if (!stage) return player.act(*layer, step);
        // He plays by his own lights, whoever the enemy is. Without thinking he strikes now and then.
        int& type = AI::getInstance()->aiType;
        const bool strikes = !stage->isCareless || chance(0, 1) == 1;
        const int enemy = std::exchange(type, strikes ? AiType::LovesAttackGems : AiType::SparesAttackGems);
        if (stage->isCareless)
            player.act(*layer, step);
        else
            thinker.act(*layer, step);
        type = enemy;
    }

    // A target that he picks belongs to the move before it.
    void noteWait() {
        if (OrdinaryPlayer::isAsked(*layer))
            outcome.asked += step;
        else if (outcome.asked > 0)
            waited += step;
        if (!layer->maySwap() || waited == 0) return;
        outcome.waits.push_back(waited);
        waited = 0;
    }

    void begin() {
        if (stage)
            meetStage();
        else
            drawSides();
        auto* scene = Scene::create();
        layer = PlayLayer::create();
        if (!layer) {
            outcome.fault = "the battle cannot be set up";
            return;
        }
        if (!stage) AI::getInstance()->aiType = chance(2, 4);
        scene->addChild(layer);
        Director::getInstance()->replaceScene(scene);
        SceneManager::getInctanse()->m_curLayer = layer.get();
    }

    void meetStage() {
        Master* enemy = game->enemyMaster;
        game->isPvpAiFight = bool(stage->opponent);
        if (stage->opponent) {
            game->fightType = unreported;
            meetPlayer(enemy, stage->opponent);
        } else if (stage->room.empty()) {
            game->fightType = FightType::Conquest;
            game->currentCityId = stage->city;
            game->currentStage = stage->number;
            const Json row = game->conquerConfig.json()[stage->city][std::to_string(stage->number)];
            meetArmy(enemy, row["_enemy"], std::vector<int>(teamSize, row["_lv"].number()));
            strengthen(row["_favor"].number(), row["_nature"].number());
        } else {
            std::vector<std::string> team;
            std::vector<int> levels;
            const Json row = enterRoom(stage->city, stage->floor, stage->room, team, levels);
            enemy->setArmy(makeArmy(enemy, team, false, levels));
            strengthen(row["enemy_favor"].number(), row["enemy_nature"].number());
        }
        for (const CardSprite* card : game->myMaster->army->cards) outcome.ownTeam.push_back(card->id);
        for (const CardSprite* card : enemy->army->cards) outcome.enemyTeam.push_back(card->id);
    }

    void strengthen(int favour, int surge) {
        for (CardSprite* card : game->enemyMaster->army->cards) card->favor = favour;
        game->enemyMaster->nature.fill(surge);
    }

    void drawSides() {
        const int level = chance(1, highestLevel), favour = chance(0, 3), surge = chance(0, 100);
        game->fightType = unreported;
        game->isPvpAiFight = kind == Duel;
        game->currentCityId = "0";
        for (CardBase* card : game->allCardBase) card->favor = favour;
        outcome.ownTeam = drawTeam();
        outcome.enemyTeam = drawTeam(outcome.ownTeam);
        std::vector<int> enemyLevels(teamSize, level);
        if (kind == Room) {
            const std::string city = std::to_string(chance(0, 4)), floor = std::to_string(chance(1, 4)),
                              number = std::to_string(chance(1, 5));
            enterRoom(city, floor, number, outcome.enemyTeam, enemyLevels);
        }
        // The battle copies the player's team from the cards that he owns.
        game->myMaster->cards.clear();
        for (const std::string& id : outcome.ownTeam) {
            CardSprite* card = CardSprite::create(id, true);
            card->setCardBase(game->getTargetIndexCardBase(id));
            card->lv = level;
            card->initDatafromLv(false);
            game->myMaster->cards.pushBack(card);
        }
        game->myMaster->nature.fill(surge);
        game->myMaster->curTeamIndex = 0;
        game->myMaster->setTeams(
            {makeArmy(game->myMaster, outcome.ownTeam, true, std::vector<int>(teamSize, level))});
        game->myMaster->fightWithCurrentTeam();
        game->enemyMaster->nature.fill(surge);
        game->enemyMaster->setArmy(makeArmy(game->enemyMaster, outcome.enemyTeam, false, enemyLevels));
    }

    // One of the challenge rooms, with its enemies and its script.
    Json enterRoom(const std::string& city, const std::string& floor, const std::string& number,
                   std::vector<std::string>& team, std::vector<int>& levels) {
        const Json room = game->challengeConfig.json()[city][floor]["rooms"][number];
        if (!room) return room;
        team.clear();
        levels.clear();
        for (Json enemy : room["enemy"].items()) {
            team.push_back(enemy[0].text());
            levels.push_back(enemy[1].number());
        }
        game->presetCardIds.clear();
        room.get("params", game->presetCardIds);
        game->fightType = FightType::ChallengeRoom;
        game->currentCityId = city;
        outcome.room = format("%d_%s_%s", std::atoi(city.c_str()) + 1, floor, number);
        auto* script = GuankaManager::getInstance();
        script->levelId = outcome.room;
        script->createGuanka(outcome.room);
        script->talkList = game->getTZTalkStringFromData(city, floor, number, 1);
        return room;
    }

    void end() {
        NetworkManager::getInstance()->forgetRequests();  // nobody hears how it went
        Director::getInstance()->replaceScene(Scene::create());
        Director::getInstance()->step(step);
        game->tryDestoryCard();
    }

    // --- What must never happen

    void watch() {
        // A new stage, a move or a cast.
        const std::array now{layer->gameStage, int(layer->isActionOver),
                             int(SkillManage::getInstance()->isSkillEffectOver)};
        standstill = now != last ? 0 : standstill + step;
        last = now;
        if (standstill > longestStandstill) fail(format("stage %d does not end", layer->gameStage));
        const auto* skills = SkillManage::getInstance();
        const bool isShowing = !skills->isIdle || skills->isBeingShown;  // the dead go when a skill is over
        for (Army* army : {layer->ownArmy, layer->enemyMaster->army}) {
            if (!army) continue;
            for (CardSprite* card : army->cards) {
                double& dying = down[card->tagID];
                const bool hasSeenBlow = card->hitsDue == 0;  // a chain of them is shown one by one
                dying = card->currentHp <= 0 && hasSeenBlow && !isShowing ? dying + step : 0;
                if (dying > longestDying) fail(format("%s stands with 0 hit points", card->cardID));
                double& lost = astray[card->tagID];
                const float way = (card->getPosition() - card->effectPosition).length();
                lost = layer->maySwap() && way > longestWay ? lost + step : 0;
                if (lost > longestAstray) fail(format("%s lies %.0f off its place", card->cardID, way));
                checkValues(card);
            }
        }
        if (layer->maySwap()) checkBoard();
    }

    void checkValues(CardSprite* card) {
        const int least = std::min({card->getCurrentAttack(true), card->getCurrentArror(true),
                                    card->getCurrentHp(true), card->getCurrentMagic(true), card->mp});
        if (least < 0) fail(format("%s has a value below 0", card->cardID));
        if (!card->isCanAddMp && card->mp > 0) fail(format("%s is silenced and has energy", card->cardID));
        const Army* army = card->isOnOwnSide() ? layer->ownArmy : layer->enemyMaster->army;
        if (std::ranges::count(army->cards, card->tagID, &CardSprite::tagID) != 1)
            fail(format("two cards stand at place %d", card->tagID));
    }

    // The player is asked for a move: every gem lies in its cell, no run is ready, and there is a move.
    void checkBoard() {
        board::Colours colours{};
        for (int cell = 0; cell < board::cells; ++cell) {
            SushiSprite* gem = layer->sushiMatrix[cell];
            if (!gem || gem->getCellIndex() != cell) return fail(format("cell %d has no gem", cell));
            colours[static_cast<size_t>(cell)] = gem->getImgIndex();
        }
        for (int cell = 0; cell < board::cells; ++cell) {
            if (board::matchAt(colours, cell)) return fail(format("a run lies ready at cell %d", cell));
        }
        if (!board::hasMove(colours))
            withoutMove += step;
        else
            withoutMove = 0;
        if (withoutMove > longestWithoutMove) fail("there is no move");
    }

    void fail(const std::string& fault) {
        if (outcome.fault.empty()) outcome.fault = fault + state();
    }

    std::string state() const {
        std::string text = format(" (room %s, turn start %d, %s turn; %s)", outcome.room, game->roundCount,
                                  game->isMyTurn ? "own" : "enemy", layer->whatHoldsItUp());
        for (Army* army : {layer->ownArmy, layer->enemyMaster->army}) {
            for (CardSprite* card : army ? army->cards : std::vector<CardSprite*>())
                text += format(" %s %d/%d/%d", card->cardID, card->getCurrentAttack(true),
                               card->getCurrentArror(true), card->getCurrentHp(true));
            text += ";";
        }
        return text;
    }

    Battle::Outcome& outcome;
    const Kind kind;
    const Battle::Stage* stage = nullptr;
    CGameData* game = CGameData::getInstance();
    WeakPtr<PlayLayer> layer;
    CarelessPlayer player;
    OrdinaryPlayer thinker;
    std::array<int, 3> last{};
    double standstill = 0, withoutMove = 0, waited = 0;
    std::map<int, double> down, astray;  // by place: seconds without hit points, and seconds off it
};

void begin(uint64_t seed) {
    GameMath::getInstance();  // seeds from the clock when it is made
    Random::seed(seed);
}

}  // namespace

Battle::Outcome Battle::play(uint64_t seed) {
    Outcome outcome;
    begin(seed);
    Run(outcome, Run::Kind(seed % Run::kinds)).play();
    return outcome;
}

Battle::Outcome Battle::play(const Stage& stage, uint64_t seed) {
    Outcome outcome;
    begin(seed);
    Run(outcome, stage).play();
    return outcome;
}
