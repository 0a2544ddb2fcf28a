#include "CoreFight/AI.h"

#include <algorithm>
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

constexpr int mostAttackGems = 8;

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

// The first swap whose colour some card of the army takes; unless any will do, one that fills the card.
SelectWay* wayFor(const Ways& ways, Army* army, bool anyColour) {
    for (SelectWay* way : ways) {
        for (CardSprite* card : army->cards) {
            if (!card->ISHaveType(way->getStageColor())) continue;
            if (anyColour || card->getNeedCost() < way->removeCount) return way;
        }
    }
    return nullptr;
}

// Fill an own card, else keep the other side from filling one, else charge anybody.
SelectWay* preferred(const Ways& ways, Army* own, Army* other) {
    if (SelectWay* way = wayFor(ways, own, false)) return way;
    if (SelectWay* way = wayFor(ways, other, false)) return way;
    return wayFor(ways, own, true);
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

// A side that can cast does so instead of swapping. Not the player's hint or a duel against a person.
bool castsInstead(AI& ai, Army* own) {
    const auto* game = CGameData::getInstance();
    return !game->isMyTurn && !game->isRealPvp && ai.ISAICanUseSkill(own);
}

SelectWay* chooseSparing(AI& ai, Army* own, Army* other) {
    const Ways attacks = filtered(ai.selectWays, isAttack);
    const Ways others = filtered(ai.selectWays, [](SelectWay* way) { return !isAttack(way); });
    const Ways big = filtered(others, [](SelectWay* way) { return way->removeCount >= 4; });
    int most = mostRemoved(ai.selectWays);
    SelectWay* way = nullptr;
    if (most >= 4) {
        way = preferred(big, own, other);
        if (!way) way = firstOf(big, most);
    } else {
        if (castsInstead(ai, own)) return nullptr;
        way = preferred(others, own, other);
    }
    if (!way) way = anyOf(others);
    return way ? way : anyOf(attacks);
}

SelectWay* chooseAttacking(AI& ai, Army* own, Army* other) {
    const Ways& all = ai.selectWays;
    const Ways big = filtered(all, [](SelectWay* way) { return way->removeCount > 3; });
    SelectWay* way = nullptr;
    if (big.empty()) {
        auto last = std::find_if(all.rbegin(), all.rend(), isAttack);
        if (last != all.rend()) return *last;
        if (castsInstead(ai, own)) return nullptr;
        way = preferred(all, own, other);
    } else {
        auto first = std::find_if(big.begin(), big.end(), isAttack);
        if (first != big.end()) return *first;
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

// What a lesson has the enemy do. Empty: he decides himself; null: he makes no move.
std::optional<SelectWay*> scriptedWay(AI& ai, Army* own) {
    const LessonStep& step = lessonStep();
    if (step.enemyCasts && ai.ISAICanUseSkill(own)) return nullptr;
    const auto swap = step.enemySwap ? step.enemySwap : riddleEnemySwap();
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
        default: return nullptr;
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
    if (GuankaManager::getInstance()->levelId == "1_4_4") {
        auto fourth =
            std::find_if(ready.begin(), ready.end(), [](CardSprite* card) { return card->tagID == 7; });
        if (fourth != ready.end()) return UseSkill(*fourth, own, other);
    }
    UseSkill(lessonStep().enemyCasts ? ready[0] : anyOf(ready), own, other);
}

void AI::UseSkill(CardSprite* card, Army*, Army* other) {
    if (!card) return;
    auto* skills = SkillManage::getInstance();
    card->mp = 0;
    skills->haveCardSprite = card;
    skills->twoclickCardSprite = anyOf(other->cards);
    skills->twoclickSushiSprite = nullptr;  // chosen when the cast begins: gems may still change
    skills->SynSkillArray(true);
    post("cmd_enemyfightskill");
}

// What is picked for one row serves the others.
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
        if (colour == GemColour::Attack && ++attackGems > mostAttackGems)
            colour = static_cast<int>(Random::arc4random() % 6);
        colours[cell] = colour;
    }
    rebuildTable(colours);
}

void AI::createTable(int* colours, int excluded) {
    for (int cell = 0; cell < board::cells; ++cell) {
        do {
            colours[cell] = static_cast<int>(Random::arc4random() % 7);
        } while (colours[cell] == excluded);
    }
    rebuildTable(colours);
}

void AI::rebuildTable(int* colours) {
    board::removeReadyRuns(colours, [colours](int cell) { return swapRan(colours, cell); });
}

// Exchanges a gem with a random one; done when that has the same colour.
bool swapRan(int* colours, int index) {
    auto* math = GameMath::getInstance();
    int row = math->getRand(0, 7);
    int other = board::cellAt(row, math->getRand(0, 7));
    if (colours[index] == colours[other]) return true;
    std::swap(colours[index], colours[other]);
    return false;
}
