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

constexpr std::array<const char*, qualityCount> sounds{"common_card_normal.mp3", "common_card_excellent.mp3",
                                                       "common_card_rare.mp3", "common_card_epic.mp3",
                                                       "common_card_legendary.mp3"};
constexpr std::array<const char*, qualityCount> voices{nullptr, "voice_card_excellent.mp3",
                                                       "voice_card_rare.mp3", "voice_card_epic.mp3",
                                                       "voice_card_legendary.mp3"};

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
    playSound(sounds[static_cast<size_t>(face.quality)]);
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
    if (const char* voice = voices[static_cast<size_t>(card.quality)]) playSound(voice);
    const float defaultSeconds = card.quality >= Epic ? 0.1f : 0.3f;
    ActionInterval* untilFace = wait(turn.secondsToFace.value_or(defaultSeconds));
    auto burstNow = [this, turn](Effect behind, Effect inFront) {
        return call([this, turn, behind, inFront] { burst(behind, inFront, turn.place); });
    };
    auto shineNow = [this, card, turn](Effect light) {
        return call([this, card, turn, light] { shine(card, turn, light); });
    };
    switch (card.quality) {
        case Normal: break;
        case Fine: runAction(sequence(untilFace, shineNow(FineShines))); break;
        case Rare: runAction(sequence(untilFace, shineNow(RareShines))); break;
        case Epic:
            runAction(
                sequence(untilFace, burstNow(EpicTurnsBehind, EpicTurns), wait(0.3f), shineNow(EpicShines)));
            break;
        case Legendary:
            runAction(sequence(untilFace, burstNow(LegendTurnsBehind, LegendTurns), wait(0.3f),
                               shineNow(LegendShines)));
            break;
        default: break;
    }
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
