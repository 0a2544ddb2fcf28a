#pragma once

#include <string>
#include <vector>

#include "UI/UIBaseLayer.h"

// What the screens share on which a card is turned over: its face, its voice, and the light that goes with
// its quality. Rare cards shine; the two best ones also burst out of their back.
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
    Node* createCard(const std::string& cardId);  // not yet on the screen; tells its quality by a sound
    Spine* effectShow(Effect kind);               // not yet on the screen
    void showEffect();                            // of the card that was made last
    void fadeOutAllEffect();

    float turnsAfter = 0;        // seconds until the card lies open
    Vec2 revealPlace;            // where the card is turned
    Vec2 lightPlace;             // on the card
    WeakPtr<Node> effectHolder;  // of the card that was made last; its lights move with it

private:
    void burst(Effect behind, Effect front, Vec2 place);

    std::vector<WeakPtr<Spine>> lights;
    int quality = 0;
};
