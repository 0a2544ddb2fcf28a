#include <utility>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "engine/base/NotificationCenter.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

// Shows the effects of a skill on a dark background, and brings new cards into the battle.

namespace {

constexpr int restingZ = 1, nightZ = 10000, lightZ = 10001;  // in the card layer
constexpr int night = 180;                                   // opacity of the dark layer, up to 255

std::vector<WeakPtr<CardSprite>> cardsOf(Army* own, Army* enemy) {
    std::vector<WeakPtr<CardSprite>> cards;
    for (const Army* army : {own, enemy}) {
        if (army) cards.insert(cards.end(), army->cards.begin(), army->cards.end());
    }
    return cards;
}

}  // namespace

// Darkens the field, except the caster and the targets.
void PlayLayer::openbackground(Ref*) {
    if (isDuel()) post("cmd_pvp_resettime");
    auto* skills = SkillManage::getInstance();
    auto* effects = SkillEffectManager::getInstance();
    GuankaManager::getInstance()->Pass_UseSkillStartCheck(skills->haveCardSprite);
    skills->isSkillEffectOver = false;
    effects->createEffect(skills->haveCardSprite, nullptr, true, ownArmy);
    dimLayer->stopAllActions();
    dimLayer->setOpacity(night);
    dimLayer->setVisible(true);
    dimLayer->setLocalZOrder(nightZ);
    if (effects->effectCardSprite) effects->effectCardSprite->setLocalZOrder(lightZ);
    for (const auto& [key, card] : effects->targetCardMap) {
        if (card) card->setLocalZOrder(lightZ);
    }
}

void PlayLayer::liftNight(Ref*) {
    dimLayer->runAction(fadeTo(dawnSeconds, 0));
}

void PlayLayer::closebackground(Ref*) {
    auto* skills = SkillManage::getInstance();
    skills->showWaitingHurts();
    const auto cards = cardsOf(ownArmy, enemyMaster->army);
    if (isNoviceBattle()) {
        for (CardSprite* card : cards) {
            for (EffectcyType kind : {EffectKind::EnhanceAttack, EffectKind::EnhanceArror,
                                      EffectKind::EnhanceHp, EffectKind::EnhanceMagic}) {
                CardEffectcyManger::getInstance()->RemoveSpecialEfficiency(kind, card);
            }
        }
    }
    const auto casters = std::move(skills->shownCasters);
    skills->shownCasters.clear();
    for (const auto& caster : casters) GuankaManager::getInstance()->Pass_UseSkillEndCheck(caster);
    dimLayer->setLocalZOrder(0);  // before the cards return below it, or they would be dark for a frame
    dimLayer->runAction(call([this] { dimLayer->setVisible(false); }));
    SkillEffectManager::getInstance()->resetCalculatedData();
    post("cmd_refresh");
    post("cmd_refreshAndremove");
    skills->isSkillEffectOver = true;
    for (CardSprite* card : cards) {
        if (card) card->setLocalZOrder(restingZ);
    }
    tellLesson(LessonStep::CastOver, this);
}

// Moves a flying card in front of the others.
void PlayLayer::updateZorder(Ref* flying) {
    for (CardSprite* card : cardsOf(ownArmy, enemyMaster->army)) card->setLocalZOrder(card->arrayID);
    if (flying) static_cast<CardSprite*>(flying)->setLocalZOrder(nightZ);
}

void PlayLayer::DarkColorRemove(Ref*) {
    for (CardSprite* card : cardsOf(ownArmy, enemyMaster->army)) {
        card->isLock = false;
        card->updateCardDataColor();
    }
    for (int cell = 0; sushiMatrix && cell < board::cells; ++cell) {
        if (!sushiMatrix[cell]) continue;
        sushiMatrix[cell]->isLock = false;
        sushiMatrix[cell]->updateIMG();
    }
}

// --- Changed values of cards

void PlayLayer::showChange(int kind, Ref* card) {
    CardEffectcyManger::getInstance()->CreateSpecialEfficiency(
        static_cast<EffectcyType>(kind), static_cast<CardSprite*>(card),
        {this, &PlayLayer::refreshCardSpriteUI}, nullptr);
}
void PlayLayer::cardEffect_Enhance_attack(Ref* card) {
    showChange(EffectKind::EnhanceAttack, card);
}
void PlayLayer::cardEffect_Enhance_arror(Ref* card) {
    showChange(EffectKind::EnhanceArror, card);
}
void PlayLayer::cardEffect_Enhance_hp(Ref* card) {
    showChange(EffectKind::EnhanceHp, card);
}
void PlayLayer::cardEffect_Enhance_magic(Ref* card) {
    showChange(EffectKind::EnhanceMagic, card);
}
void PlayLayer::cardEffect_Enhance_power(Ref* card) {
    showChange(EffectKind::EnhancePower, card);
}
void PlayLayer::cardEffect_Weaken_attack(Ref* card) {
    showChange(EffectKind::WeakenAttack, card);
}
void PlayLayer::cardEffect_Weaken_arror(Ref* card) {
    showChange(EffectKind::WeakenArror, card);
}
void PlayLayer::cardEffect_Weaken_hp(Ref* card) {
    showChange(EffectKind::WeakenHp, card);
}
void PlayLayer::cardEffect_Weaken_magic(Ref* card) {
    showChange(EffectKind::WeakenMagic, card);
}

// --- New cards from scripts

void PlayLayer::CreateCardByNotifation(Ref*) {
    auto* game = CGameData::getInstance();
    const auto ids = std::move(game->summonCardIds);
    const auto levels = std::move(game->summonCardLevels);
    const auto slots = std::move(game->summonCardSlots);
    game->summonCardIds.clear();
    game->summonCardLevels.clear();
    game->summonCardSlots.clear();
    for (size_t i = 0; i < std::min({ids.size(), levels.size(), slots.size()}); ++i) {
        if (slots[i] >= 0 && slots[i] < Army::slots) callIn(ids[i], levels[i], slots[i]);
    }
    CardFloatingState(game->isMyTurn);
    if (enemyMaster->army) {
        ArrayOrder(&enemyMaster->army->cards,
                   [](const CardSprite* a, const CardSprite* b) { return a->arrayID > b->arrayID; });
    }
}

void PlayLayer::callIn(const std::string& id, int level, int slot) {
    auto* game = CGameData::getInstance();
    const bool isOwn = game->summonFromGuide;
    Army* army = isOwn ? ownArmy : enemyMaster->army;
    const CardBase* definition = game->getCardBaseById(id);
    CardSprite* card = definition && army ? CardSprite::create(id, isOwn) : nullptr;
    if (!card) return;
    card->retain();  // the army's own reference
    army->cards.push_back(card);
    card->setCardBase(definition);
    card->lv = level;
    card->standAt(isOwn ? slot : Army::slots + slot);
    card->setAnchorPoint({0.5f, 0.5f});
    card->initDatafromLv(false);
    card->createCostSP(false);
    card->createBBD();
    card->updateCardDataUI();
    placeCard(card);
    if (const char* light = lessonStep().greeting) greetNewcomer(card, {light});
    CardEffectcyManger::getInstance()->CreateSpecialEfficiency(EffectKind::Flip, card, nullptr, nullptr);
}

void PlayLayer::greetNewcomer(CardSprite* card, std::initializer_list<const char*> lights) {
    for (const char* name : lights) {
        const WeakPtr<Spine> light = CREATE_CARD_SPINE(name, card, {0.5f, 0.5f});
        if (!light) continue;
        light->setVisible(false);
        runAction(sequence(wait(1.2f), call([light] {
                               if (!light) return;
                               light->setVisible(true);
                               light->setAnimation(0, "animation", false);
                           }),
                           wait(1), call([light] {
                               if (light) light->removeFromParent();
                           })));
    }
}
