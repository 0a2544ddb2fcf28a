// The base of the screens on which a card turns over: creates the card's face, and plays the sounds and light
// effects for its quality.

#include "UI/Draws/CardReveal.h"

#include <array>
#include <utility>

#include "UI/CardFace.h"
#include "UI/ScreenTools.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"

namespace {

constexpr int behindCardZ = 1, inFrontOfCardZ = 3;

enum Quality { Normal, Fine, Rare, Epic, Legendary, qualityCount };

// The sounds and effects when a card of this quality turns over.
struct Entrance {
    const char* sound;
    const char* voice = nullptr;
    std::optional<CardReveal::Effect> light{};                        // around the face
    std::optional<CardReveal::Effect> burstBehind{}, burstInFront{};  // through the back of the card
};

// In the order of `Quality`.
constexpr std::array<Entrance, qualityCount> entrances{{
    {.sound = "common_card_normal.mp3"},
    {.sound = "common_card_excellent.mp3",
     .voice = "voice_card_excellent.mp3",
     .light = CardReveal::FineShines},
    {.sound = "common_card_rare.mp3", .voice = "voice_card_rare.mp3", .light = CardReveal::RareShines},
    {.sound = "common_card_epic.mp3",
     .voice = "voice_card_epic.mp3",
     .light = CardReveal::EpicShines,
     .burstBehind = CardReveal::EpicTurnsBehind,
     .burstInFront = CardReveal::EpicTurns},
    {.sound = "common_card_legendary.mp3",
     .voice = "voice_card_legendary.mp3",
     .light = CardReveal::LegendShines,
     .burstBehind = CardReveal::LegendTurnsBehind,
     .burstInFront = CardReveal::LegendTurns},
}};

struct Look {
    const char* spine;
    bool loops = false;
    Vec2 place{};
    float scale = 1;
    bool fadesWithCard = true;  // see `fadeOutAllEffect`
};

Look lookOf(CardReveal::Effect kind) {
    constexpr Vec2 button{667, 75};
    switch (kind) {
        case CardReveal::ButtonComes:
            return {
                .spine = "interface_buttonappears", .place = button, .scale = 1.5f, .fadesWithCard = false};
        case CardReveal::ButtonGoes:
            return {
                .spine = "interface_buttondisappear", .place = button, .scale = 1.5f, .fadesWithCard = false};
        case CardReveal::Dissolves:
            return {.spine = "interface_carddissipate", .place = {440, 330}, .fadesWithCard = false};
        case CardReveal::BackGlows:
            return {
                .spine = "interface_backofcard", .loops = true, .place = {162, 243}, .fadesWithCard = false};
        case CardReveal::BackBurstsBehind: return {.spine = "guide_expertcard_1"};
        case CardReveal::BackBursts: return {.spine = "guide_expertcard_2"};
        case CardReveal::LegendTurns: return {.spine = "interface_orangeturn_02"};
        case CardReveal::LegendTurnsBehind: return {.spine = "interface_orangeturn_01"};
        case CardReveal::LegendShines: return {.spine = "interface_orangelight", .loops = true};
        case CardReveal::EpicTurns: return {.spine = "interface_purpleturn_02"};
        case CardReveal::EpicTurnsBehind: return {.spine = "interface_purpleturn_01"};
        case CardReveal::EpicShines: return {.spine = "interface_purplelight", .loops = true};
        case CardReveal::RareShines: return {.spine = "interface_bluelight", .loops = true};
        case CardReveal::FineShines: return {.spine = "interface_greenlight", .loops = true};
    }
    return {};
}

}  // namespace

CardReveal::Card CardReveal::createCard(const std::string& cardId) {
    const CardFace face = CardFace::of(cardId);
    Node* root = Layouts::load("kapai_0.csb");
    if (Node* panel = find(root, "Panel_1")) {
        panel->setAnchorPoint({0.5f, 0.5f});
        face.show(panel);
    }
    playSound(entrances[static_cast<size_t>(face.quality)].sound);
    return {.face = root, .lightHolder = find(root, "Node_XG"), .quality = face.quality};
}

Spine* CardReveal::effectShow(Effect kind, Node* parent) {
    const Look look = lookOf(kind);
    Spine* spine = playSpine(look.spine, parent ? parent : this,
                             {.place = look.place, .scale = look.scale, .loops = look.loops});
    if (!spine) return nullptr;
    if (look.fadesWithCard) fadingEffects.emplace_back(spine);
    if (kind == ButtonComes) spine->runAction(sequence(wait(1.5f), removeSelf()));
    return spine;
}

// Plays two effects at the same place, one behind the card and one in front of it.
void CardReveal::burst(Effect behindCard, Effect inFrontOfCard, Vec2 place) {
    for (auto [kind, z] : {std::pair(behindCard, behindCardZ), std::pair(inFrontOfCard, inFrontOfCardZ)}) {
        Spine* spine = effectShow(kind);
        if (!spine) continue;
        spine->setPosition(place);
        spine->setLocalZOrder(z);
    }
}

// Plays the card's voice. When the card shows its face, the light for its quality appears. Epic and legendary
// cards also burst through their back.
void CardReveal::showEffect(const Card& card, const Turn& turn) {
    const Entrance& entrance = entrances[static_cast<size_t>(card.quality)];
    if (entrance.voice) playSound(entrance.voice);
    if (!entrance.light) return;
    const bool hasBurst = entrance.burstBehind && entrance.burstInFront;
    const float secondsToFace = turn.secondsToFace.value_or(hasBurst ? 0.1f : 0.3f);
    auto shineNow = [this, card, turn, light = *entrance.light] { shine(card, turn, light); };
    if (!hasBurst) {
        runAction(sequence(wait(secondsToFace), call(shineNow)));
        return;
    }
    auto burstNow = [this, turn, &entrance] {
        burst(*entrance.burstBehind, *entrance.burstInFront, turn.place);
    };
    runAction(sequence(wait(secondsToFace), call(burstNow), wait(0.3f), call(shineNow)));
}

void CardReveal::shine(const Card& card, const Turn& turn, Effect light) {
    Spine* spine = card.lightHolder ? effectShow(light, card.lightHolder) : nullptr;
    if (!spine) return;
    spine->setPosition(turn.lightPlace);
    spine->setLocalZOrder(behindCardZ);
}

void CardReveal::fadeOutAllEffect() {
    for (const WeakPtr<Spine>& effect : std::exchange(fadingEffects, {})) {
        if (effect) effect->runAction(fadeOut(0.5f));
    }
}
