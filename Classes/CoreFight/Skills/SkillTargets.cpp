#include <algorithm>
#include <utility>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Parse/CGameData.h"

// How a row chooses its target cards.

namespace {

// How a row chooses among the cards of a side.
enum Choice {
    Everybody,
    Picked,
    Caster,
    AtRandom,
    First,
    Last,
    PickedAndNeighbours,
    PickedAndRandom,
    PickedAndSlot,
    Weakest,
    Strongest,
    AtRandomWithRepeats,
    Neighbours
};

using Cards = std::vector<CardSprite*>;
using Targets = std::vector<WeakPtr<CardSprite>>;

void append(Cards& cards, const Army* army) {
    if (army) cards.insert(cards.end(), army->cards.begin(), army->cards.end());
}

// Who is down stays down until its death has been shown, but is no target any more.
bool isStanding(const CardSprite* card) {
    return card && card->isLive && card->currentHp > 0;
}

int strength(CardSprite* card) {
    return card->getCurrentHp(true) + card->getCurrentArror(true);
}

// Every draw counts, also one among nobody: both devices of a duel make the same.
CardSprite* drawFrom(const Cards& cards) {
    const int drawn = SkillManage::draw(0, static_cast<int>(cards.size()) - 1);
    return cards.empty() ? nullptr : cards[static_cast<size_t>(drawn)];
}

bool contains(const Targets& list, const CardSprite* card) {
    return std::any_of(list.begin(), list.end(), [card](CardSprite* one) { return one == card; });
}

}  // namespace

// Late skills run in anybody's turn: then the side is that of their card, which may have left its army.
bool Skill::isOwnActing() const {
    auto* manager = SkillManage::getInstance();
    if (manager->isUseSkill && manager->useSkillCard) return manager->useSkillCard->isOnOwnSide();
    return CGameData::getInstance()->isMyTurn;
}

void Skill::chooseTargets() {
    auto* manager = SkillManage::getInstance();
    isRepeatTarget = false;
    tempcsArray.clear();
    const int how = logicValue(1), between = logicValue(2);
    switch (logicStage) {
        case Logic::SwapValues:
            if (between == 0 || between == 1) tempcsArray.emplace_back(manager->haveCardSprite);
            if (between == 1 || between == 2) tempcsArray.emplace_back(manager->twoclickCardSprite);
            break;
        case Logic::InstallTrigger:
            if (how == 1 || how == 5 || how == 8) tempcsArray.emplace_back(manager->haveCardSprite);
            if (how == 2) tempcsArray.emplace_back(manager->twoclickCardSprite);
            if (how == 4) {
                Cards all;
                append(all, myArmy);
                append(all, enemyArmy);
                tempcsArray.assign(all.begin(), all.end());
            }
            break;
        default:
            if (!skillLogic(logicStage).is(SkillLogic::ChoosesCards) && logicStage != Logic::CountForOthers)
                break;
            const bool own = isOwnActing();
            selectTarget(own ? myArmy : enemyArmy, own ? enemyArmy : myArmy);
    }
}

void Skill::createSelectCSArray(bool advanceGroup) {
    auto* manager = SkillManage::getInstance();
    auto* effects = SkillEffectManager::getInstance();
    chooseTargets();
    if (manager->hasShareTarget && selectValue(1) != Caster) {
        const Targets own = std::exchange(tempcsArray, manager->targetCSArray);
        if (logicStage == Logic::ChangePlaces) tempcsArray.insert(tempcsArray.end(), own.begin(), own.end());
    }

    switch (logicStage) {
        case Logic::Damage:
        case Logic::Lower:
        case Logic::AddStatus:
        case Logic::Drain: addEffectFormTargetArray(true); break;
        case Logic::Cleanse:
        case Logic::Heal:
        case Logic::Raise: addEffectFormTargetArray(false); break;
        default: break;
    }
    // Ids are a number and "_card". One that begins with the word has no row in the table: a stand-in.
    std::erase_if(tempcsArray, [](const WeakPtr<CardSprite>& card) {
        return !isStanding(card) || card->id.compare(0, 4, "card") == 0;
    });

    Targets shown;
    for (CardSprite* card : tempcsArray) {
        if (isRepeatTarget && contains(shown, card)) continue;
        shown.emplace_back(card);
        effects->addTargetCardSprite(card);
    }
    if (advanceGroup) effects->targetArrayChange();
}

void Skill::selectTarget(Army* own, Army* other) {
    const int sides = selectValue(0);
    Cards candidates;
    if (sides == 0 || sides == 2) append(candidates, own);
    if (sides == 1 || sides == 2) append(candidates, other);
    std::erase_if(candidates, [](CardSprite* card) { return !isStanding(card); });
    Cards chosen = chooseFrom(candidates, sides == 0 ? own : other);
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

    isRepeatTarget = false;
    switch (selectValue(1)) {
        case Everybody: return candidates;
        case Picked: return {picked};
        case Caster: return {caster};
        case AtRandom: {
            Cards chosen, others = candidates;
            while (!others.empty() && static_cast<int>(chosen.size()) < number(1)) {
                chosen.push_back(drawFrom(others));
                std::erase(others, chosen.back());
            }
            return chosen;
        }
        case PickedAndNeighbours: return {picked, beside(picked, -1), beside(picked, 1)};
        case PickedAndRandom: {
            Cards others = candidates;
            std::erase(others, picked);
            return {picked, drawFrom(others)};
        }
        case PickedAndSlot:
            return {picked, side ? side->getTargetArrayID(number(0) - 1, candidates) : nullptr};
        case AtRandomWithRepeats: {
            Cards chosen;
            isRepeatTarget = true;
            constexpr int most = 200;  // each is drawn, and seen
            for (int shots = std::min(buffed(0), most); shots > 0 && !candidates.empty(); --shots)
                chosen.push_back(drawFrom(candidates));
            for (CardSprite* card : candidates) card->initCurrentStrong();
            for (CardSprite* card : chosen) card->currentStrong = std::max(card->currentStrong - 1, 0);
            return chosen;
        }
        case Neighbours: return {beside(caster, -1), beside(caster, 1)};
        default: break;
    }
    if (candidates.empty()) return {};
    auto isWeaker = [](CardSprite* a, CardSprite* b) { return strength(a) < strength(b); };
    switch (selectValue(1)) {
        case First: return {candidates.front()};
        case Last: return {candidates.back()};
        case Weakest: return {*std::min_element(candidates.begin(), candidates.end(), isWeaker)};
        case Strongest: return {*std::max_element(candidates.begin(), candidates.end(), isWeaker)};
        default: return {};
    }
}

void Skill::dropUnfit(std::vector<CardSprite*>& cards) {
    auto keep = [&](size_t filter, auto fits) {
        const int value = selectValue(filter);
        if (value != -1) std::erase_if(cards, [&](CardSprite* card) { return !fits(card, value); });
    };
    keep(2, [](CardSprite* card, int value) { return card->race == value; });
    keep(3, [](CardSprite* card, int value) { return card->ISHaveType(value); });
    keep(4, [](CardSprite* card, int value) { return card->camp == value; });
    keep(5, [](CardSprite* card, int value) { return card->IShaveTargetDebuff(value); });
    keep(6, [](CardSprite* card, int value) { return card->attack_type == value; });
    keep(7, [](CardSprite* card, int value) { return value == 0 || !card->attack_ani.empty(); });
    if (selectValue(8) == -1) return;
    auto caster = std::find(cards.begin(), cards.end(), SkillManage::getInstance()->haveCardSprite.get());
    if (caster != cards.end()) cards.erase(caster);
}

void Skill::addEffectFormTargetArray(bool first) {
    if (!haveCardSprite) return;
    Targets& list = first ? haveCardSprite->effectTargetArray : haveCardSprite->effectTargetArray2;
    for (CardSprite* card : tempcsArray) {
        if (card && !contains(list, card)) list.emplace_back(card);
    }
}

void Skill::syntempcsArray(const std::vector<CardSprite*>& cards) {
    tempcsArray.assign(cards.begin(), cards.end());
}

void Skill::ArrayOrder(std::vector<CardSprite*>* cards,
                       const std::function<bool(CardSprite*, CardSprite*)>& outOfOrder) {
    PlayLayer::ArrayOrder(cards, outOfOrder);
}
