#include <algorithm>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Parse/CGameData.h"

// How a row of a skill chooses its target cards: it takes one or both sides (`TargetSide`), chooses among
// their cards (`CardChoice`) and drops those that do not pass its filters (`Selector`).
//
// The caster and the picked card are those of the manager, because a row can change them for the next ones.

namespace {

using Cards = std::vector<CardSprite*>;
using Targets = std::vector<WeakPtr<CardSprite>>;

void append(Cards& cards, const Army* army) {
    if (army) cards.insert(cards.end(), army->cards.begin(), army->cards.end());
}

// Fallen cards stay on the field until their death has been shown, but they are no targets any more.
bool isStanding(const CardSprite* card) {
    return card && card->isLive && card->currentHp > 0;
}

int strength(CardSprite* card) {
    return card->getCurrentHp(true) + card->getCurrentArror(true);
}

// Only `PickedAndRandom` can pass an empty list. Even then, it draws a random number, because both devices of
// a duel must draw equally often.
CardSprite* drawFrom(const Cards& cards) {
    const int drawn = SkillManage::draw(0, static_cast<int>(cards.size()) - 1);
    return cards.empty() ? nullptr : cards[static_cast<size_t>(drawn)];
}

bool contains(const Targets& list, const CardSprite* card) {
    return std::ranges::any_of(list, [card](CardSprite* one) { return one == card; });
}

}  // namespace

// --- The targets of a row

void Skill::createSelectCSArray(bool advanceGroup) {
    const auto* manager = SkillManage::getInstance();
    chooseTargets();
    const bool isForCaster = selectValue(Selector::Choice) == CardChoice::Caster;
    if (manager->hasShareTarget && !isForCaster) {
        const Targets own = tempcsArray;
        tempcsArray = manager->targetCSArray;
        // A shuffle includes the shared targets and those of its own row.
        if (logicStage == Logic::ChangePlaces) tempcsArray.insert(tempcsArray.end(), own.begin(), own.end());
    }

    noteTargetsOnCaster();

    // Real cards have ids like "7_card". An id that starts with "card" belongs to a placeholder.
    std::erase_if(tempcsArray, [](const WeakPtr<CardSprite>& card) {
        return !isStanding(card) || card->id.starts_with("card");
    });

    // The animation of the skill plays on these cards.
    auto* effects = SkillEffectManager::getInstance();
    Targets shown;
    for (CardSprite* card : tempcsArray) {
        if (isRepeatTarget && contains(shown, card)) continue;
        shown.emplace_back(card);
        effects->addTargetCardSprite(card);
    }
    if (advanceGroup) effects->targetArrayChange();
}

void Skill::chooseTargets() {
    const auto* manager = SkillManage::getInstance();
    CardSprite *caster = manager->haveCardSprite, *picked = manager->twoclickCardSprite;
    tempcsArray.clear();
    isRepeatTarget = false;
    if (logicStage == Logic::SwapValues) {
        enum Between : int { CasterAlone, CasterAndPicked, PickedAlone };
        const int between = logicValue(2);
        if (between == CasterAlone || between == CasterAndPicked) tempcsArray.emplace_back(caster);
        if (between == PickedAlone || between == CasterAndPicked) tempcsArray.emplace_back(picked);
    } else if (skillLogic(logicStage).is(SkillLogic::ChoosesCards) || logicStage == Logic::CountForOthers) {
        const bool own = isOwnActing();
        selectTarget(own ? myArmy : enemyArmy, own ? enemyArmy : myArmy);
    }
}

// The side that casts. Skills that follow an event run in the turn of either side, so for them it is the side
// of their card, even if that card has left its army.
bool Skill::isOwnActing() const {
    const auto* manager = SkillManage::getInstance();
    if (manager->isUseSkill && manager->useSkillCard) return manager->useSkillCard->isOnOwnSide();
    return CGameData::getInstance()->isMyTurn;
}

void Skill::selectTarget(Army* own, Army* other) {
    isRepeatTarget = selectValue(Selector::Choice) == CardChoice::RandomWithRepeats;
    const int sides = selectValue(Selector::Side);
    Cards candidates;
    if (sides == TargetSide::Friends || sides == TargetSide::Both) append(candidates, own);
    if (sides == TargetSide::Enemies || sides == TargetSide::Both) append(candidates, other);
    std::erase_if(candidates, [](CardSprite* card) { return !isStanding(card); });
    Cards chosen = chooseFrom(candidates, sides == TargetSide::Friends ? own : other);
    std::erase(chosen, nullptr);
    dropUnfit(chosen);
    tempcsArray.assign(chosen.begin(), chosen.end());
}

std::vector<CardSprite*> Skill::chooseFrom(const std::vector<CardSprite*>& candidates, Army* side) {
    const auto* manager = SkillManage::getInstance();
    CardSprite *picked = manager->twoclickCardSprite, *caster = manager->haveCardSprite;
    auto beside = [this](const CardSprite* card, int step) {
        Army* army = card ? armyOf(card) : nullptr;
        return army ? army->getTargetArrayID(card->arrayID + step) : nullptr;
    };
    auto isWeaker = [](CardSprite* a, CardSprite* b) { return strength(a) < strength(b); };
    const bool isEmpty = candidates.empty();
    switch (selectValue(Selector::Choice)) {
        case CardChoice::Everybody: return candidates;
        case CardChoice::Picked: return {picked};
        case CardChoice::Caster: return {caster};
        case CardChoice::Random: return drawSome(candidates);
        case CardChoice::First: return {isEmpty ? nullptr : candidates.front()};
        case CardChoice::Last: return {isEmpty ? nullptr : candidates.back()};
        case CardChoice::PickedAndNeighbours: return {picked, beside(picked, -1), beside(picked, 1)};
        case CardChoice::PickedAndRandom: {
            Cards others = candidates;
            std::erase(others, picked);
            return {picked, drawFrom(others)};
        }
        case CardChoice::PickedAndSlot: {
            const int slot = number(0) - 1;  // the table counts from 1
            return {picked, side ? side->getTargetArrayID(slot, candidates) : nullptr};
        }
        case CardChoice::Weakest:
            return {isEmpty ? nullptr : *std::ranges::min_element(candidates, isWeaker)};
        case CardChoice::Strongest:
            return {isEmpty ? nullptr : *std::ranges::max_element(candidates, isWeaker)};
        case CardChoice::RandomWithRepeats: return drawSingleHits(candidates);
        case CardChoice::CastersNeighbours: return {beside(caster, -1), beside(caster, 1)};
        default: return {};
    }
}

// Amount 1 is the number of cards.
std::vector<CardSprite*> Skill::drawSome(std::vector<CardSprite*> candidates) const {
    Cards chosen;
    while (!candidates.empty() && static_cast<int>(chosen.size()) < number(1)) {
        chosen.push_back(drawFrom(candidates));
        std::erase(candidates, chosen.back());
    }
    return chosen;
}

// Amount 0 is the number of hits. The list has one entry for each of them.
std::vector<CardSprite*> Skill::drawSingleHits(const std::vector<CardSprite*>& candidates) const {
    if (candidates.empty()) return {};
    constexpr int mostHits = 200;  // each hit is shown
    Cards chosen;
    for (int hits = std::min(numberWithCount(0), mostHits); hits > 0; --hits)
        chosen.push_back(drawFrom(candidates));
    for (CardSprite* card : candidates) card->initCurrentStrong();
    for (CardSprite* card : chosen) card->currentStrong = std::max(card->currentStrong - 1, 0);
    return chosen;
}

void Skill::dropUnfit(std::vector<CardSprite*>& cards) {
    constexpr int off = -1;
    auto keep = [&](Selector::Place filter, auto fits) {
        const int value = selectValue(filter);
        if (value != off) std::erase_if(cards, [&](CardSprite* card) { return !fits(card, value); });
    };
    keep(Selector::RaceFilter, [](CardSprite* card, int race) { return card->race == race; });
    keep(Selector::ColourFilter, [](CardSprite* card, int colour) { return card->ISHaveType(colour); });
    keep(Selector::CampFilter, [](CardSprite* card, int camp) { return card->camp == camp; });
    keep(Selector::StatusFilter,
         [](CardSprite* card, int status) { return card->IShaveTargetDebuff(status); });
    keep(Selector::AttackTypeFilter, [](CardSprite* card, int type) { return card->attack_type == type; });
    keep(Selector::AttackAnimationFilter,
         [](CardSprite* card, int isNeeded) { return isNeeded == 0 || !card->attack_ani.empty(); });
    keep(Selector::NotCaster,
         [](CardSprite* card, int) { return card != SkillManage::getInstance()->haveCardSprite; });
}

// --- For apps that use the game as a library

void Skill::syntempcsArray(const std::vector<CardSprite*>& cards) {
    tempcsArray.assign(cards.begin(), cards.end());
}

void Skill::noteTargetsOnCaster() {
    switch (logicStage) {
        case Logic::Damage:
        case Logic::Lower:
        case Logic::AddStatus:
        case Logic::Drain: return addEffectFormTargetArray(true);
        case Logic::Cleanse:
        case Logic::Heal:
        case Logic::Raise: return addEffectFormTargetArray(false);
        default: return;
    }
}

void Skill::addEffectFormTargetArray(bool first) {
    if (!haveCardSprite) return;
    Targets& list = first ? haveCardSprite->effectTargetArray : haveCardSprite->effectTargetArray2;
    for (CardSprite* card : tempcsArray) {
        if (card && !contains(list, card)) list.emplace_back(card);
    }
}
