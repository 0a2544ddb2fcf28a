/*
 * Joins two skeleton animations into an endless loop without a timer: the end listener of each one
 * plays the other once.
 */
#include "UI/NoviceGuide/TappingHand.h"

#include "UI/Helpers/Spines.h"
#include "engine/skeleton/Spine.h"

TappingHand addTappingHand(Node* parent, Vec2 place) {
    // The listeners below hold weak pointers, so if one of the two nodes is gone, the other
    // finishes its run and the loop stops.
    const WeakPtr<Spine> hand = CREATE_COMMON_SPINE("guide_click", parent);
    const WeakPtr<Spine> ripple = CREATE_COMMON_SPINE("guide_wave", parent);
    if (!hand || !ripple) {
        if (hand) hand->removeFromParent();
        if (ripple) ripple->removeFromParent();
        return {};
    }
    hand->setPosition(place);
    hand->setLocalZOrder(10);
    ripple->setPosition(place + Vec2(2, -2));
    ripple->setLocalZOrder(5);

    // Each animation starts the other one when it ends.
    hand->setEndListener([ripple](int) {
        if (ripple) ripple->playOnce("animation");
    });
    ripple->setEndListener([hand](int) {
        if (hand) hand->playOnce("animation");
    });
    hand->playOnce("animation");
    return {hand, ripple};
}
