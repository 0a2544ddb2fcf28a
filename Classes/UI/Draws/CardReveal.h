#pragma once

#include <string>
#include <vector>

#include "UI/UIBaseLayer.h"

// The base of the screens on which a card turns over. It creates the card's face and plays the sounds and
// lights for its quality: cards above the lowest quality shine, and epic and legendary ones also burst out of
// their back.
class CardReveal : public UIBaseLayer {
public:
    enum Effect {
        ButtonComes,
        ButtonGoes,
        Dissolves,
        BackGlows,
        BackBurstsBehind,
        BackBursts,
        LegendTurns,
        LegendTurnsBehind,
        LegendShines,
        EpicTurns,
        EpicTurnsBehind,
        EpicShines,
        RareShines,
        FineShines
    };

protected:
    // Creates a card's face and plays the sound of its quality. The caller adds the face to the screen.
    Node* createCard(const std::string& cardId);
    Spine* effectShow(Effect kind);
    void showEffect();  // plays the lights of the card that was created last
    void burst(Effect behind, Effect front,
               Vec2 place);  // plays one effect behind the card, one in front of it
    void fadeOutAllEffect();

    float secondsUntilTurned = 0;  // 0: a default that depends on the card's quality
    Vec2 revealPlace;              // the card's place on the screen
    Vec2 lightPlace;               // the place of its light, relative to the card
    WeakPtr<Node> effectHolder;    // the part of the last card that contains its light

private:
    std::vector<WeakPtr<Spine>> lights;
    int quality = 0;
};
