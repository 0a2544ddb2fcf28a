#pragma once

#include <string>
#include <vector>

#include "Forward.h"
#include "Prelude.h"

// A picture that plays on a card: how it begins and how it ends. Nodes that it makes belong to the scene and
// go in `RemoveEfficiency`, not with the object.
struct BaseMethod {
    virtual ~BaseMethod();
    virtual bool getIsLoop() { return isLoop; }
    virtual void setIsLoop(bool on) { isLoop = on; }
    virtual void setResourse(std::vector<std::string> names) { resourseArray = std::move(names); }
    virtual std::vector<std::string> getResourse() { return resourseArray; }
    virtual void ADDSpecialEfficiency(CardSprite* card, Node* parent) = 0;
    virtual void RemoveEfficiency(CardSprite* card) = 0;
    virtual void ADDMethodTarget(Callback callback);  // an unset one leaves the old
    virtual void MethodCallbackTarget(Ref* sender) { methodCallback(sender); }

    std::vector<std::string> resourseArray;  // animations that play one inside the other
    Callback methodCallback;                 // told when the effect ends
    Vec2 startPoint, endPoint;               // of a flight
    WeakPtr<CardSprite> effectCard;
    bool useSecondTargetArray = true;  // for `effectCard`
    bool isLoop = false;
};
