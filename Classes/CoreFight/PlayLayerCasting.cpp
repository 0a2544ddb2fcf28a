#include <algorithm>

#include "CoreFight/AI.h"
#include "CoreFight/Board/SushiSprite.h"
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
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"

// Touches on cards, and the casts of the player and the enemy.

namespace {

// Lets the caster step forward, which starts every cast, and then calls `next` with the target.
void appear(CardSprite* caster, const Callback& next, Node* target = nullptr) {
    CardEffectcyManger::getInstance()->CreateSpecialEfficiency(EffectKind::SkillAppearance, caster, next,
                                                               target);
}

bool isStunned(CardSprite* card) {
    return card->IShaveTargetDebuff(Status::Dizzy);
}

}  // namespace

void PlayLayer::setTouchListener() {
    auto* ofBoard = TouchListener::create();
    ofBoard->onTouchBegan = [this](Touch* touch, Event* event) { return onTouchBegan(touch, event); };
    // The board needs taps only while a skill asks for a gem. Everything else is a drag, which can start at
    // once.
    ofBoard->isTappedAt = [](Vec2) { return SkillManage::getInstance()->ISOpenTwoclick_SushiSprite(); };
    ofBoard->onTouchMoved = [this](Touch* touch, Event* event) { onTouchMoved(touch, event); };
    ofBoard->onTouchEnded = [this](Touch* touch, Event* event) { onTouchEnded(touch, event); };
    ofBoard->onTouchCancelled = [this](Touch* touch, Event* event) { onTouchCancelled(touch, event); };
    addListener(ofBoard);

    cardTouchListener = TouchListener::create();
    cardTouchListener->setSwallowTouches(true);
    cardTouchListener->onTouchBegan = [](Touch* touch, Event* event) {
        const Vec2 place = touch->getLocation();
        if (!event->getCurrentTarget()->getBoundingBox().contains(place)) return false;
        log("sprite began... x = %f, y = %f", place.x, place.y);
        return true;
    };
    cardTouchListener->onTouchEnded = [this](Touch*, Event* event) {
        auto* card = static_cast<CardSprite*>(event->getCurrentTarget());
        log("csl->onTouchEnded ");
        if (card->isLock) return;
        log("没有被锁");
        const bool isEnemy = enemyMaster->army && enemyMaster->army->ISAmryCard(card);
        if (isEnemy || ownArmy->ISAmryCard(card)) SelectTargetCard(card);
    };
}

// Updates the cast button of the open card panel in every frame.
void PlayLayer::update(float) {
    if (isAnimating && !hasMovingGems()) goOn();
    showPick();
    followCard();
    if (!skillButton || !skillCard) return;
    const bool isLocked = ISLockSkill && !isNoviceBattle();
    const bool isMine = CGameData::getInstance()->isMyTurn && ownArmy && ownArmy->ISAmryCard(skillCard);
    // If the panel shows the card's other form, there is no button, because it would cast the skill of this
    // form.
    skillButton->setVisible(isMine && !isLocked && !isShowChangeCard);
    const bool isLit = mayCast(skillCard) && !isShowChangeCard;
    if (isLit && !skillGlow) lightCastButton(find(skillPanelLayer, "Panel_CARD"));
    if (skillGlow) skillGlow->setVisible(isLit);
    const bool saysWhyNot = isStunned(skillCard) && skillCard->ISCanUseSkill();
    if (isMine) skillButton->setEnabled(isLit || saysWhyNot);
}

void PlayLayer::SelectTargetCard(CardSprite* card) {
    log("PlayLayer::SelectTargetCard");
    auto* skills = SkillManage::getInstance();
    if (skills->ISOpenTwoclick_CardSprite()) {
        MaskLayer::getInstance()->DetachMoveHand();
        AudioManager::getInstance()->PlaySound("battle_second_skill.mp3", false);
        appear(skills->haveCardSprite, {this, &PlayLayer::TargetCardAtction}, card);
    } else if (!skillPanelLayer) {
        createSkillLayer(card);  // does not change the caster, whose skill may still be shown
    }
    skills->SynSkillArray(true);
    tipStopLogic();
}

void PlayLayer::TargetCardAtction(Ref* card) {
    SkillManage::getInstance()->twoclickSkill(static_cast<CardSprite*>(card), nullptr);
}

// --- The player casts

void PlayLayer::skillstart(Ref*, CardSprite* card) {
    tellLesson(LessonStep::CastPressed, this);
    log("skillstart");
    tipStopLogic();  // the skill may change the gems of the hint
    if (isStunned(card)) return CreateTIPLayer(translated("眩晕中，无法释放技能！"));
    auto* skills = SkillManage::getInstance();
    if (skills->ISOpenTwoclick_CardSprite()) {
        skills->twoclickSkill(card, nullptr);
    } else {
        OpenTargeCP_Skill(card);
    }
    skillback(nullptr);
}

void PlayLayer::OpenTargeCP_Skill(CardSprite* card) {
    if (!mayCast(card)) return;
    if (!isSkillEditorOpen) createSkill(card);
    endWords();
    isInputLocked = true;
    riddleSeesCast(card);
    ISLockSkill = true;
    isChainCheckOn = false;
    auto* skills = SkillManage::getInstance();
    skills->reset();
    skills->beginQueue(card, {});
    if (card->skillDothing > 0) {
        skills->skillArrayWork(card);
        card->updateCardDataUI();
        refreshUI(nullptr);
    } else {
        appear(card, {this, &PlayLayer::SkillAtionState});
    }
}

void PlayLayer::SkillAtionState(Ref* object) {
    auto* card = static_cast<CardSprite*>(object);
    SkillEffectManager::getInstance()->resetCalculatedData();
    SkillManage::getInstance()->skillArrayWork(card);
    if (card) card->updateCardDataUI();
}

void PlayLayer::SkillAtionStateTwo(Ref*) {
    auto* skills = SkillManage::getInstance();
    skills->twoclickSkill(nullptr, pickSushi);
    skills->resetLockStage();
    updateALLUI();
}

void PlayLayer::createSkill(CardSprite* card) {
    for (SkillData* skill : card->skillDataArray) {
        if (!skill->ISMainSkill()) continue;
        SkillManage::getInstance()->createSkill(skill);
        for (const SkillCoreData* row : skill->rows)
            card->skillDothing = std::max(card->skillDothing, row->dothing);
    }
}

void PlayLayer::skillback(Ref*) {
    skillButton = nullptr;
    skillCard = nullptr;
    skillGlow = nullptr;
    if (!skillPanelLayer) return;
    skillPanelLayer->removeFromParent();
    skillPanelLayer = nullptr;
}

// --- The enemy casts

void PlayLayer::SkillAtionStateEnemy(Ref*) {
    const auto* game = CGameData::getInstance();
    CardSprite* caster = SkillManage::getInstance()->haveCardSprite;
    if (game->isRealPvp && !game->isMyTurn && !beginsHisCast(caster)) return;
    appear(caster, {this, &PlayLayer::EnemyFightSkill});
}

void PlayLayer::EnemyFightSkill(Ref*) {
    auto* skills = SkillManage::getInstance();
    CardSprite* caster = skills->haveCardSprite;
    if (!caster) return;
    endWords();
    createSkill(caster);
    const auto* game = CGameData::getInstance();
    if (!game->isRealPvp || game->isMyTurn)  // otherwise the other device has sent the pick
        AI::getInstance()->UseGainSkillLogic(ownArmy, enemyMaster->army);
    skills->beginQueue(caster, {skills->twoclickCardSprite, skills->twoclickSushiSprite});
    CGameData::getInstance()->skillUseOpen = false;  // so the cast is not sent to the other device
    skills->skillArrayWork(nullptr);
    updateALLUI();
}
