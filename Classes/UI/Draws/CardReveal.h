#pragma once

#include <optional>
#include <string>
#include <vector>

#include "UI/UIBaseLayer.h"

// The base of the screens on which a card turns over. It creates the card's face and plays the sounds and
// light effects for its quality: cards above the lowest quality shine, and epic and legendary ones also burst
// through the back of the card as they turn over.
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
        WeakPtr<Node> lightHolder;  // the part of the face that will contain the light
        int quality = 0;            // see `shownQuality`
    };
    // How a card turns over.
    struct Turn {
        Vec2 place;                            // of the card on the screen
        std::optional<float> secondsToFace{};  // by default, this depends on the quality
        Vec2 lightPlace{};                     // relative to the card
    };
    static Card createCard(
        const std::string& cardId);  // also plays the sound that belongs to the card's quality
    // Plays the card's voice and shows the light effects for its quality.
    void showEffect(const Card& card, const Turn& turn);
    Spine* effectShow(Effect kind,
                      Node* parent = nullptr);  // plays one effect; without a parent, on the screen
    void burst(Effect behindCard, Effect inFrontOfCard, Vec2 place);
    void fadeOutAllEffect();

private:
    void shine(const Card& card, const Turn& turn, Effect light);

    std::vector<WeakPtr<Spine>> fadingEffects;  // these fade out together with the cards
};
