#pragma once

#include <string>
#include <vector>

#include "Forward.h"
#include "Prelude.h"

// An effect on a card, such as ice, a flip or a burst: how it starts and how it ends. The nodes that it
// creates belong to the scene. `RemoveEfficiency` removes them, the destructor does not.
struct BaseMethod {
    virtual ~BaseMethod();
    virtual bool getIsLoop() { return isLoop; }
    virtual void setIsLoop(bool on) { isLoop = on; }
    virtual void setResourse(std::vector<std::string> names) { resourseArray = std::move(names); }
    virtual std::vector<std::string> getResourse() { return resourseArray; }
    virtual void ADDSpecialEfficiency(CardSprite* card, Node* parent) = 0;
    virtual void RemoveEfficiency(CardSprite* card) = 0;
    virtual void ADDMethodTarget(Callback callback);  // an empty callback keeps the old one
    virtual void MethodCallbackTarget(Ref* sender) { methodCallback(sender); }

    std::vector<std::string> resourseArray;  // names of animations, each a child of the one before
    Callback methodCallback;                 // called when the effect ends
    Vec2 startPoint, endPoint;               // of an animation that flies
    WeakPtr<CardSprite> effectCard;
    bool isLoop = false;
    // For apps that use the game as a library. A `MonomerSkill` effect copies it to `useEffectTargetArray2`
    // of `effectCard` when it ends.
    bool useSecondTargetArray = true;
};
