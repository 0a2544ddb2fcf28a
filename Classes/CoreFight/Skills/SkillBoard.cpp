#include <algorithm>
#include <array>
#include <functional>
#include <ranges>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/FightStatistics.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Numbers.h"

// How a row of the skill table chooses gems, recolours them and marks them for removal.

namespace {

// All gems of the board for which `fits` returns true, row by row.
template <class Fits>
Skill::Gems gemsThat(SushiSprite** table, Fits fits) {
    Skill::Gems gems;
    if (!table) return gems;
    std::copy_if(table, table + board::cells, std::back_inserter(gems),
                 [&](SushiSprite* gem) { return gem && fits(gem); });
    return gems;
}

// Draws `n` different gems that fit, or all of them if there are fewer. If a drawn gem does not fit, it draws
// again. Do not change this, because all devices in a duel must draw equally often.
template <class Fits>
Skill::Gems drawGems(const Skill::Gems& among, int n, Fits fits) {
    const auto isFitting = [&](SushiSprite* gem) { return gem && fits(gem); };
    const int wanted = std::min(n, static_cast<int>(std::ranges::count_if(among, isFitting)));
    Skill::Gems drawn;
    // In a duel, `canDraw` returns false if the other device has sent no more random numbers.
    while (static_cast<int>(drawn.size()) < wanted && SkillManage::getInstance()->canDraw()) {
        const int last = static_cast<int>(among.size()) - 1;
        SushiSprite* gem = among[static_cast<size_t>(SkillManage::draw(0, last))];
        const bool isNew = std::ranges::find(drawn, gem) == drawn.end();
        if (isNew && isFitting(gem)) drawn.push_back(gem);
    }
    return drawn;
}

Skill::Gems wholeBoard(SushiSprite** table) {
    return table ? Skill::Gems(table, table + board::cells) : Skill::Gems();
}

bool isUnmarked(SushiSprite* gem) {
    return !gem->getIsNeedRemove();
}

void lock(const Skill::Gems& gems) {
    for (SushiSprite* gem : gems) {
        gem->isLock = true;
        gem->updateIMG();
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

// --- Choosing

// Returns the gems, and stores them in `cellArray` for apps that use the game as a library.
Skill::Gems Skill::remember(Gems gems) {
    cellArray.assign(gems.begin(), gems.end());
    return gems;
}

int Skill::getrRandomColor() {
    return SkillManage::draw(0, GemColour::energies - 1);
}

int Skill::getTargetColor(CardSprite* card) {
    if (!card || card->type.empty()) return board::none;
    return card->type[static_cast<size_t>(SkillManage::draw(0, static_cast<int>(card->type.size()) - 1))];
}

Skill::Gems Skill::createTargetColorCellArray(int colour) {
    return remember(gemsThat(table, [colour](SushiSprite* gem) { return gem->getImgIndex() == colour; }));
}

// Despite its name, this includes the attack gems.
Skill::Gems Skill::createTargetColorExceptAttackCellArray(int colour) {
    return remember(gemsThat(table, [colour](SushiSprite* gem) {
        return gem->getImgIndex() == colour || gem->getImgIndex() == GemColour::Attack;
    }));
}

// The next two functions never choose attack gems.
Skill::Gems Skill::createRandomArray(int n) {
    return createRandomArrayExceptColor(n, board::none);
}

Skill::Gems Skill::createRandomArrayExceptColor(int n, int colour) {
    return remember(drawGems(wholeBoard(table), n, [colour](SushiSprite* gem) {
        return gem->getImgIndex() != colour && gem->getImgIndex() != GemColour::Attack;
    }));
}

// Shuffles the gems. Keep the number of draws, because all devices in a duel must draw equally often.
void Skill::createRomTempArray(Gems& gems) {
    if (gems.empty()) return;
    for (int times = 0; times < 20; ++times) {
        const auto drawn = gems.begin() + SkillManage::draw(0, static_cast<int>(gems.size()) - 1);
        std::rotate(drawn, drawn + 1, gems.end());
    }
    cellArray.assign(gems.begin(), gems.end());
}

// --- New colours

void Skill::turnInto(SushiSprite* gem, int colour) {
    gem->ChangeBallEffectcy(gem->getImgIndex(), colour);
    gem->setImgIndex(colour);
    gem->updateIMG();
    ++FightStatistics::getInstance()->changedNum;
}

void Skill::allChangeColor(int from, int to) {
    for (SushiSprite* gem : createTargetColorCellArray(from)) turnInto(gem, to);
}

void Skill::createRomChangeArray(int colour) {
    const int amount = numberWithCount(0);
    for (SushiSprite* gem : createRandomArrayExceptColor(amount, colour)) turnInto(gem, colour);
}

// --- Removal

void Skill::markForRemoval(SushiSprite* gem) {
    gem->setIsNeedRemove(true);
    gem->setIsExplode(true);
    if (logicStage == Logic::BurnGems) gem->isCountable = false;  // burned gems give no energy
}

// If gems are drawn at random, they do not explode when they burn.
void Skill::markDrawnGem(SushiSprite* gem) {
    if (logicStage != Logic::BurnGems) return markForRemoval(gem);
    gem->setIsNeedRemove(true);
    gem->isCountable = false;
}

void Skill::randomBaoT(int n) {
    randomBaoT(n, wholeBoard(table));
}

void Skill::randomBaoT(int n, const Gems& among) {
    const bool takesAll = n >= static_cast<int>(among.size());  // without drawing random numbers
    for (SushiSprite* gem : takesAll ? among : drawGems(among, n, isUnmarked)) {
        if (gem) markDrawnGem(gem);
    }
}

void Skill::randomBaoAroundT(int n) {
    randomBaoAroundT(n, createRandomArray(n));
}

// Despite its name, this draws no gems, but takes the first `n`.
void Skill::randomBaoAroundT(int n, const Gems& among) {
    for (SushiSprite* gem : among | std::views::take(std::max(n, 0)))
        removeTargetStageCell(gem, GemGroup::WithNeighbours);
}

void Skill::removeAllTargetColorCell(int colour) {
    for (SushiSprite* gem : createTargetColorCellArray(colour)) markForRemoval(gem);
}

void Skill::removeTargetStageCell(SushiSprite* gem, int group) {
    if (!gem) return;
    markForRemoval(gem);
    Gems others;
    if (group == GemGroup::WithNeighbours) getAroundCell(others, gem);
    if (group >= GemGroup::PickedRow && group <= GemGroup::PickedRowAndColumn) {
        others = gemsThat(table, [=](SushiSprite* other) {
            const bool inRow = group != GemGroup::PickedColumn && other->getRow() == gem->getRow();
            const bool inColumn = group != GemGroup::PickedRow && other->getCol() == gem->getCol();
            return inRow || inColumn;
        });
    }
    for (SushiSprite* other : others) {
        markForRemoval(other);
        if (group == GemGroup::WithNeighbours) other->isReducedTally = true;  // bombs give less energy
    }
}

// --- Locks

void Skill::lockSameCell(int colour) {
    lock(createTargetColorCellArray(colour));
}

void Skill::lockSameCellExceptAttack(int colour) {
    lock(createTargetColorExceptAttackCellArray(colour));
}

void Skill::lockTargetOtherCell(int colour) {
    lock(gemsThat(table, [colour](SushiSprite* gem) { return gem->getImgIndex() != colour; }));
}
