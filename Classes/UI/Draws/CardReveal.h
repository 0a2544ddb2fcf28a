#pragma once

#include <optional>
#include <string>
#include <vector>

#include "UI/UIBaseLayer.h"

// The base of the screens on which a card turns over. It creates the card's face and plays the sounds and
// light effects for its quality: cards above the lowest quality shine, and light bursts through the back of
// epic and legendary cards as they turn over.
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

    // Two effects at the same place: one behind the card and one in front of it.
    struct Burst {
        Effect behind, inFront;
    };

protected:
    static constexpr int cardZ = 2;  // for faces and backs; the light effects are directly below and above

    struct Card {
        Node* face = nullptr;       // the caller adds it to the screen
        WeakPtr<Node> lightHolder;  // the part of the face to which the light is added
        int quality = 0;            // see `shownQuality`
    };
    // How a card turns over.
    struct Turn {
        Vec2 place;                            // of the card on the screen
        std::optional<float> secondsToFace{};  // by default, this depends on the quality
        Vec2 lightPlace{};                     // relative to the card
    };
    // Creates the face of a card, and plays the sound for its quality.
    static Card createCard(const std::string& cardId);
    // Plays the card's voice and shows the light effects for its quality.
    void showEffect(const Card& card, const Turn& turn);
    // Plays a single effect, by default on the screen itself.
    Spine* effectShow(Effect kind, Node* parent = nullptr);
    void burst(const Burst& effects, Vec2 place);

    // --- The end: the player taps on the button, and the cards dissolve
    void showButton(const WeakPtr<Node>& button, float delaySeconds);
    void dissolve(Node* face, Vec2 centre);
    void endReveal(Node* button);  // hides the button and fades out the lights

private:
    void fadeOutAllEffect();
    void shine(const Card& card, const Turn& turn, Effect light);

    std::vector<WeakPtr<Spine>> fadingEffects;  // these fade out together with the cards
};
