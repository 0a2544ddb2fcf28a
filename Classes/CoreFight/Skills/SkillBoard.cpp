#include <algorithm>
#include <array>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/FightStatistics.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Numbers.h"

// How the board logics choose gems, recolour them and mark them for removal.

namespace {

template <class Do>
void forEachGem(SushiSprite** table, Do each) {
    for (int cell = 0; table && cell < board::cells; ++cell) {
        if (table[cell]) each(table[cell]);
    }
}

Skill::Gems allOf(SushiSprite** table) {
    return table ? Skill::Gems(table, table + board::cells) : Skill::Gems();
}

bool isMarked(SushiSprite* gem) {
    return gem->getIsNeedRemove();
}

// Draws random gems until `n` suitable ones are taken or none is left. After `take`, a gem must no longer be
// suitable.
template <class Fits, class Take>
void takeRandom(const Skill::Gems& gems, int n, Fits fits, Take take) {
    const auto fitting = std::ranges::count_if(gems, [&](SushiSprite* gem) { return gem && fits(gem); });
    for (int left = std::min(n, static_cast<int>(fitting)); left > 0;) {
        if (!SkillManage::getInstance()->canDraw()) return;
        SushiSprite* gem = gems[static_cast<size_t>(SkillManage::draw(0, static_cast<int>(gems.size()) - 1))];
        if (!gem || !fits(gem)) continue;
        take(gem);
        --left;
    }
}

}  // namespace

SushiSprite* Skill::getRowColCell(int row, int col) {
    return table && board::isInside(row, col) ? table[board::cellAt(row, col)] : nullptr;
}

void Skill::getAroundCell(Gems& out, SushiSprite* gem) {
    static constexpr std::array<std::array<int, 2>, 8> around{
        {{-1, 0}, {-1, -1}, {0, -1}, {1, -1}, {1, 0}, {1, 1}, {0, 1}, {-1, 1}}};
    for (const auto& [row, col] : around) {
        if (SushiSprite* near = getRowColCell(gem->getRow() + row, gem->getCol() + col)) out.push_back(near);
    }
}

int Skill::getrRandomColor() {
    return SkillManage::draw(0, GemColour::energies - 1);
}

int Skill::getTargetColor(CardSprite* card) {
    if (!card || card->type.empty()) return board::none;
    return card->type[static_cast<size_t>(SkillManage::draw(0, static_cast<int>(card->type.size()) - 1))];
}

// --- Choosing

void Skill::createTargetColorCellArray(int colour) {
    cellArray.clear();
    forEachGem(table, [&](SushiSprite* gem) {
        if (gem->getImgIndex() == colour) cellArray.emplace_back(gem);
    });
}

void Skill::createTargetColorExceptAttackCellArray(int colour) {
    cellArray.clear();
    forEachGem(table, [&](SushiSprite* gem) {
        if (gem->getImgIndex() == colour || gem->getImgIndex() == GemColour::Attack)
            cellArray.emplace_back(gem);
    });
}

void Skill::createRandomArray(int n) {
    createRandomArrayExceptColor(n, board::none);
}

void Skill::createRandomArrayExceptColor(int n, int colour) {
    cellArray.clear();
    auto isFree = [&](SushiSprite* gem) {
        const bool isTaken = std::ranges::find(cellArray, gem, &WeakPtr<SushiSprite>::get) != cellArray.end();
        return !isTaken && gem->getImgIndex() != GemColour::Attack && gem->getImgIndex() != colour;
    };
    takeRandom(allOf(table), n, isFree, [&](SushiSprite* gem) { cellArray.emplace_back(gem); });
}

// Shuffles the chosen gems: moves a random one to the end, twenty times.
void Skill::createRomTempArray() {
    if (cellArray.empty()) return;
    for (int times = 0; times < 20; ++times) {
        auto drawn = cellArray.begin() + SkillManage::draw(0, static_cast<int>(cellArray.size()) - 1);
        std::rotate(drawn, drawn + 1, cellArray.end());
    }
}

// --- New colours

void Skill::turnInto(SushiSprite* gem, int colour, bool showsEffect) {
    if (showsEffect) gem->ChangeBallEffectcy(gem->getImgIndex(), colour);
    gem->setImgIndex(colour);
    gem->updateIMG();
    ++FightStatistics::getInstance()->changedNum;
}

void Skill::createRomChangeArray(int colour) {
    createRandomArrayExceptColor(numberWithCount(0), colour);
    for (SushiSprite* gem : cellArray) turnInto(gem, colour, logicStage == Logic::Recolour);
}

void Skill::recolourRandomGems(int n, int colour) {
    auto isOther = [colour](SushiSprite* gem) {
        return gem->getImgIndex() != colour && gem->getImgIndex() != GemColour::Attack;
    };
    takeRandom(allOf(table), n, isOther, [=, this](SushiSprite* gem) { turnInto(gem, colour, true); });
}

void Skill::allChangeColor(int from, int to, SushiSprite** gems) {
    forEachGem(gems, [&](SushiSprite* gem) {
        if (gem->getImgIndex() == from) turnInto(gem, to, logicStage == Logic::Recolour);
    });
}

// --- Removal

void Skill::markForRemoval(SushiSprite* gem) {
    const bool explodes = logicStage >= Logic::ClearGems && logicStage <= Logic::BurnGems;
    gem->setIsNeedRemove(true);
    if (explodes) gem->setIsExplode(true);
}

void Skill::randomBaoT(int n) {
    randomBaoT(n, allOf(table));
}

void Skill::randomBaoT(int n, Gems among) {
    auto take = [this](SushiSprite* gem) {
        gem->setIsNeedRemove(true);
        if (logicStage == Logic::ClearGems) gem->setIsExplode(true);
    };
    if (n < static_cast<int>(among.size())) return takeRandom(among, n, std::not_fn(isMarked), take);
    for (SushiSprite* gem : among) {
        if (gem) take(gem);
    }
}

void Skill::randomBaoAroundT(int n) {
    createRandomArray(n);
    for (SushiSprite* gem : cellArray) removeTargetStageCell(gem, GemGroup::WithNeighbours);
}

void Skill::randomBaoAroundT(int n, Gems among) {
    const int group = logicValue(0);
    if (group == GemGroup::AnyColour) return randomBaoAroundT(number(0));
    if (group > GemColour::Attack) return;
    createTargetColorCellArray(group);
    for (size_t i = 0; i < among.size() && static_cast<int>(i) < n; ++i)
        removeTargetStageCell(among[i], GemGroup::WithNeighbours);
}

// Burned gems give no energy.
void Skill::removeAllTargetColorCell(int colour) {
    createTargetColorCellArray(colour);
    for (SushiSprite* gem : cellArray) {
        markForRemoval(gem);
        if (logicStage == Logic::BurnGems) gem->isCountable = false;
    }
}

// Removes the gem and, depending on `mode` (a `GemGroup`), its row, its column or its neighbours.
void Skill::removeTargetStageCell(SushiSprite* gem, int mode) {
    if (!gem) return;
    markForRemoval(gem);
    Gems others;
    if (mode == GemGroup::WithNeighbours) {
        getAroundCell(others, gem);
    } else if (mode >= GemGroup::PickedRow && mode <= GemGroup::PickedRowAndColumn) {
        forEachGem(table, [&](SushiSprite* other) {
            const bool inRow = mode != GemGroup::PickedColumn && other->getRow() == gem->getRow();
            const bool inColumn = mode != GemGroup::PickedRow && other->getCol() == gem->getCol();
            if (inRow || inColumn) others.push_back(other);
        });
    }
    for (SushiSprite* other : others) {
        markForRemoval(other);
        if (logicStage == Logic::BurnGems) other->isCountable = false;
        if (logicStage == Logic::BombGems && mode == GemGroup::WithNeighbours) other->isReducedTally = true;
    }
}

// --- Locks

void Skill::lockSameCell(int colour) {
    forEachGem(table, [&](SushiSprite* gem) {
        if (gem->getImgIndex() != colour) return;
        gem->isLock = true;
        gem->updateIMG();
    });
}

void Skill::lockSameCellExceptAttack(int colour) {
    lockSameCell(colour);
    if (colour != GemColour::Attack) lockSameCell(GemColour::Attack);
}

void Skill::lockTargetOtherCell(int colour) {
    forEachGem(table, [&](SushiSprite* gem) {
        if (gem->getImgIndex() == colour) return;
        gem->isLock = true;
        gem->updateIMG();
    });
}
