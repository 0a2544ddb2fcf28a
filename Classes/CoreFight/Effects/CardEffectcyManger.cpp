#include "CoreFight/Effects/CardEffectcyManger.h"

#include <algorithm>

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/CardEffects.h"
#include "Tools/AudioManager.h"
#include "UI/UIBaseLayer.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

namespace {

// The action that will end an effect carries this tag and the effect's number: it goes with the effect, so
// that it never ends a later one.
constexpr int endTag = 20000;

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

BaseMethod* CardEffectcyManger::file(EffectcyType type, CardSprite* card) {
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
    if (type > EffectKind::MonomerSkill) return nullptr;
    BaseMethod* effect = file(type, card);
    if (!effect) return nullptr;
    effect->ADDMethodTarget(callback);
    effect->ADDSpecialEfficiency(card, parent);
    return effect;
}

BaseMethod* CardEffectcyManger::CreateSkillEfficiency(EffectcyType type, CardSprite* card) {
    return type < EffectKind::FullScreenSkill ? nullptr : file(type, card);
}

void CardEffectcyManger::RemoveSpecialEfficiency(EffectcyType type, CardSprite* card) {
    auto found = std::find_if(effects.begin(), effects.end(),
                              [&](const Running& one) { return one.card == card && one.type == type; });
    if (!card || found == effects.end()) return;
    // Out of the list first: an effect may start the same one again while it ends.
    Effect effect = std::move(found->effect);
    effects.erase(found);
    card->stopActionByTag(endTag + type);
    effect->RemoveEfficiency(card);
}

void CardEffectcyManger::ClearEffectData() {
    effects.clear();
}

void CardEffectcyManger::forgetStatusEffects(CardSprite* card) {
    std::erase_if(effects, [card](const Running& one) {
        return one.card == card && ((one.type >= EffectKind::Frozen && one.type <= EffectKind::Poison) ||
                                    (one.type >= EffectKind::Silence && one.type <= EffectKind::SignHero) ||
                                    one.type == EffectKind::Activation);
    });
}

bool CardEffectcyManger::hasEffect(EffectcyType type, const CardSprite* card) const {
    return std::any_of(effects.begin(), effects.end(),
                       [&](const Running& one) { return one.type == type && card && one.card == card; });
}

std::string CardEffectcyManger::TransformAIntoB(EffectcyType type, CardSprite* card) {
    return card->name + "_" + std::to_string(card->tagID) + "_" + std::to_string(type);
}

// Effects are kept by card: whatever place or name it takes, they are still found.
void CardEffectcyManger::afterCardChangeTagIdEffectRefush(CardSprite*, int) {}
void CardEffectcyManger::afterCardChangeSelfEffectRefush(CardSprite*, const std::string&) {}

// --- What effects are made of

Spine* CREATE_CARD_SPINE(const std::string& name, Node* parent, Vec2 anchor) {
    bool isLight = name.find("_1") != std::string::npos;
    return parent ? CREATE_COMMON_SPINE(name, parent, isLight, anchor) : nullptr;
}

Spine* playOn(Node* parent, const std::string& name, const std::string& animation, bool loop) {
    Spine* spine = CREATE_CARD_SPINE(name, parent, {0.5f, 0.5f});
    if (spine) spine->setAnimation(0, animation, loop);
    return spine;
}

Spine* playFiled(CardSprite* card, const std::string& filedAs, Node* parent, const std::string& name,
                 const std::string& animation, bool loop) {
    card->CardRemoveEffectSpine(filedAs);
    Spine* spine = playOn(parent, name, animation, loop);
    if (spine) card->CardAddEffectSpine(filedAs, spine);
    return spine;
}

void later(CardSprite* card, float seconds, std::function<void()> step) {
    card->runAction(sequence(wait(seconds), call(std::move(step))));
}

void endLater(CardSprite* card, float seconds, EffectcyType type) {
    auto* end = sequence(
        wait(seconds), call([=] { CardEffectcyManger::getInstance()->RemoveSpecialEfficiency(type, card); }));
    end->setTag(endTag + type);
    card->runAction(end);
}

void playSound(const std::string& file) {
    AudioManager::getInstance()->PlaySound(file, false);
}
