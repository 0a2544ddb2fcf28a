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

// How the board logics choose gems, and what they do to each.

namespace {

constexpr int wholeRow = 9, wholeColumn = 10, wholeCross = 11, neighbours = 99;

bool explodesWith(int logic) {
    return logic >= Logic::ClearGems && logic <= Logic::BurnGems;
}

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

// Draws until `n` fitting gems are taken or none is left. `take` must make a gem unfit.
template <class Fits, class Take>
void takeRandom(const Skill::Gems& gems, int n, Fits fits, Take take) {
    auto fitting =
        std::count_if(gems.begin(), gems.end(), [&](SushiSprite* gem) { return gem && fits(gem); });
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
    return SkillManage::draw(0, 5);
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
        return gem->getImgIndex() != GemColour::Attack && gem->getImgIndex() != colour &&
               std::find(cellArray.begin(), cellArray.end(), gem) == cellArray.end();
    };
    takeRandom(allOf(table), n, isFree, [&](SushiSprite* gem) { cellArray.emplace_back(gem); });
}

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
    createRandomArrayExceptColor(buffed(0), colour);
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

// --- Marks for removal

void Skill::mark(SushiSprite* gem, bool explodes) {
    gem->setIsNeedRemove(true);
    if (explodes) gem->setIsExplode(true);
}

void Skill::randomBaoT(int n) {
    randomBaoT(n, allOf(table));
}

void Skill::randomBaoT(int n, Gems among) {
    auto take = [this](SushiSprite* gem) { mark(gem, logicStage == Logic::ClearGems); };
    if (n < static_cast<int>(among.size())) return takeRandom(among, n, std::not_fn(isMarked), take);
    for (SushiSprite* gem : among) {
        if (gem) take(gem);
    }
}

void Skill::randomBaoAroundT(int n) {
    createRandomArray(n);
    for (SushiSprite* gem : cellArray) removeTargetStageCell(gem, neighbours);
}

void Skill::randomBaoAroundT(int n, Gems among) {
    if (logicValue(0) == 7) return randomBaoAroundT(number(0));
    if (logicValue(0) > GemColour::Attack) return;
    createTargetColorCellArray(logicValue(0));
    for (size_t i = 0; i < among.size() && static_cast<int>(i) < n; ++i)
        removeTargetStageCell(among[i], neighbours);
}

void Skill::removeAllTargetColorCell(int colour) {
    createTargetColorCellArray(colour);
    for (SushiSprite* gem : cellArray) {
        mark(gem, explodesWith(logicStage));
        if (logicStage == Logic::BurnGems) gem->isCountable = false;
    }
}

void Skill::removeTargetStageCell(SushiSprite* gem, int mode) {
    if (!gem) return;
    mark(gem, explodesWith(logicStage));
    Gems others;
    if (mode == neighbours) {
        getAroundCell(others, gem);
    } else if (mode >= wholeRow && mode <= wholeCross) {
        forEachGem(table, [&](SushiSprite* other) {
            const bool inRow = mode != wholeColumn && other->getRow() == gem->getRow();
            const bool inColumn = mode != wholeRow && other->getCol() == gem->getCol();
            if (inRow || inColumn) others.push_back(other);
        });
    }
    for (SushiSprite* other : others) {
        mark(other, explodesWith(logicStage));
        if (logicStage == Logic::BurnGems) other->isCountable = false;
        if (logicStage == Logic::BombGems && mode == neighbours) other->isReducedTally = true;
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
