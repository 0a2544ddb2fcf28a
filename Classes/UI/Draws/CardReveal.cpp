#include "UI/Draws/CardReveal.h"

#include <array>
#include <utility>

#include "UI/CardFace.h"
#include "UI/ScreenTools.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"

namespace {

constexpr Vec2 middle{0.5f, 0.5f};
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
    bool fadesWithCard = true;
};

const Look& lookOf(CardReveal::Effect kind) {
    static const std::array<Look, 14> table{{
        {"interface_buttonappears", false, {667, 75}, 1.5f, false},    // ButtonComes
        {"interface_buttondisappear", false, {667, 75}, 1.5f, false},  // ButtonGoes
        {"interface_carddissipate", false, {440, 330}, 1, false},      // Dissolves
        {"interface_backofcard", true, {162, 243}, 1, false},          // BackGlows
        {"guide_expertcard_1"},                                        // BackBurstsBehind
        {"guide_expertcard_2"},                                        // BackBursts
        {"interface_orangeturn_02"},                                   // LegendTurns
        {"interface_orangeturn_01"},                                   // LegendTurnsBehind
        {"interface_orangelight", true},                               // LegendShines
        {"interface_purpleturn_02"},                                   // EpicTurns
        {"interface_purpleturn_01"},                                   // EpicTurnsBehind
        {"interface_purplelight", true},                               // EpicShines
        {"interface_bluelight", true},                                 // RareShines
        {"interface_greenlight", true},                                // FineShines
    }};
    return table[kind];
}

}  // namespace

CardReveal::Card CardReveal::createCard(const std::string& cardId) {
    const CardFace face = CardFace::of(cardId);
    Node* root = Layouts::load("kapai_0.csb");
    if (Node* panel = find(root, "Panel_1")) {
        panel->setAnchorPoint(middle);
        face.show(panel);
    }
    playSound(sounds[static_cast<size_t>(face.quality)]);
    return {.face = root, .lightHolder = find(root, "Node_XG"), .quality = face.quality};
}

Spine* CardReveal::effectShow(Effect kind, Node* parent) {
    const Look& look = lookOf(kind);
    Spine* spine = playSpine(look.spine, parent ? parent : this,
                             {.place = look.place, .scale = look.scale, .loops = look.loops});
    if (!spine) return nullptr;
    if (look.fadesWithCard) lights.emplace_back(spine);
    if (kind == ButtonComes) spine->runAction(sequence(wait(1.5f), removeSelf()));
    return spine;
}

void CardReveal::burst(Effect behindCard, Effect inFrontOfCard, Vec2 place) {
    for (auto [kind, z] : {std::pair(behindCard, behindCardZ), std::pair(inFrontOfCard, inFrontOfCardZ)}) {
        Spine* spine = effectShow(kind);
        if (!spine) continue;
        spine->setPosition(place);
        spine->setLocalZOrder(z);
    }
}

void CardReveal::showEffect(const Card& card, const Turn& turn) {
    if (const char* voice = voices[static_cast<size_t>(card.quality)]) playSound(voice);
    if (card.quality == Normal) return;
    auto shine = [this, holder = card.lightHolder, place = turn.lightPlace](Effect kind) {
        return call([this, kind, holder, place] {
            Spine* light = holder ? effectShow(kind, holder) : nullptr;
            if (!light) return;
            light->setPosition(place);
            light->setLocalZOrder(behindCardZ);
        });
    };
    auto burstHere = [this, place = turn.place](Effect behind, Effect inFront) {
        return call([this, place, behind, inFront] { burst(behind, inFront, place); });
    };
    const float defaultSeconds = card.quality >= Epic ? 0.1f : 0.3f;
    ActionInterval* untilFace = wait(turn.secondsToFace.value_or(defaultSeconds));
    switch (card.quality) {
        case Legendary:
            runAction(sequence(untilFace, burstHere(LegendTurnsBehind, LegendTurns), wait(0.3f),
                               shine(LegendShines)));
            break;
        case Epic:
            runAction(
                sequence(untilFace, burstHere(EpicTurnsBehind, EpicTurns), wait(0.3f), shine(EpicShines)));
            break;
        default: runAction(sequence(untilFace, shine(card.quality == Rare ? RareShines : FineShines))); break;
    }
}

void CardReveal::fadeOutAllEffect() {
    for (const WeakPtr<Spine>& light : std::exchange(lights, {})) {
        if (light) light->runAction(fadeOut(0.5f));
    }
}
