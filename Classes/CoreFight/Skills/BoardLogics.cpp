
#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/FightStatistics.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Novice.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Numbers.h"
#include "engine/base/NotificationCenter.h"

namespace {

constexpr int openColour = 7;           // the colour comes from what was picked, or by chance
constexpr int cardInstead = 8;          // a colour of the picked card
constexpr int allOfThem = 0, some = 2;  // how many gems of a colour
constexpr int neighbours = 99;

void shake(float tenths, float strength) {
    Vec2 amplitude(tenths, strength);  // read during the call
    post("cmd_shakealllayer", reinterpret_cast<Ref*>(&amplitude));
}

Skill::Gems gemsOf(const Skill& row) {
    return {row.cellArray.begin(), row.cellArray.end()};
}

// In the scripted battles the same gems change every time.
bool recolourScripted(Skill& row, int colour) {
    const auto& cells = lesson().recoloured;
    for (const auto& [line, column] : cells) {
        SushiSprite* gem = row.getRowColCell(line, column);
        if (!gem) continue;
        gem->setImgIndex(colour);
        gem->updateIMG();
    }
    return !cells.empty();
}

void clearChosen(Skill& row) {
    const int colour = row.logicValue(0), n = row.buffed(0);
    if (row.logicValue(1) == allOfThem) {
        if (colour != openColour) return row.removeAllTargetColorCell(colour);
        row.createRandomArray(n);
        for (SushiSprite* gem : row.cellArray) {
            gem->setIsNeedRemove(true);
            if (row.logicStage == Logic::BurnGems) {
                gem->isCountable = false;
            } else {
                gem->setIsExplode(true);
            }
        }
    } else if (row.logicValue(1) == some) {
        if (colour == openColour) return row.randomBaoT(n);
        row.createTargetColorCellArray(colour);
        row.randomBaoT(n, gemsOf(row));
    }
}

// The picked gem alone, its colour, its lines, or a colour of the picked card.
void clearPicked(Skill& row, Pick pick) {
    const int mode = row.logicValue(0);
    if (mode == cardInstead) {
        if (pick.card) row.removeAllTargetColorCell(row.getTargetColor(pick.card));
    } else if (!pick.gem) {
        return;
    } else if (row.logicValue(1) == 1) {
        pick.gem->setIsNeedRemove(true);
        pick.gem->setIsExplode(true);
        if (row.logicStage == Logic::BurnGems) pick.gem->isCountable = false;
    } else if (mode <= 5) {
        row.removeAllTargetColorCell(pick.gem->getImgIndex());
    } else {
        row.removeTargetStageCell(pick.gem, mode);
    }
}

void countPicked(Skill& row) {
    if (row.table) FightStatistics::getInstance()->createALLBomCell(row.table);
    row.createFightStatistics();
}

void bombColour(Skill& row, int colour) {
    row.createTargetColorCellArray(colour);
    for (SushiSprite* gem : gemsOf(row)) row.removeTargetStageCell(gem, neighbours);
}

}  // namespace

void logics::recolour(Skill& row, Pick pick) {
    const int from = row.logicValue(0), to = row.logicValue(1);
    FightStatistics::getInstance()->changedNum = 0;
    switch (row.logicValue(2)) {
        case 0: {
            if (from == openColour) {
                if (pick.gem) row.allChangeColor(pick.gem->getImgIndex(), to, row.table);
            } else if (to != openColour) {
                row.allChangeColor(from, to, row.table);
            } else if (pick.card || pick.gem) {
                row.allChangeColor(from, pick.card ? row.getTargetColor(pick.card) : pick.gem->getImgIndex(),
                                   row.table);
            }
            break;
        }
        case 1: {
            if (pick.card) row.createRomChangeArray(row.getTargetColor(pick.card));
            if (pick.gem && to >= 0 && to <= GemColour::Attack) row.turnInto(pick.gem, to, true);
            break;
        }
        case 2: {
            row.createTargetColorCellArray(from);
            row.createRomTempArray();
            int left = row.number(0);
            for (SushiSprite* gem : gemsOf(row)) {
                if (left-- <= 0) break;
                row.turnInto(gem, to, true);
            }
            break;
        }
        default: break;
    }
}

void logics::recolourRandom(Skill& row, Pick pick) {
    int colour = row.logicValue(1);
    FightStatistics::getInstance()->changedNum = 0;
    if (colour == openColour) {
        colour = row.getTargetColor(pick.card ? pick.card : row.twoclickCardSprite.get());
    } else if (row.dothing == 1) {
        auto* manager = SkillManage::getInstance();
        manager->createBufNum();
        row.buffData = manager->buffData;
    }
    if (colour < 0 || colour > GemColour::Attack || recolourScripted(row, colour)) return;
    row.recolourRandomGems(row.buffed(0), colour);
}

void logics::clearGems(Skill& row, Pick pick) {
    if (row.dothing == 1) {
        clearPicked(row, pick);
        return countPicked(row);
    }
    shake(5, 3);
    clearChosen(row);
    row.createFightStatistics();
}

void logics::burnGems(Skill& row, Pick pick) {
    if (row.dothing == 1) {
        clearPicked(row, pick);
        return countPicked(row);
    }
    clearChosen(row);
    row.createFightStatistics();
    SkillManage::getInstance()->isNoGainRemove = true;
}

void logics::bombGems(Skill& row, Pick pick) {
    const int colour = row.logicValue(0);
    if (row.dothing == 1) {
        if (colour == cardInstead) {
            if (pick.card) bombColour(row, row.getTargetColor(pick.card));
        } else {
            row.removeTargetStageCell(pick.gem, neighbours);
        }
        return countPicked(row);
    }
    if (row.logicValue(1) == allOfThem) {
        bombColour(row, colour == openColour ? row.getrRandomColor() : colour);
    } else if (row.logicValue(1) == some) {
        const int n = row.buffed(0);
        if (colour == openColour) {
            row.randomBaoAroundT(n);
        } else {
            row.createTargetColorCellArray(colour);
            row.randomBaoAroundT(n, gemsOf(row));
        }
    }
    if (row.table) FightStatistics::getInstance()->createALLBomCell(row.table);
    row.createFightStatistics();
    shake(5, 2);
}
