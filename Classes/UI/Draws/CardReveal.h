#pragma once

#include <optional>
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
    struct Card {
        Node* face = nullptr;       // the caller adds it to the screen
        WeakPtr<Node> lightHolder;  // the part of the face that contains its light
        int quality = 0;            // see `shownQuality`
    };
    // How a card turns over.
    struct Turn {
        Vec2 place;                            // of the card on the screen
        std::optional<float> secondsToFace{};  // by default, this depends on the quality
        Vec2 lightPlace{};                     // relative to the card
    };
    static Card createCard(const std::string& cardId);    // and plays the sound of its quality
    void showEffect(const Card& card, const Turn& turn);  // plays the voice and the lights of its quality
    Spine* effectShow(Effect kind,
                      Node* parent = nullptr);  // plays a single effect, by default on the screen
    void burst(Effect behindCard, Effect inFrontOfCard, Vec2 place);
    void fadeOutAllEffect();

private:
    std::vector<WeakPtr<Spine>> lights;  // the effects that fade out with the cards
};
