// The base of the screens on which a card turns over: creates the card's face, and plays the sounds and light
// effects for its quality.

#include "UI/Draws/CardReveal.h"

#include <algorithm>
#include <array>
#include <utility>

#include "UI/CardFace.h"
#include "UI/ScreenTools.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"

namespace {

using enum CardReveal::Effect;

// These values index `entrances`, so both must keep the same order. `qualityCount` is only the
// size of that table, and a card's quality must stay below it.
enum Quality { Normal, Fine, Rare, Epic, Legendary, qualityCount };

// The sounds and effects when a card of this quality turns over.
struct Entrance {
    const char* sound;
    const char* voice = nullptr;
    std::optional<CardReveal::Effect> light{};  // around the face
    std::optional<CardReveal::Burst> burst{};   // through the back of the card
};

// In the order of `Quality`.
constexpr std::array<Entrance, qualityCount> entrances{{
    {.sound = "common_card_normal.mp3"},
    {.sound = "common_card_excellent.mp3", .voice = "voice_card_excellent.mp3", .light = FineShines},
    {.sound = "common_card_rare.mp3", .voice = "voice_card_rare.mp3", .light = RareShines},
    {.sound = "common_card_epic.mp3",
     .voice = "voice_card_epic.mp3",
     .light = EpicShines,
     .burst = {{.behind = EpicTurnsBehind, .inFront = EpicTurns}}},
    {.sound = "common_card_legendary.mp3",
     .voice = "voice_card_legendary.mp3",
     .light = LegendShines,
     .burst = {{.behind = LegendTurnsBehind, .inFront = LegendTurns}}},
}};

struct Look {
    CardReveal::Effect effect;
    const char* spine;
    bool loops = false;
    Vec2 place{};
    float scale = 1;
    float secondsShown = 0;     // 0 if the effect stays
    bool fadesWithCard = true;  // see `fadeOutAllEffect`
};

constexpr Vec2 buttonPlace{667, 75};

// `effectShow` searches this table by `effect`, so the order of the rows does not matter. A place
// given here is only a default, as several callers move the effect afterwards.
constexpr Look looks[] = {
    {.effect = ButtonComes,
     .spine = "interface_buttonappears",
     .place = buttonPlace,
     .scale = 1.5f,
     .secondsShown = 1.5f,
     .fadesWithCard = false},
    {.effect = ButtonGoes,
     .spine = "interface_buttondisappear",
     .place = buttonPlace,
     .scale = 1.5f,
     .fadesWithCard = false},
    {.effect = Dissolves, .spine = "interface_carddissipate", .place = {440, 330}, .fadesWithCard = false},
    {.effect = BackGlows,
     .spine = "interface_backofcard",
     .loops = true,
     .place = {162, 243},
     .fadesWithCard = false},
    {.effect = BackBurstsBehind, .spine = "guide_expertcard_1"},
    {.effect = BackBursts, .spine = "guide_expertcard_2"},
    {.effect = LegendTurns, .spine = "interface_orangeturn_02"},
    {.effect = LegendTurnsBehind, .spine = "interface_orangeturn_01"},
    {.effect = LegendShines, .spine = "interface_orangelight", .loops = true},
    {.effect = EpicTurns, .spine = "interface_purpleturn_02"},
    {.effect = EpicTurnsBehind, .spine = "interface_purpleturn_01"},
    {.effect = EpicShines, .spine = "interface_purplelight", .loops = true},
    {.effect = RareShines, .spine = "interface_bluelight", .loops = true},
    {.effect = FineShines, .spine = "interface_greenlight", .loops = true},
};
// This relies on `FineShines` being the last effect in the enum. It compares only the counts, so a
// row listed twice could hide a missing one, and `effectShow` needs a row for each effect it is
// asked for.
static_assert(std::size(looks) == FineShines + 1);  // one for each effect

}  // namespace

CardReveal::Card CardReveal::createCard(const std::string& cardId) {
    const CardFace face = CardFace::of(cardId);
    Node* root = Layouts::load("kapai_0.csb");
    if (Node* panel = find(root, "Panel_1")) {
        panel->setAnchorPoint({0.5f, 0.5f});
        face.show(panel);
    }
    // The sound starts as soon as the face is created, while the voice waits for `showEffect`.
    playSound(entrances[static_cast<size_t>(face.quality)].sound);
    return {.face = root, .lightHolder = find(root, "Node_XG"), .quality = face.quality};
}

Spine* CardReveal::effectShow(Effect kind, Node* parent) {
    const Look& look = *std::ranges::find(looks, kind, &Look::effect);
    Spine* spine = playSpine(look.spine, parent ? parent : this,
                             {.place = look.place, .scale = look.scale, .loops = look.loops});
    if (!spine) return nullptr;
    // The list holds weak pointers, so an effect that is removed early, for example with its card,
    // is simply skipped when the rest fade.
    if (look.fadesWithCard) fadingEffects.emplace_back(spine);
    if (look.secondsShown > 0) spine->runAction(sequence(wait(look.secondsShown), removeSelf()));
    return spine;
}

void CardReveal::burst(const Burst& effects, Vec2 place) {
    const auto play = [&](Effect kind, int z) {
        Spine* spine = effectShow(kind);
        if (!spine) return;
        spine->setPosition(place);
        spine->setLocalZOrder(z);
    };
    // With `cardZ` at 2, the two effects get 1 and 3, so the card is drawn between them. This
    // works only if the card is a child of the screen too, as z orders are compared among
    // siblings.
    play(effects.behind, cardZ - 1);
    play(effects.inFront, cardZ + 1);
}

// Plays the card's voice and, when the card shows its face, the light for its quality. For epic and legendary
// cards, light first bursts through the back.
void CardReveal::showEffect(const Card& card, const Turn& turn) {
    const Entrance& entrance = entrances[static_cast<size_t>(card.quality)];
    if (entrance.voice) playSound(entrance.voice);
    if (!entrance.light) return;
    // By default, fine and rare cards shine after 0.3 s. Epic and legendary cards burst after 0.1
    // s and shine 0.3 s later, at 0.4 s. If the caller gives 0.5 s, an epic card bursts at 0.5 s
    // and shines at 0.8 s.
    const float secondsToFace = turn.secondsToFace.value_or(entrance.burst ? 0.1f : 0.3f);
    // The actions run after this method has returned, so `card` and `turn` are copied. `entrance`
    // can be held by reference because the table lives as long as the program.
    auto burstNow = [this, turn, &entrance] { burst(*entrance.burst, turn.place); };
    auto shineNow = [this, card, turn, light = *entrance.light] { shine(card, turn, light); };
    auto* burstFirst = entrance.burst ? sequence(call(burstNow), wait(0.3f)) : nullptr;
    runAction(sequence(wait(secondsToFace), burstFirst, call(shineNow)));
}

void CardReveal::shine(const Card& card, const Turn& turn, Effect light) {
    constexpr int lightZ = 1;  // in the holder
    // The face may be gone by the time the light is due. The holder is checked here because
    // `effectShow` would otherwise take a null parent as the screen itself.
    Spine* spine = card.lightHolder ? effectShow(light, card.lightHolder) : nullptr;
    if (!spine) return;
    spine->setPosition(turn.lightPlace);
    spine->setLocalZOrder(lightZ);
}

void CardReveal::fadeOutAllEffect() {
    // The exchange empties the list, so a second call does not fade the same effects again.
    for (const WeakPtr<Spine>& effect : std::exchange(fadingEffects, {})) {
        if (effect) effect->runAction(fadeOut(0.5f));
    }
}

// --- The end

void CardReveal::showButton(const WeakPtr<Node>& button, float delaySeconds) {
    auto flash = [this] {
        constexpr int buttonZ = 100;
        if (Spine* light = effectShow(ButtonComes)) light->setLocalZOrder(buttonZ);
    };
    auto appear = [button] {
        if (button) button->setVisible(true);
    };
    // The flash comes first and the button appears 0.3 s later, while the flash, which lasts 1.5
    // s, still covers it. The button is held weakly because it may be removed during the wait.
    runAction(sequence(wait(delaySeconds), call(flash), wait(0.3f), call(appear)));
}

void CardReveal::dissolve(Node* face, Vec2 centre) {
    // The face fades over 1.5 s. The dust is shown even if there is no face.
    if (face) fadeOutAction(face, 1.5f);
    Spine* dust = effectShow(Dissolves);
    if (!dust) return;
    dust->setPosition(centre);
    dust->setLocalZOrder(cardZ);
}

void CardReveal::endReveal(Node* button) {
    playSound("common_card_dissipate.mp3");
    if (button) button->setVisible(false);
    // `ButtonGoes` is marked as not fading with the card, so the call below leaves it playing. The
    // faces are not touched here; `dissolve` fades them one at a time.
    effectShow(ButtonGoes);
    fadeOutAllEffect();
}
