#pragma once

#include <functional>
#include <memory>
#include <string>

#include "CoreFight/Effects/BaseMethod.h"
#include "Numbers.h"
#include "engine/scene/Node.h"

// Tools for the classes that implement the effects on cards. Other folders use `CardEffectcyManger`.

using Effect = std::unique_ptr<BaseMethod>;

// Each function creates the effects of one family, and returns null for all other types.
Effect makeAnimationEffect(EffectcyType type);  // play one animation on a card; most effects do only that
Effect makeStatusEffect(EffectcyType type);     // show a status, with its own start and end
Effect makeFieldEffect(EffectcyType type);      // move the whole card: its turn, arrival, leaving and death
Effect makeCastEffect(EffectcyType type);       // accompany a skill

enum class Play { Once, Forever };

// Plays an animation in the middle of a node. Null if the node or the animation is missing.
Spine* playOn(Node* parent, const std::string& name, Play play = Play::Once,
              const std::string& animation = "animation");
// The same, but the card remembers the animation under `key`. It replaces the previous one with this key.
Spine* playWithKey(CardSprite* card, const std::string& key, Node* parent, const std::string& name,
                   Play play = Play::Once, const std::string& animation = "animation");

// Ends an effect of the card after a delay. If the effect ends earlier, the delayed step is dropped, so that
// it cannot end a new effect of the same type.
void endLater(CardSprite* card, float seconds, EffectcyType type);

template <class T>
void removeNode(const WeakPtr<T>& node) {
    if (node) node->removeFromParent();
}
