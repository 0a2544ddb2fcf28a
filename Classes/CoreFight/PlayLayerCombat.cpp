#include <algorithm>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/Formula.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/ShakeAction.h"
#include "engine/base/NotificationCenter.h"

// Cleared attack gems: the first card of the acting side attacks, and the cards are redrawn.

namespace {

constexpr int gemsOfPlainAttack = 3;  // each attack gem above this adds 1 damage

// The first card, or the second one if the first has fallen.
CardSprite* frontCard(Army* army) {
    const auto& cards = army->cards;
    return cards[0]->isLive || cards.size() < 2 ? cards[0] : cards[1];
}

}  // namespace

void PlayLayer::aotoChange(FightMessage* tally) {
    auto* skills = SkillManage::getInstance();
    const RefPtr<Army> enemyArmy = enemyMaster->army;
    if (!ownArmy || !enemyArmy || ownArmy->cards.empty() || enemyArmy->cards.empty()) return;
    const int gems = tally->counts[GemColour::Attack];

    const bool isEventSkill = skills->isUseSkill;
    skills->isUseSkill = false;
    if (isEventSkill && !skills->useSkillCard) return;
    const bool isOwn =
        isEventSkill ? skills->useSkillCard->isOnOwnSide() : CGameData::getInstance()->isMyTurn;
    CardSprite* striker = (isOwn ? ownArmy : enemyArmy)->cards[0];
    CardSprite* target =
        isEventSkill ? frontCard(isOwn ? enemyArmy : ownArmy) : getNormalhurtTargetCard(!isOwn);

    // Gems that a skill has cleared deal 1 damage each. All others let the first card attack.
    const bool wereClearedBySkill = skills->isSkillEnd;
    if (wereClearedBySkill) {
        if (!skills->isNoGainRemove) {
            target->attacker = striker;
            target->isSkillHurt = false;
            Formula::getInstance()->hurt_normalF(gems, target);
            post("cmd_dishurt", target);
        }
    } else if (striker->isCanAttack) {
        target->attacker = striker;
        target->isSkillHurt = false;
        Formula::getInstance()->hurt_normalF(striker, target, gems - gemsOfPlainAttack);
        action_CardFight(striker, target);
    }
    if (striker->isWrap) striker->runAction(ShakeAction::create(0.5f, 4, 4));
}

CardSprite* PlayLayer::getNormalhurtTargetCard(bool ownSide) {
    Army* army = ownSide ? ownArmy : enemyMaster->army;
    for (CardSprite* card : army->cards) {
        if (card->isSignHero) return card;
    }
    return frontCard(army);
}

void PlayLayer::action_CardFight(CardSprite* attacker, CardSprite* target) {
    SkillEffectManager::getInstance()->createEffect(attacker, target, false, ownArmy);
    constexpr int hit = 3;  // the type of the animation step that shows the damage
    const auto& steps = attacker->attackEffectArray;
    const bool isShown = std::any_of(steps.begin(), steps.end(),
                                     [](const SkillEffectData* step) { return step && step->type == hit; });
    if (!isShown) post("cmd_dishurt", target);
}

void PlayLayer::Sign_Hurt(Ref* object) {
    auto* card = static_cast<CardSprite*>(object);
    if (!card) return;
    if (card->currentHp <= 0) card->isLive = false;
    if (card->hurtNumArray.empty()) {  // there is no damage to show, but other values may have changed
        card->updateCardDataUI();
        if (!card->isLive && !card->isBeingHit() && !lesson().isStaged) post("cmd_fightremovedeadcard", card);
        return;
    }
    if (card->isOnOwnSide()) CGameData::getInstance()->hurtSign = true;
    DisplayHurtNum(card);
}

// --- Redrawing

void PlayLayer::refreshUI(Ref*) {
    updateALLUI();
}

void PlayLayer::refreshUIAndRemove(Ref*) {
    isChainCheckOn = true;
    // In a duel, all gems that one command marks are cleared together in the next tick, on both devices.
    if (!CGameData::getInstance()->isRealPvp || !holdMarkedGems()) removeSushi();
    isInputLocked = false;
}

void PlayLayer::refreshCardSpriteUI(Ref* card) {
    if (card) static_cast<CardSprite*>(card)->updateCardDataUI();
}

void PlayLayer::updateALLUI() {
    if (ownArmy) ownArmy->updateALLCardColor();
    if (enemyMaster && enemyMaster->army) enemyMaster->army->updateALLCardColor();
    updateTableCell();
}
