#include "CoreFight/AI.h"

#include <algorithm>
#include <functional>
#include <optional>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/Novice.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"

namespace {

using Ways = std::vector<SelectWay*>;

constexpr int mostAttackGems = 8;  // on a new board; further ones get another colour

template <class T>
T anyOf(const std::vector<T>& list) {
    if (list.empty()) return T{};
    return list[static_cast<size_t>(GameMath::getInstance()->getRand(0, static_cast<int>(list.size()) - 1))];
}

bool isWay(const SelectWay* way, const GemSwap& swap) {
    return way->fromSushi && way->toSushi &&
           swap.joins({way->fromSushi->getRow(), way->fromSushi->getCol()},
                      {way->toSushi->getRow(), way->toSushi->getCol()});
}

bool isReady(CardSprite* card) {
    return SkillManage::getInstance()->isReady(card);
}

// The first move that gives energy to a card for which `suits` is true.
template <class Test>
SelectWay* firstCharging(const Ways& ways, const Army* army, Test suits) {
    for (SelectWay* way : ways) {
        for (CardSprite* card : army->cards) {
            if (card->ISHaveType(way->getStageColor()) && suits(card, way)) return way;
        }
    }
    return nullptr;
}

// Prefers a move that gives an own card more energy than it needs, then one that would do this for an enemy
// card, so that the enemy cannot use it, then any move that gives an own card energy.
SelectWay* preferred(const Ways& ways, Army* own, Army* other) {
    auto isOverfilled = [](CardSprite* card, SelectWay* way) {
        return card->getNeedCost() < way->removeCount;
    };
    auto any = [](CardSprite*, SelectWay*) { return true; };
    if (SelectWay* way = firstCharging(ways, own, isOverfilled)) return way;
    if (SelectWay* way = firstCharging(ways, other, isOverfilled)) return way;
    return firstCharging(ways, own, any);
}

SelectWay* firstOf(const Ways& ways, int removeCount) {
    auto found =
        std::find_if(ways.begin(), ways.end(), [&](auto* way) { return way->removeCount == removeCount; });
    return found == ways.end() ? nullptr : *found;
}

int mostRemoved(const Ways& ways) {
    int most = 0;
    for (const SelectWay* way : ways) most = std::max(most, way->removeCount);
    return most;
}

template <class Test>
Ways filtered(const Ways& ways, Test test) {
    Ways chosen;
    std::copy_if(ways.begin(), ways.end(), std::back_inserter(chosen), test);
    return chosen;
}

bool isAttack(SelectWay* way) {
    return way->getStageColor() == GemColour::Attack;
}

// Four gems or more, which earn an extra turn.
bool isBig(const SelectWay* way) {
    return way->removeCount > 3;
}

// True if the computer should cast a skill instead of swapping gems. Never for the player's hints, or in a
// duel between two players.
bool castsInstead(AI& ai, Army* own) {
    const auto* game = CGameData::getInstance();
    return !game->isMyTurn && !game->isRealPvp && ai.ISAICanUseSkill(own);
}

// Clears attack gems only if there is no other move.
SelectWay* chooseSparing(AI& ai, Army* own, Army* other) {
    const Ways attacks = filtered(ai.selectWays, isAttack);
    const Ways others = filtered(ai.selectWays, std::not_fn(isAttack));
    const Ways bigOthers = filtered(others, isBig);
    SelectWay* way = nullptr;
    if (std::ranges::any_of(ai.selectWays, isBig)) {
        way = preferred(bigOthers, own, other);
        if (!way) way = firstOf(bigOthers, mostRemoved(ai.selectWays));
    } else {
        if (castsInstead(ai, own)) return nullptr;
        way = preferred(others, own, other);
    }
    if (!way) way = anyOf(others);
    return way ? way : anyOf(attacks);
}

// Prefers big moves, and among them those that clear attack gems. Any attack will do.
SelectWay* chooseAttacking(AI& ai, Army* own, Army* other) {
    const Ways& all = ai.selectWays;
    const Ways big = filtered(all, isBig);
    SelectWay* way = nullptr;
    if (big.empty()) {
        const auto attack = std::find_if(all.rbegin(), all.rend(), isAttack);
        if (attack != all.rend()) return *attack;
        if (castsInstead(ai, own)) return nullptr;
        way = preferred(all, own, other);
    } else {
        const auto attack = std::find_if(big.begin(), big.end(), isAttack);
        if (attack != big.end()) return *attack;
        way = preferred(big, own, other);
        if (!way) way = firstOf(big, mostRemoved(all));
    }
    return way ? way : anyOf(all);
}

SelectWay* choosePlain(AI& ai, Army* own, Army* other) {
    if (castsInstead(ai, own)) return nullptr;
    SelectWay* way = preferred(ai.selectWays, own, other);
    return way ? way : anyOf(ai.selectWays);
}

// The enemy's move in a scripted battle, which then continues with its next step. Null if the script wants a
// cast, empty if the computer decides itself.
std::optional<SelectWay*> scriptedWay(AI& ai, Army* own) {
    const LessonStep& step = lessonStep();
    if (step.enemyCasts && ai.ISAICanUseSkill(own)) return nullptr;
    const auto swap = step.enemySwap ? step.enemySwap : takePuzzleEnemySwap();
    if (!swap) return {};
    tellLesson(LessonStep::EnemySwap, SkillManage::getInstance());
    const auto way = std::ranges::find_if(ai.selectWays, [&](auto* one) { return isWay(one, *swap); });
    return way == ai.selectWays.end() ? nullptr : *way;
}

}  // namespace

int SelectWay::getStageColor() {
    return fromSushi ? fromSushi->getImgIndex() : board::none;
}

AI* AI::getInstance() {
    static auto* ai = new AI;
    return ai;
}

void AI::createTwoConnectArray(SushiSprite** gems) {
    for (SelectWay* way : selectWays) delete way;
    selectWays.clear();
    board::Colours colours{};
    for (size_t cell = 0; cell < colours.size(); ++cell)
        colours[cell] = gems[cell] ? gems[cell]->getImgIndex() : board::none;
    for (const board::Swap& swap : board::possibleSwaps(colours)) {
        selectWays.push_back(new SelectWay{gems[swap.from], gems[swap.to], swap.count});
    }
}

SelectWay* AI::createSelectWayOnce(Army* own, Army* other) {
    if (const auto way = scriptedWay(*this, own)) return *way;
    switch (aiType) {
        case AiType::SparesAttackGems: return chooseSparing(*this, own, other);
        case AiType::LovesAttackGems: return chooseAttacking(*this, own, other);
        case AiType::Plain: return choosePlain(*this, own, other);
        default: return nullptr;  // a patient computer never moves
    }
}

bool AI::ISAICanUseSkill(Army* army) {
    return std::any_of(army->cards.begin(), army->cards.end(), isReady);
}

void AI::UseSkill(Army* own, Army* other) {
    std::vector<CardSprite*> ready;
    std::copy_if(own->cards.begin(), own->cards.end(), std::back_inserter(ready), isReady);
    if (ready.empty()) return post("cmd_changeright");
    if (ready.size() == 1) return UseSkill(ready[0], own, other);
    constexpr const char* roomOfTheLastCard = "1_4_4";  // in this challenge room, the last card casts first
    if (GuankaManager::getInstance()->levelId == roomOfTheLastCard) {
        constexpr int lastEnemyPlace = 7;
        const auto last = std::ranges::find(ready, lastEnemyPlace, &CardSprite::tagID);
        if (last != ready.end()) return UseSkill(*last, own, other);
    }
    UseSkill(lessonStep().enemyCasts ? ready[0] : anyOf(ready), own, other);
}

void AI::UseSkill(CardSprite* card, Army*, Army* other) {
    if (!card) return;
    auto* skills = SkillManage::getInstance();
    card->mp = 0;
    skills->twoclickCardSprite = anyOf(other->cards);
    skills->twoclickSushiSprite = nullptr;  // picked when the cast starts, because gems may still change
    skills->setCaster(card);
    post("cmd_enemyfightskill");
}

// Picks a card or gem for the first row that asks. The other rows use the same pick.
void AI::UseGainSkillLogic(Army*, Army*) {
    auto* skills = SkillManage::getInstance();
    const auto asking = std::ranges::find_if(skills->skillArray, [](const Skill* slot) {
        return slot->isActive && slot->wantsPick() && skillLogic(slot->logicStage).offers;
    });
    const Pick pick = asking == skills->skillArray.end() ? Pick{} : (*asking)->anyPick();
    skills->twoclickCardSprite = pick.card;
    skills->twoclickSushiSprite = pick.gem;
}

void AI::createTable(int* colours) {
    const int kinds = lesson().firstColours;
    int attackGems = 0;
    for (int cell = 0; cell < board::cells; ++cell) {
        int colour = static_cast<int>(Random::arc4random() % static_cast<uint32_t>(kinds));
        if (colour == GemColour::Attack) ++attackGems;
        if (colour == GemColour::Attack && attackGems > mostAttackGems)
            colour = static_cast<int>(Random::arc4random() % GemColour::energies);
        colours[cell] = colour;
    }
    rebuildTable(colours);
}

// For the challenge room without red gems.
void AI::createTable(int* colours, int excluded) {
    for (int cell = 0; cell < board::cells; ++cell) {
        do {
            colours[cell] = static_cast<int>(Random::arc4random() % GemColour::all);
        } while (colours[cell] == excluded);
    }
    rebuildTable(colours);
}

void AI::rebuildTable(int* colours) {
    board::removeReadyRuns(colours, [colours](int cell) { return swapRan(colours, cell); });
}

// Swaps a gem with a random one. True if both have the same colour, which ends the search for another place.
// `PlayLayer::PlayswapRan` does the same with a board on the screen, and records where each gem comes from.
bool swapRan(int* colours, int index) {
    auto* math = GameMath::getInstance();
    const int row = math->getRand(0, board::side - 1), col = math->getRand(0, board::side - 1);
    const int other = board::cellAt(row, col);
    if (colours[index] == colours[other]) return true;
    std::swap(colours[index], colours[other]);
    return false;
}
