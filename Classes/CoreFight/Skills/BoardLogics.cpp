#include <algorithm>
#include <ranges>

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

// Skill logics that recolour, clear, burn or bomb gems.

namespace {

void shake(float tenths, float strength) {
    Vec2 amplitude(tenths, strength);  // observers read it during the call
    post("cmd_shakealllayer", reinterpret_cast<Ref*>(&amplitude));
}

Skill::Gems chosenGems(const Skill& row) {
    return {row.cellArray.begin(), row.cellArray.end()};
}

// --- New colours

void recolourAll(const Cast& cast, int from, int into) {
    Skill& row = cast.row;
    if (from == GemGroup::AnyColour) {
        if (cast.pick.gem) row.allChangeColor(cast.pick.gem->getImgIndex(), into, row.table);
        return;
    }
    if (into == GemGroup::AnyColour) {
        if (!cast.pick.card && !cast.pick.gem) return;
        into = cast.pick.card ? row.getTargetColor(cast.pick.card) : cast.pick.gem->getImgIndex();
    }
    row.allChangeColor(from, into, row.table);
}

// If a card was picked, random gems take its colour.
void recolourPicked(const Cast& cast, int into) {
    Skill& row = cast.row;
    if (cast.pick.card) row.createRomChangeArray(row.getTargetColor(cast.pick.card));
    if (cast.pick.gem && into >= 0 && into <= GemColour::Attack) row.turnInto(cast.pick.gem, into, true);
}

void recolourSome(const Cast& cast, int from, int into) {
    Skill& row = cast.row;
    row.createTargetColorCellArray(from);
    row.createRomTempArray();  // shuffles them
    const Skill::Gems gems = chosenGems(row);
    const size_t wanted = static_cast<size_t>(std::max(cast.amount(0), 0));
    for (SushiSprite* gem : gems | std::views::take(wanted)) row.turnInto(gem, into, true);
}

// Some scripted battles recolour fixed gems. False in all other battles.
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

// --- Removed gems

// Burned gems give no energy.
void remove(SushiSprite* gem, int logic) {
    gem->setIsNeedRemove(true);
    if (logic == Logic::BurnGems) {
        gem->isCountable = false;
    } else {
        gem->setIsExplode(true);
    }
}

void clearWithoutPick(const Cast& cast) {
    Skill& row = cast.row;
    const int group = cast.code(0), which = cast.code(1);
    const bool isAnyColour = group == GemGroup::AnyColour;
    if (which == GemChoice::All && !isAnyColour) {
        row.removeAllTargetColorCell(group);
    } else if (which == GemChoice::All) {
        row.createRandomArray(cast.amountWithCount(0));
        for (SushiSprite* gem : row.cellArray) remove(gem, row.logicStage);
    } else if (which == GemChoice::Some && isAnyColour) {
        row.randomBaoT(cast.amountWithCount(0));
    } else if (which == GemChoice::Some) {
        row.createTargetColorCellArray(group);
        row.randomBaoT(cast.amountWithCount(0), chosenGems(row));
    }
}

// Clears a colour of the picked card, the picked gem alone, all gems of its colour, or its row and column.
void clearPicked(const Cast& cast) {
    Skill& row = cast.row;
    SushiSprite* gem = cast.pick.gem;
    const int group = cast.code(0), which = cast.code(1);
    if (group == GemGroup::ColourOfPickedCard) {
        if (cast.pick.card) row.removeAllTargetColorCell(row.getTargetColor(cast.pick.card));
    } else if (!gem) {
        return;
    } else if (which == GemChoice::Picked) {
        gem->setIsExplode(true);
        remove(gem, row.logicStage);
    } else if (group < GemColour::energies) {
        row.removeAllTargetColorCell(gem->getImgIndex());
    } else {
        row.removeTargetStageCell(gem, group);
    }
}

void bombColour(Skill& row, int colour) {
    row.createTargetColorCellArray(colour);
    for (SushiSprite* gem : chosenGems(row)) row.removeTargetStageCell(gem, GemGroup::WithNeighbours);
}

void bombWithoutPick(const Cast& cast) {
    Skill& row = cast.row;
    const int group = cast.code(0), which = cast.code(1);
    const bool isAnyColour = group == GemGroup::AnyColour;
    if (which == GemChoice::All) {
        bombColour(row, isAnyColour ? row.getrRandomColor() : group);
    } else if (which == GemChoice::Some && isAnyColour) {
        row.randomBaoAroundT(cast.amountWithCount(0));
    } else if (which == GemChoice::Some) {
        row.createTargetColorCellArray(group);
        row.randomBaoAroundT(cast.amountWithCount(0), chosenGems(row));
    }
}

void bombPicked(const Cast& cast) {
    Skill& row = cast.row;
    if (cast.code(0) != GemGroup::ColourOfPickedCard) {
        row.removeTargetStageCell(cast.pick.gem, GemGroup::WithNeighbours);
    } else if (cast.pick.card) {
        bombColour(row, row.getTargetColor(cast.pick.card));
    }
}

// Remembers the marked gems for rows that count bombed gems, too.
void countBombed(const Skill& row) {
    if (row.table) FightStatistics::getInstance()->createALLBomCell(row.table);
}

}  // namespace

void logics::recolour(const Cast& cast) {
    const int from = cast.code(0), into = cast.code(1);
    const auto which = cast.code<GemChoice::Value>(2);
    FightStatistics::getInstance()->changedNum = 0;
    switch (which) {
        case GemChoice::All: return recolourAll(cast, from, into);
        case GemChoice::Picked: return recolourPicked(cast, into);
        case GemChoice::Some: return recolourSome(cast, from, into);
    }
}

void logics::recolourRandom(const Cast& cast) {
    Skill& row = cast.row;
    int colour = cast.code(1);
    FightStatistics::getInstance()->changedNum = 0;
    if (colour == GemGroup::AnyColour) {
        colour = row.getTargetColor(cast.pick.card ? cast.pick.card : row.twoclickCardSprite.get());
    } else if (row.wantsPick()) {
        auto* manager = SkillManage::getInstance();
        manager->createBufNum();  // again, because the player has picked a card in the meantime
        row.buffData = manager->buffData;
    }
    if (colour < 0 || colour > GemColour::Attack || recolourScripted(row, colour)) return;
    row.recolourRandomGems(cast.amountWithCount(0), colour);
}

void logics::clearGems(const Cast& cast) {
    if (cast.row.wantsPick()) {
        clearPicked(cast);
        countBombed(cast.row);
        return cast.row.createFightStatistics();
    }
    shake(5, 3);
    clearWithoutPick(cast);
    cast.row.createFightStatistics();
}

void logics::burnGems(const Cast& cast) {
    if (cast.row.wantsPick()) {
        clearPicked(cast);
        countBombed(cast.row);
        return cast.row.createFightStatistics();
    }
    clearWithoutPick(cast);
    cast.row.createFightStatistics();
    SkillManage::getInstance()->isNoGainRemove = true;
}

void logics::bombGems(const Cast& cast) {
    if (cast.row.wantsPick()) {
        bombPicked(cast);
        countBombed(cast.row);
        return cast.row.createFightStatistics();
    }
    bombWithoutPick(cast);
    countBombed(cast.row);
    cast.row.createFightStatistics();
    shake(5, 2);
}
