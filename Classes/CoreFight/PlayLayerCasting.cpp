#include <algorithm>

#include "CoreFight/AI.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/AudioManager.h"
#include "Tools/MultiLanguageTools.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/base/Log.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"

// Casts. The player taps a card, which opens its panel, and presses the cast button there. If the skill asks
// for a card or a gem, the next tap picks it. The casts of the enemy arrive as a message from the computer or
// from the opponent's device.
//
// This file loads the skill of the caster and hands it to `SkillManage`, which runs it. When the skill has
// ended, `SkillManage` posts "cmd_changeright", which uses up the action, and "cmd_refreshAndremove", which
// unlocks the board.

namespace {

bool isStunned(CardSprite* card) {
    return card->IShaveTargetDebuff(Status::Dizzy);
}

}  // namespace

// Every cast starts with this effect. It removes the dark layer of the last cast and then calls `next` with
// the target, or with the caster if there is no target.
void PlayLayer::startCast(CardSprite* caster, const Callback& next, CardSprite* target) {
    CardEffectcyManger::getInstance()->CreateSpecialEfficiency(EffectKind::SkillAppearance, caster, next,
                                                               target);
}

// Loads the caster's own skill. Its other skills are bonuses and triggers.
void PlayLayer::createSkill(CardSprite* card) {
    for (SkillData* skill : card->skillDataArray) {
        if (!skill->ISMainSkill()) continue;
        SkillManage::getInstance()->createSkill(skill);
        for (const SkillCoreData* row : skill->rows)
            card->skillDothing = std::max(card->skillDothing, row->dothing);
    }
}

// --- The player casts

// The player has tapped a card.
void PlayLayer::SelectTargetCard(CardSprite* card) {
    log("PlayLayer::SelectTargetCard");
    auto* skills = SkillManage::getInstance();
    if (skills->ISOpenTwoclick_CardSprite()) {  // a skill has asked for a card
        MaskLayer::getInstance()->DetachMoveHand();
        AudioManager::getInstance()->PlaySound("battle_second_skill.mp3");
        startCast(skills->haveCardSprite, {this, &PlayLayer::TargetCardAtction}, card);
    } else if (!skillPanelLayer) {
        createSkillLayer(card);
    }
    skills->SynSkillArray();  // gives the slots the armies and gems as they are now
    tipStopLogic();
}

// The player has pressed the cast button of the card's panel.
void PlayLayer::skillstart(Ref*, CardSprite* card) {
    tellLesson(LessonStep::CastPressed, this);
    log("skillstart");
    tipStopLogic();  // the skill may change the gems of the hint
    if (isStunned(card)) return CreateTIPLayer(translated("眩晕中，无法释放技能！"));
    auto* skills = SkillManage::getInstance();
    // If another skill asks for a card while the panel is already open, the button picks the card of the
    // panel.
    if (skills->ISOpenTwoclick_CardSprite()) {
        skills->twoclickSkill(card, nullptr);
    } else {
        OpenTargeCP_Skill(card);
    }
    skillback();
}

void PlayLayer::OpenTargeCP_Skill(CardSprite* card) {
    if (!mayCast(card)) return;
    if (!isSkillEditorOpen) createSkill(card);  // the editor has already loaded the skill that it tests
    // Remove the announcements on the board, and let a tutorial battle comment on the cast.
    endWords();
    puzzleSeesCast(card);
    isInputLocked = true;    // until the skill ends
    isChainCheckOn = false;  // until the skill ends
    ISLockSkill = true;      // until the turn ends or continues as an extra turn
    auto* skills = SkillManage::getInstance();
    skills->reset();
    skills->beginQueue(card, {});
    // After a transformation, `skillDothing` can still belong to the card's old skill. Then the effect at the
    // start of the cast can be missing, but both branches run the skill.
    const bool mayAskForPick = card->skillDothing > 0;
    if (mayAskForPick) {
        skills->skillArrayWork(nullptr);
        card->updateCardDataUI();
        updateALLUI();  // darkens everything that the player cannot pick
    } else {
        startCast(card, {this, &PlayLayer::SkillAtionState});
    }
}

void PlayLayer::SkillAtionState(Ref* caster) {
    // `beginQueue` may have listed targets that several rows share. These rows list them again.
    SkillEffectManager::getInstance()->resetCalculatedData();
    SkillManage::getInstance()->skillArrayWork(nullptr);
    if (caster) static_cast<CardSprite*>(caster)->updateCardDataUI();
}

// The player has picked a card for the waiting skill.
void PlayLayer::TargetCardAtction(Ref* card) {
    SkillManage::getInstance()->twoclickSkill(static_cast<CardSprite*>(card), nullptr);
}

// The player has picked a gem for the waiting skill.
void PlayLayer::SkillAtionStateTwo(Ref*) {
    auto* skills = SkillManage::getInstance();
    skills->twoclickSkill(nullptr, pickSushi);
    skills->resetLockStage();  // `twoclickSkill` ignores a late tap, and then does not unlock anything
    updateALLUI();
}

// --- The panel of a card

void PlayLayer::updateCastButton() {
    if (!skillButton || !skillCard) return;
    const bool isLocked = ISLockSkill && !isNoviceBattle();
    const bool isMine = CGameData::getInstance()->isMyTurn && ownArmy && ownArmy->ISAmryCard(skillCard);
    // If the panel shows the card's other form, there is no button, because it would cast the skill of this
    // form.
    skillButton->setVisible(isMine && !isLocked && !isShowChangeCard);
    const bool isLit = mayCast(skillCard) && !isShowChangeCard;
    if (isLit && !skillGlow) lightCastButton(find(skillPanelLayer, "Panel_CARD"));
    if (skillGlow) skillGlow->setVisible(isLit);
    // If only a stun prevents the cast, the button stays enabled, and `skillstart` explains the stun.
    const bool explainsStun = isStunned(skillCard) && skillCard->ISCanUseSkill();
    if (isMine) skillButton->setEnabled(isLit || explainsStun);
}

// Closes the panel.
void PlayLayer::skillback(Ref*) {
    skillButton = nullptr;
    skillCard = nullptr;
    skillGlow = nullptr;
    if (!skillPanelLayer) return;
    skillPanelLayer->removeFromParent();
    skillPanelLayer = nullptr;
}

// --- The enemy casts

// Handles "cmd_enemyfightskill" from the computer (`AI::UseSkill`) or the opponent's device (`HelperPVP`).
// The sender has already told `SkillManage` the caster.
void PlayLayer::SkillAtionStateEnemy(Ref*) {
    CardSprite* caster = SkillManage::getInstance()->haveCardSprite;
    if (isOpponentsDeviceActing()) {
        const bool hasBegun = beginsOpponentsCast(caster);  // an invalid cast uses up the action, too
        if (!hasBegun) return;
    }
    startCast(caster, {this, &PlayLayer::EnemyFightSkill});
}

void PlayLayer::EnemyFightSkill(Ref*) {
    auto* skills = SkillManage::getInstance();
    CardSprite* caster = skills->haveCardSprite;
    if (!caster) return;
    endWords();
    createSkill(caster);
    // The opponent's device has sent its pick with the cast. Otherwise, the computer picks.
    if (!isOpponentsDeviceActing()) AI::getInstance()->UseGainSkillLogic(ownArmy, enemyMaster->army);
    skills->beginQueue(caster, {skills->twoclickCardSprite, skills->twoclickSushiSprite});
    CGameData::getInstance()->skillUseOpen = false;  // only casts by the player are sent to the other device
    skills->skillArrayWork(nullptr);
    updateALLUI();
}
