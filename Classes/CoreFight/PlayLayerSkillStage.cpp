#include <algorithm>
#include <iterator>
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

// The presentation of a skill: the field gets dark, except for the caster and its targets, until the skill's
// animation is over. `SkillManage::present` starts and ends it with messages.
//
// Also shows changed values of cards, and brings in the new cards of lessons and challenge rooms.

namespace {

// Heights in the card layer. Cards have heights from 0 to 3, and `restZ` after a skill. While a skill is
// shown, the dark layer covers all cards except those in front.
constexpr int restZ = 1, dimZ = 10000, frontZ = 10001;

std::vector<WeakPtr<CardSprite>> cardsOfBoth(const Army* own, const Army* enemy) {
    auto cards = cardsOf(own);
    std::ranges::copy(cardsOf(enemy), std::back_inserter(cards));
    return cards;
}

// Inserts the card at its place, because the cards of an army are ordered by slot.
void join(Army* army, CardSprite* card) {
    card->retain();  // the army's own reference
    const auto next = std::ranges::upper_bound(army->cards, card->arrayID, {}, &CardSprite::arrayID);
    army->cards.insert(next, card);
}

}  // namespace

// --- The presentation of a skill

// Starts the animation of the skill, and darkens everything except the caster and the targets.
void PlayLayer::openbackground(Ref*) {
    if (isDuel()) post("cmd_pvp_resettime");
    auto* skills = SkillManage::getInstance();
    auto* effects = SkillEffectManager::getInstance();
    GuankaManager::getInstance()->Pass_UseSkillStartCheck(skills->haveCardSprite);
    skills->isSkillEffectOver = false;
    constexpr CardSprite* noSingleTarget = nullptr;  // the skill has already listed its targets
    constexpr bool isSkill = true;
    effects->createEffect(skills->haveCardSprite, noSingleTarget, isSkill, ownArmy);

    constexpr int opacity = 180;
    dimLayer->stopAllActions();
    dimLayer->setOpacity(opacity);
    dimLayer->setVisible(true);
    dimLayer->setLocalZOrder(dimZ);
    if (effects->effectCardSprite) effects->effectCardSprite->setLocalZOrder(frontZ);
    for (const auto& [key, card] : effects->targetCardMap) {
        if (card) card->setLocalZOrder(frontZ);
    }
}

void PlayLayer::fadeDimLayer(Ref*) {
    dimLayer->runAction(fadeTo(dimFadeSeconds, 0));
}

// Shows the damage that the animation has not shown, and lets the battle continue.
void PlayLayer::closebackground(Ref*) {
    auto* skills = SkillManage::getInstance();
    skills->showWaitingHurts();
    if (isNoviceBattle()) endRisingValues();
    const auto casters = std::exchange(skills->shownCasters, {});
    for (const auto& caster : casters) GuankaManager::getInstance()->Pass_UseSkillEndCheck(caster);
    dimLayer->setVisible(false);
    // Setting `dimZ` again would do nothing, and pieces of cards that have died since then would be in front
    // of the layer. So it leaves this height until the next skill.
    dimLayer->setLocalZOrder(0);
    SkillEffectManager::getInstance()->resetCalculatedData();
    post("cmd_refresh");
    post("cmd_refreshAndremove");
    skills->isSkillEffectOver = true;
    for (CardSprite* card : cardsOfBoth(ownArmy, enemyMaster->army)) card->setLocalZOrder(restZ);
    tellLesson(LessonStep::CastOver, this);
}

// Ends the animations of raised values that a lesson has left running while the player was reading its text.
// `EnhancePower` ends by itself.
void PlayLayer::endRisingValues() {
    for (CardSprite* card : cardsOfBoth(ownArmy, enemyMaster->army)) {
        for (EffectcyType kind : {EffectKind::EnhanceAttack, EffectKind::EnhanceArror, EffectKind::EnhanceHp,
                                  EffectKind::EnhanceMagic}) {
            CardEffectcyManger::getInstance()->RemoveSpecialEfficiency(kind, card);
        }
    }
}

void PlayLayer::layCardsDown() {
    for (CardSprite* card : cardsOfBoth(ownArmy, enemyMaster->army)) card->setLocalZOrder(card->arrayID);
}

// Draws a flying card in front of everything. It gets the height of the dark layer, but later than this
// layer, and of two nodes with the same height, the later one is in front.
void PlayLayer::updateZorder(Ref* flying) {
    layCardsDown();
    if (flying) static_cast<CardSprite*>(flying)->setLocalZOrder(dimZ);
}

// After a pick, unlocks the cards and gems that could not be picked. This removes their dark colour.
void PlayLayer::DarkColorRemove(Ref*) {
    for (CardSprite* card : cardsOfBoth(ownArmy, enemyMaster->army)) {
        card->isLock = false;
        card->updateCardDataColor();
    }
    for (int cell = 0; sushiMatrix && cell < board::cells; ++cell) {
        SushiSprite* gem = sushiMatrix[cell];
        if (!gem) continue;
        gem->isLock = false;
        gem->updateIMG();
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

// --- New cards of lessons and challenge rooms

// Handles "cmd_createCardIn". A lesson or challenge room has listed the cards in the game state before.
void PlayLayer::CreateCardByNotifation(Ref*) {
    auto* game = CGameData::getInstance();
    const auto ids = std::exchange(game->summonCardIds, {});
    const auto levels = std::exchange(game->summonCardLevels, {});
    const auto slots = std::exchange(game->summonCardSlots, {});
    for (size_t i = 0; i < std::min({ids.size(), levels.size(), slots.size()}); ++i) {
        if (slots[i] >= 0 && slots[i] < Army::slots) summon(ids[i], levels[i], slots[i]);
    }
    CardFloatingState(game->isMyTurn);
}

void PlayLayer::summon(const std::string& id, int level, int slot) {
    auto* game = CGameData::getInstance();
    const bool isOwn = game->summonFromGuide;  // lessons help the player, challenge rooms the enemy
    Army* army = isOwn ? ownArmy : enemyMaster->army;
    const CardBase* definition = game->getCardBaseById(id);
    CardSprite* card = definition && army ? CardSprite::create(id, isOwn) : nullptr;
    if (!card) return;
    card->setCardBase(definition);
    card->lv = level;
    card->standAt(isOwn ? slot : Army::slots + slot);
    join(army, card);
    card->setAnchorPoint({0.5f, 0.5f});
    constexpr bool withCityBonus = false, showsEnergy = false;
    card->initDatafromLv(withCityBonus);
    card->createCostSP(showsEnergy);
    card->createBBD();  // its bonuses
    card->updateCardDataUI();
    placeCard(card);
    if (const char* light = lessonStep().greeting) shineOn(card, {light});  // only in lessons
    CardEffectcyManger::getInstance()->CreateSpecialEfficiency(EffectKind::Flip, card, nullptr, nullptr);
}

// Plays animations of light on a new card as soon as the card has arrived.
void PlayLayer::shineOn(CardSprite* card, std::initializer_list<const char*> lights) {
    constexpr float arrivalSeconds = 1.2f, shiningSeconds = 1;
    for (const char* name : lights) {
        Spine* light = CREATE_CARD_SPINE(name, card);
        if (!light) continue;
        light->setVisible(false);
        light->runAction(sequence(wait(arrivalSeconds), call([light] {
                                      light->setVisible(true);
                                      light->playOnce("animation");
                                  }),
                                  wait(shiningSeconds), removeSelf()));
    }
}
