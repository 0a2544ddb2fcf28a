#pragma once

#include <functional>
#include <memory>
#include <string>

#include "CoreFight/Effects/BaseMethod.h"
#include "Numbers.h"

// What the effects of cards are made of. Only the registry and the effects themselves use it.

using Effect = std::unique_ptr<BaseMethod>;

// Each makes the effects of its family, and null for all others.
Effect makeAnimationEffect(EffectcyType type);  // one animation on a card for a while: most of them
Effect makeStatusEffect(EffectcyType type);  // statuses whose picture has a beginning and an end of its own
Effect makeFieldEffect(EffectcyType type);   // the whole card moves: its turn, coming, leaving and dying
Effect makeCastEffect(EffectcyType type);    // what goes with a skill

// An animation in the middle of a node, playing; null when there is none or no node.
Spine* playOn(Node* parent, const std::string& name, const std::string& animation = "animation",
              bool loop = false);
// The same, kept under a name on the card. What stood there before goes.
Spine* playFiled(CardSprite* card, const std::string& filedAs, Node* parent, const std::string& name,
                 const std::string& animation = "animation", bool loop = false);

// Runs on the card: it is not done when the card goes first.
void later(CardSprite* card, float seconds, std::function<void()> step);
void endLater(CardSprite* card, float seconds, EffectcyType type);

void playSound(const std::string& file);

template <class T>
void takeOff(const WeakPtr<T>& node) {
    if (node) node->removeFromParent();
}
