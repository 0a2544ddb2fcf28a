#pragma once

#include <memory>
#include <string>
#include <vector>

#include "CoreFight/Effects/BaseMethod.h"
#include "Numbers.h"
#include "engine/scene/Node.h"

// Starts and ends the pictures that play on cards (`EffectKind`). A card carries at most one of each kind:
// a second request is refused while the first one runs. An effect ends when somebody removes it, when its
// own time is over, or with all others when the battle is left.
//
// Effects are kept by card, so they stay with a card that changes its place or becomes another.
class CardEffectcyManger : public Node {
public:
    static CardEffectcyManger* getInstance();

    // Null when the card has this effect or there is none of this kind (1 to 32). Effects that put things on
    // the field need the parent. The result of kind 19 must not be used: it ends while it begins.
    BaseMethod* CreateSpecialEfficiency(EffectcyType type, CardSprite* card, Callback callback, Node* parent);
    // Kinds 31 to 34, not started: the caller first says which animations, then starts it.
    BaseMethod* CreateSkillEfficiency(EffectcyType type, CardSprite* card);
    void RemoveSpecialEfficiency(EffectcyType type, CardSprite* card);
    void ClearEffectData();  // drops all without ending them: no pictures, no callbacks

    // A card's layout is about to be replaced, and the pictures of its statuses with it: forgets them, so
    // that they can be shown anew.
    void forgetStatusEffects(CardSprite* card);
    bool hasEffect(EffectcyType type, const CardSprite* card) const;

    std::string TransformAIntoB(EffectcyType type, CardSprite* card);  // "name_place_kind"
    void afterCardChangeTagIdEffectRefush(CardSprite* card, int newTagID);
    void afterCardChangeSelfEffectRefush(CardSprite* card, const std::string& newName);

private:
    struct Running {
        WeakPtr<CardSprite> card;
        EffectcyType type;
        std::unique_ptr<BaseMethod> effect;
    };
    BaseMethod* file(EffectcyType type, CardSprite* card);

    std::vector<Running> effects;
};
