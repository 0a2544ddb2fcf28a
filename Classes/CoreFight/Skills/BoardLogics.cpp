#include <algorithm>
#include <ranges>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/FightStatistics.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/Novice.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Numbers.h"

// Skill logics that recolour, clear, burn or bomb gems. Above each logic, examples show what the codes of its
// rows mean. Amount 0 is always the number of gems.

namespace {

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

}  // namespace

// --- New colours

// Code 0 is the old colour, code 1 the new one:
//
//     Green, Brown, Some           6 green gems turn brown
//     Blue, Red, All               all blue gems turn red
//     Blue, AnyColour, All         all blue gems take a colour of the picked card
//     AnyColour, Purple, All       all gems with the colour of the picked gem turn purple
//     Blue, Red, Picked            the picked blue gem turns red
//     -1, AnyColour, Picked        9 random gems take a colour of the picked card
void logics::recolour(const Cast& cast) {
    Skill& row = cast.row;
    int from = cast.code(0), into = cast.code(1);
    const auto [card, gem] = cast.pick;
    FightStatistics::getInstance()->changedNum = 0;
    switch (cast.code<GemChoice::Value>(2)) {
        case GemChoice::All:
            if (from == GemGroup::AnyColour) {
                from = gem ? gem->getImgIndex() : board::none;
            } else if (into == GemGroup::AnyColour) {
                into = card ? row.getTargetColor(card) : gem ? gem->getImgIndex() : board::none;
            }
            if (from != board::none && into != board::none) row.allChangeColor(from, into);
            return;
        case GemChoice::Some: {
            Skill::Gems gems = row.createTargetColorCellArray(from);
            row.createRomTempArray(gems);
            for (SushiSprite* one : gems | std::views::take(std::max(cast.amount(0), 0)))
                row.turnInto(one, into);
            return;
        }
        case GemChoice::Picked:
            if (card) row.createRomChangeArray(row.getTargetColor(card));
            if (gem && into >= 0 && into <= GemColour::Attack) row.turnInto(gem, into);
            return;
    }
}

// Code 1 is the new colour:
//
//     -1, Purple          8 random gems turn purple
//     -1, AnyColour       8 random gems take a colour of the picked card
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
    row.createRomChangeArray(colour);
}

// --- Removed gems

namespace {

void removeUnpicked(const Cast& cast) {
    Skill& row = cast.row;
    const int group = cast.code(0), which = cast.code(1), n = cast.amountWithCount(0);
    const bool isAnyColour = group == GemGroup::AnyColour;
    if (which == GemChoice::All && isAnyColour) {
        for (SushiSprite* gem : row.createRandomArray(n)) row.markDrawnGem(gem);
    } else if (which == GemChoice::All) {
        row.removeAllTargetColorCell(group);
    } else if (which == GemChoice::Some && isAnyColour) {
        row.randomBaoT(n);
    } else if (which == GemChoice::Some) {
        row.randomBaoT(n, row.createTargetColorCellArray(group));
    }
}

void removePicked(const Cast& cast) {
    Skill& row = cast.row;
    const auto [card, gem] = cast.pick;
    const int group = cast.code(0), which = cast.code(1);
    if (group == GemGroup::ColourOfPickedCard) {
        if (card) row.removeAllTargetColorCell(row.getTargetColor(card));
    } else if (gem && which == GemChoice::Picked) {
        row.markForRemoval(gem);
    } else if (gem && group < GemColour::energies) {
        row.removeAllTargetColorCell(gem->getImgIndex());
    } else {
        row.removeTargetStageCell(gem, group);
    }
}

}  // namespace

// Code 0 is a colour or a `GemGroup`:
//
//     Blue, All                   all blue gems
//     Blue, Some                  6 blue gems
//     AnyColour, Some             10 random gems
//     AnyColour, All              10 random gems, but no attack gems
//
// If the player picks a card or a gem:
//
//     AnyColour, Picked           the picked gem
//     PickedRow, All              its row
//     ColourOfPickedCard, All     all gems of one of the card's colours
void logics::clearGems(const Cast& cast) {
    if (cast.row.wantsPick()) {
        removePicked(cast);
    } else {
        shake(5, 3);
        removeUnpicked(cast);
    }
    cast.row.createFightStatistics();
}

// The same codes. Burned gems give no energy.
void logics::burnGems(const Cast& cast) {
    if (cast.row.wantsPick()) {
        removePicked(cast);
    } else {
        removeUnpicked(cast);
        SkillManage::getInstance()->isNoGainRemove = true;
    }
    cast.row.createFightStatistics();
}

// Bombs clear gems together with their neighbours:
//
//     Blue, All                   all blue gems
//     Blue, Some                  the first 2 blue gems
//     AnyColour, All              all gems of a random colour
//     AnyColour, Some             2 random gems
//     ColourOfPickedCard, All     all gems of one of the picked card's colours
//
// If the player picks a gem, only this gem explodes, whatever the codes are.
void logics::bombGems(const Cast& cast) {
    Skill& row = cast.row;
    const auto [card, gem] = cast.pick;
    const int group = cast.code(0), which = cast.code(1);
    auto bombColour = [&row](int colour) {
        const Skill::Gems gems = row.createTargetColorCellArray(colour);
        row.randomBaoAroundT(static_cast<int>(gems.size()), gems);
    };
    const bool isAnyColour = group == GemGroup::AnyColour;
    if (row.wantsPick() && group == GemGroup::ColourOfPickedCard) {
        if (card) bombColour(row.getTargetColor(card));
    } else if (row.wantsPick()) {
        row.removeTargetStageCell(gem, GemGroup::WithNeighbours);
    } else if (which == GemChoice::All) {
        bombColour(isAnyColour ? row.getrRandomColor() : group);
    } else if (which == GemChoice::Some && isAnyColour) {
        row.randomBaoAroundT(cast.amountWithCount(0));
    } else if (which == GemChoice::Some) {
        row.randomBaoAroundT(cast.amountWithCount(0), row.createTargetColorCellArray(group));
    }
    row.createFightStatistics();
    if (!row.wantsPick()) shake(5, 2);
}
