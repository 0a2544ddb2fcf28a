#include "UI/Draws/CardReveal.h"

#include <array>
#include <utility>

#include "Tools/AudioManager.h"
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
    // In the order of `Effect`.
    static const std::array<Look, 14> table{{
        {"interface_buttonappears", false, {667, 75}, 1.5f, false},
        {"interface_buttondisappear", false, {667, 75}, 1.5f, false},
        {"interface_carddissipate", false, {440, 330}, 1, false},
        {"interface_backofcard", true, {162, 243}, 1, false},
        {"guide_expertcard_1"},
        {"guide_expertcard_2"},
        {"interface_orangeturn_02"},
        {"interface_orangeturn_01"},
        {"interface_orangelight", true},
        {"interface_purpleturn_02"},
        {"interface_purpleturn_01"},
        {"interface_purplelight", true},
        {"interface_bluelight", true},
        {"interface_greenlight", true},
    }};
    return table[kind];
}

void playIfAny(const char* sound) {
    if (sound) AudioManager::getInstance()->PlaySound(sound, false);
}

}  // namespace

Node* CardReveal::createCard(const std::string& cardId) {
    const CardFace face = CardFace::of(cardId);
    Node* root = Layouts::load("kapai_0.csb");
    effectHolder = find(root, "Node_XG");
    if (Node* panel = find(root, "Panel_1")) {
        panel->setAnchorPoint(middle);
        face.show(panel);
    }
    quality = face.quality;
    playIfAny(sounds[static_cast<size_t>(quality)]);
    return root;
}

Spine* CardReveal::effectShow(Effect kind) {
    const Look& look = lookOf(kind);
    Spine* spine = CREATE_COMMON_SPINE(look.spine, this, false, middle);
    if (!spine) return nullptr;
    spine->setPosition(look.place);
    spine->setScale(look.scale);
    spine->setAnimation(0, "animation", look.loops);
    if (look.fadesWithCard) lights.emplace_back(spine);
    if (kind == ButtonComes) spine->runAction(sequence(wait(1.5f), removeSelf()));
    return spine;
}

void CardReveal::burst(Effect behind, Effect front, Vec2 place) {
    for (auto [kind, z] : {std::pair(behind, behindCardZ), std::pair(front, inFrontOfCardZ)}) {
        Spine* spine = effectShow(kind);
        if (!spine) continue;
        spine->setPosition(place);
        spine->setLocalZOrder(z);
    }
}

void CardReveal::showEffect() {
    playIfAny(voices[static_cast<size_t>(quality)]);
    if (quality == Normal) return;
    const float defaultDelay = quality >= Epic ? 0.1f : 0.3f;
    const float delay = secondsUntilTurned > 0 ? secondsUntilTurned : defaultDelay;
    // Each light keeps its own holder, because the player may turn the next card before this one shines.
    auto shine = [this, holder = effectHolder](Effect kind) {
        return call([this, kind, holder] {
            Spine* light = holder ? effectShow(kind) : nullptr;
            if (!light) return;
            const RefPtr<Spine> held = light;
            light->removeFromParent();
            light->setPosition(lightPlace);
            holder->addChild(light, behindCardZ);
        });
    };
    auto turn = [this, place = revealPlace](Effect behind, Effect front) {
        return call([this, place, behind, front] { burst(behind, front, place); });
    };
    switch (quality) {
        case Legendary:
            runAction(
                sequence(wait(delay), turn(LegendTurnsBehind, LegendTurns), wait(0.3f), shine(LegendShines)));
            break;
        case Epic:
            runAction(sequence(wait(delay), turn(EpicTurnsBehind, EpicTurns), wait(0.3f), shine(EpicShines)));
            break;
        default: runAction(sequence(wait(delay), shine(quality == Rare ? RareShines : FineShines))); break;
    }
}

void CardReveal::fadeOutAllEffect() {
    for (const WeakPtr<Spine>& light : std::exchange(lights, {})) {
        if (light) light->runAction(fadeOut(0.5f));
    }
}
