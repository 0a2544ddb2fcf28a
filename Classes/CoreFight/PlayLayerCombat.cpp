#include <algorithm>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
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

// Attacks, which start when attack gems are cleared. Also redraws the cards after any kind of damage.

namespace {

// The first card, or the second one if the first is dying.
CardSprite* frontCard(const Army* army) {
    const auto& cards = army->cards;
    return cards[0]->isLive || cards.size() < 2 ? cards[0] : cards[1];
}

// If the target dies, its death runs other triggers depending on who killed it, and whether a skill did.
void markHit(CardSprite* attacker, CardSprite* target) {
    target->attacker = attacker;
    target->isSkillHurt = false;
}

}  // namespace

// Applies the attack gems in `tally`. Their effect depends on how they were cleared:
//
// - by a swap, or by falling gems: the first card of the acting side attacks;
// - by a skill (`isSkillEnd`): each gem deals 1 damage;
// - by a skill that burns gems (`isNoGainRemove`): nothing.
void PlayLayer::aotoChange(FightMessage* tally) {
    constexpr int gemsOfPlainAttack = 3;  // each further gem adds 1 damage, each missing one removes 1
    auto* skills = SkillManage::getInstance();
    const RefPtr<Army> enemyArmy = enemyMaster->army;
    if (!ownArmy || !enemyArmy || ownArmy->cards.empty() || enemyArmy->cards.empty()) return;

    // If an event skill has cleared the gems, the side of its card attacks, even in the turn of the other
    // side. This attack ignores cards that taunt.
    const bool isEventSkill = skills->isUseSkill;
    skills->isUseSkill = false;  // it attacks only once
    if (isEventSkill && !skills->useSkillCard) return;
    const bool isOwn =
        isEventSkill ? skills->useSkillCard->isOnOwnSide() : CGameData::getInstance()->isMyTurn;
    CardSprite* attacker = (isOwn ? ownArmy : enemyArmy)->cards[0];  // a dying card can still attack
    CardSprite* target =
        isEventSkill ? frontCard(isOwn ? enemyArmy : ownArmy) : getNormalhurtTargetCard(!isOwn);

    const int gems = tally->counts[GemColour::Attack];
    const bool wereClearedBySkill = skills->isSkillEnd, areBurned = skills->isNoGainRemove;
    if (wereClearedBySkill && !areBurned) {
        markHit(attacker, target);
        Formula::getInstance()->hurt_normalF(gems, target);
        post("cmd_dishurt", target);
    } else if (!wereClearedBySkill && attacker->isCanAttack) {
        markHit(attacker, target);
        Formula::getInstance()->hurt_normalF(attacker, target, gems - gemsOfPlainAttack);
        action_CardFight(attacker, target);
    }
    const bool isBound = attacker->isWrap;  // by vines, which also reset `isCanAttack`
    if (isBound) attacker->runAction(ShakeAction::create(0.5f, 4, 4));
}

// The card of this side that an attack hits: the one that taunts, or the first one.
CardSprite* PlayLayer::getNormalhurtTargetCard(bool ownSide) {
    const Army* army = ownSide ? ownArmy : enemyMaster->army;
    const auto taunting = std::ranges::find_if(army->cards, &CardSprite::isSignHero);
    return taunting == army->cards.end() ? frontCard(army) : *taunting;
}

// Plays the attack. One step of its animation shows the damage. If there is no such step, the damage is shown
// at once.
void PlayLayer::action_CardFight(CardSprite* attacker, CardSprite* target) {
    constexpr int hit = 3;  // the type of this step in the animation table
    constexpr bool isSkill = false;
    SkillEffectManager::getInstance()->createEffect(attacker, target, isSkill, ownArmy);
    const bool showsDamage = std::ranges::any_of(
        attacker->attackEffectArray, [](const SkillEffectData* step) { return step && step->type == hit; });
    if (!showsDamage) post("cmd_dishurt", target);
}

// Handles "cmd_dishurt": shows the damage that a card has taken. If it has no hit points left, marks it as
// dead and then shows its death.
void PlayLayer::Sign_Hurt(Ref* object) {
    auto* card = static_cast<CardSprite*>(object);
    if (!card) return;
    if (card->currentHp <= 0) card->isLive = false;
    if (!card->hurtNumArray.empty()) {
        if (card->isOnOwnSide()) CGameData::getInstance()->hurtSign = true;  // some rooms forbid this
        return DisplayHurtNum(card);  // reports the death after the first number
    }
    card->updateCardDataUI();  // there is no damage, but other values may have changed
    const bool isDeathDue = !card->isLive && !card->isBeingHit();
    if (isDeathDue && !lesson().isStaged) post("cmd_fightremovedeadcard", card);
}

// --- Redrawing

void PlayLayer::refreshUI(Ref*) {
    updateALLUI();
}

// Handles "cmd_refreshAndremove", which `SkillManage` posts at the end of every skill. Clears the gems that
// the skill has marked, and unlocks the board.
void PlayLayer::refreshUIAndRemove(Ref*) {
    isChainCheckOn = true;
    // In a duel, the next tick clears all gems that one command has marked, together and on both devices.
    const bool areHeld = CGameData::getInstance()->isRealPvp && holdMarkedGems();
    if (!areHeld) removeSushi();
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

// Darkens all gems while a skill asks for a card. If it asks for a gem, it darkens the others itself.
void PlayLayer::updateTableCell() {
    auto* skills = SkillManage::getInstance();
    if (skills->ISOpenTwoclick_SushiSprite()) return;
    const bool isLocked = skills->ISTableLock();
    for (int cell = 0; cell < board::cells; ++cell) {
        if (!sushiMatrix[cell]) continue;
        sushiMatrix[cell]->isLock = isLocked;
        sushiMatrix[cell]->updateIMG();
    }
}
