#include "CoreFight/Effects/CardEffectcyManger.h"

#include <algorithm>
#include <utility>

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/CardEffects.h"
#include "UI/UIBaseLayer.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

namespace {

// The tag of the action that ends an effect later is `endTag` plus the effect's type. If the effect ends
// earlier, the action is stopped, so that it cannot end a new effect of the same type.
constexpr int endTag = 20000;

// Skill effects play animations that their caller chooses.
bool isSkillEffect(EffectcyType type) {
    switch (type) {
        case EffectKind::FullScreenSkill:
        case EffectKind::MonomerSkill:
        case EffectKind::AOESkill:
        case EffectKind::FlightStateSkill: return true;
        default: return false;
    }
}

// These effects show a status, on the layout of the card.
bool isStatusEffect(EffectcyType type) {
    switch (type) {
        case EffectKind::Frozen:
        case EffectKind::Cirrus:
        case EffectKind::Firing:
        case EffectKind::Dizzy:
        case EffectKind::Poison:
        case EffectKind::Silence:
        case EffectKind::DivineShield:
        case EffectKind::SignHero: return true;
        default: return false;
    }
}

}  // namespace

BaseMethod::~BaseMethod() = default;

void BaseMethod::ADDMethodTarget(Callback callback) {
    if (callback) methodCallback = callback;
}

// --- The registry

CardEffectcyManger* CardEffectcyManger::getInstance() {
    static auto* manager = new CardEffectcyManger;
    return manager;
}

BaseMethod* CardEffectcyManger::add(EffectcyType type, CardSprite* card) {
    std::erase_if(effects, [](const Running& one) { return !one.card; });
    if (!card || hasEffect(type, card)) return nullptr;
    for (auto make : {makeAnimationEffect, makeStatusEffect, makeFieldEffect, makeCastEffect}) {
        if (Effect effect = make(type)) {
            effects.push_back({card, type, std::move(effect)});
            return effects.back().effect.get();
        }
    }
    return nullptr;
}

BaseMethod* CardEffectcyManger::CreateSpecialEfficiency(EffectcyType type, CardSprite* card,
                                                        Callback callback, Node* parent) {
    if (isSkillEffect(type)) return nullptr;
    BaseMethod* effect = add(type, card);
    if (!effect) return nullptr;
    effect->ADDMethodTarget(callback);
    // If an effect ends itself in this call, it is deleted at once and must not use its members any more.
    effect->ADDSpecialEfficiency(card, parent);
    return find(type, card);  // null if the effect has ended at once
}

BaseMethod* CardEffectcyManger::CreateSkillEfficiency(EffectcyType type, CardSprite* card) {
    return isSkillEffect(type) ? add(type, card) : nullptr;
}

void CardEffectcyManger::RemoveSpecialEfficiency(EffectcyType type, CardSprite* card) {
    auto found = std::find_if(effects.begin(), effects.end(),
                              [&](const Running& one) { return one.card == card && one.type == type; });
    if (!card || found == effects.end()) return;
    // Remove the effect from the list first, because it may start the same effect again while it ends.
    Effect effect = std::move(found->effect);
    effects.erase(found);
    card->stopActionByTag(endTag + type);
    effect->RemoveEfficiency(card);
}

void CardEffectcyManger::ClearEffectData() {
    effects.clear();
}

// Does not end the effects, because their animations disappear with the card's layout. This includes
// `Activation`, which shows that the card has full energy.
void CardEffectcyManger::forgetStatusEffects(CardSprite* card) {
    std::erase_if(effects, [card](const Running& one) {
        return one.card == card && (isStatusEffect(one.type) || one.type == EffectKind::Activation);
    });
}

BaseMethod* CardEffectcyManger::find(EffectcyType type, const CardSprite* card) const {
    const auto found = std::ranges::find_if(
        effects, [&](const Running& one) { return card && one.card == card && one.type == type; });
    return found == effects.end() ? nullptr : found->effect.get();
}

bool CardEffectcyManger::hasEffect(EffectcyType type, const CardSprite* card) const {
    return find(type, card) != nullptr;
}

// Only apps that use the game as a library call this.
std::string CardEffectcyManger::TransformAIntoB(EffectcyType type, CardSprite* card) {
    return card->name + "_" + std::to_string(card->tagID) + "_" + std::to_string(type);
}

// --- Tools for the effects

Spine* CREATE_CARD_SPINE(const std::string& name, Node* parent, Vec2 anchor) {
    const bool isAdditive = name.find("_1") != std::string::npos;  // "_1" marks animations of light
    return parent ? CREATE_COMMON_SPINE(name, parent, isAdditive, anchor) : nullptr;
}

Spine* playOn(Node* parent, const std::string& name, Play play, const std::string& animation) {
    Spine* spine = CREATE_CARD_SPINE(name, parent);
    if (spine) spine->setAnimation(0, animation, play == Play::Forever);
    return spine;
}

Spine* playWithKey(CardSprite* card, const std::string& key, Node* parent, const std::string& name, Play play,
                   const std::string& animation) {
    card->CardRemoveEffectSpine(key);
    Spine* spine = playOn(parent, name, play, animation);
    if (spine) card->CardAddEffectSpine(key, spine);
    return spine;
}

void endLater(CardSprite* card, float seconds, EffectcyType type) {
    auto* end = sequence(
        wait(seconds), call([=] { CardEffectcyManger::getInstance()->RemoveSpecialEfficiency(type, card); }));
    end->setTag(endTag + type);
    card->runAction(end);
}
