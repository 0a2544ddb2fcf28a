#pragma once

#include <array>
#include <initializer_list>

#include "UI/UIBaseLayer.h"

// The base of the card-pack screen. It shows everything that happens in the circle, from the mist around a
// dragged pack to the pack that opens.
class PackCircle : public UIBaseLayer {
protected:
    void addCircle(Node* panel);  // the panel's layout contains the place of the circle
    void showMist();
    void showPack(const char* picture);  // wobbles while the server draws the cards
    void openPack();
    void removePack();   // the mist stays
    void clearCircle();  // removes the pack and all effects; the circle itself stays

private:
    enum Effect {
        Mist,
        MoreMist,  // starts a little later
        Circle,    // always there
        Opens,     // the pack opens
        Works,     // while the server draws the cards
    };
    Spine* effectShow(Effect kind);
    void fadeInMist(Effect mist, float delaySeconds);
    void removeEffects(std::initializer_list<Effect> kinds);

    WeakPtr<Node> panel, pack;
    std::array<WeakPtr<Spine>, Works + 1> effects;
};
