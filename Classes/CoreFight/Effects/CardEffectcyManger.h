#pragma once

#include <memory>
#include <string>
#include <vector>

#include "CoreFight/Effects/BaseMethod.h"
#include "Numbers.h"
#include "engine/scene/Node.h"

// Starts and ends the effects on cards (`EffectKind`). A card has at most one effect of each kind, so a
// second request is refused while the first effect runs. An effect ends when its time is over or when other
// code removes it. At the end of the battle, `ClearEffectData` drops all effects.
//
// A card keeps its effects when it changes its place or turns into another card.
class CardEffectcyManger : public Node {
public:
    static CardEffectcyManger* getInstance();

    // Returns null if the card already has this effect, if the effect has ended at once, or if there is no
    // effect of this type. `parent` is the node for effects that are drawn on the field instead of the card.
    BaseMethod* CreateSpecialEfficiency(EffectcyType type, CardSprite* card, Callback callback, Node* parent);
    // Creates an effect for a skill (`FullScreenSkill` and the types after it) without starting it. The
    // caller first sets its animations.
    BaseMethod* CreateSkillEfficiency(EffectcyType type, CardSprite* card);
    void RemoveSpecialEfficiency(EffectcyType type, CardSprite* card);
    void ClearEffectData();  // without removing their nodes or calling back

    // Call this before you replace a card's layout. The animations of its statuses disappear with the layout,
    // and this allows them to start again.
    void forgetStatusEffects(CardSprite* card);
    bool hasEffect(EffectcyType type, const CardSprite* card) const;

    std::string TransformAIntoB(EffectcyType type, CardSprite* card);  // returns "name_place_type"

    // --- For apps that use the game as a library. The next two functions have nothing to do, because effects
    // are stored by card and not by place or name.
    void afterCardChangeTagIdEffectRefush(CardSprite*, int /*newTagID*/) {}
    void afterCardChangeSelfEffectRefush(CardSprite*, const std::string& /*newName*/) {}

private:
    struct Running {
        WeakPtr<CardSprite> card;
        EffectcyType type;
        std::unique_ptr<BaseMethod> effect;
    };
    BaseMethod* add(EffectcyType type, CardSprite* card);  // null as in `CreateSpecialEfficiency`
    BaseMethod* find(EffectcyType type, const CardSprite* card) const;

    std::vector<Running> effects;
};
