/*
 * Places slanted pictures over the board, animates them and has the animations remove them.
 * `DisplayCommbo` and `flyOff` both ask `claimPlace` for a position, which also records the
 * picture in `words` so that later pictures avoid it. `words` holds weak pointers, because the
 * animations remove pictures without updating it. `endWords` takes the recorded pictures away
 * early. The flight curve and the screen shake do not use `words`.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <optional>

#include "CoreFight/PlayLayer.h"
#include "Numbers.h"
#include "Tools/AudioManager.h"
#include "Tools/PathTools.h"
#include "Tools/ShakeAction.h"
#include "Tools/SkyMoveBy.h"
#include "Tools/SkyRotateBy.h"
#include "engine/base/Random.h"
#include "engine/draw/BitmapLabel.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"

// Short announcements over the board: combos, surges and extra turns.

namespace {

constexpr Vec2 comboOffset{-90, -42};  // from the middle of the match to the announcement

}  // namespace

void PlayLayer::DisplayCommbo(std::vector<Vec2> places) {
    // A count below 2 would give a negative index into `looks`, and an empty list would divide by
    // zero.
    if (comboCount < 2 || places.empty()) return;
    struct Look {
        const char* font;
        const char* picture;
        Vec2 offset;
    };
    static constexpr std::array<Look, 3> looks{{{"pic_combo_0.fnt", "pic_combo.png", {8, 30}},
                                                {"pic_combo_1.fnt", "pic_combo1.png", {2, 23}},
                                                {"pic_combo_2.fnt", "pic_combo2.png", {8, 20}}}};
    // The look changes every two combos and then stays: 2 and 3 give index 0, 4 and 5 give 1, 6
    // and more give 2.
    const Look& look = looks[static_cast<size_t>(std::min(comboCount / 2 - 1, 2))];
    auto* picture = Sprite::create(look.picture);
    const Size size = picture->getContentSize();
    auto* number = BitmapLabel::create(look.font, std::to_string(comboCount));
    number->setAnchorPoint({0, 0});
    number->setPosition(Vec2(size.width, size.height) - look.offset);
    picture->addChild(number);

    const Vec2 centre =
        std::accumulate(places.begin(), places.end(), Vec2()) / static_cast<float>(places.size());
    auto* container = Node::create();
    addChild(container, wordsZ);
    picture->setPosition(claimPlace(centre + boardOffset + comboOffset, picture));
    picture->setRotation(-30);
    container->addChild(picture);
    NodeRotateToLayer(picture, container);
}

// Moves a slanted picture inwards if it would extend over the edge of the board.
Vec2 PlayLayer::keptOnBoard(Vec2 place, Node* picture) const {
    // The height limits both axes, so the board is treated as square. The picture must not be
    // wider than the board, or `std::clamp` gets a lower limit above the upper one.
    const float reach = picture->getContentSize().width / 2, edge = boardPanel->getContentSize().height;
    const Vec2 inside = place - boardOffset;
    return boardOffset +
           Vec2(std::clamp(inside.x, reach, edge - reach), std::clamp(inside.y, reach / 2, edge - reach / 2));
}

// Reserves a free place for a new picture: `place` itself, or the next free line above or below it. If the
// board is full, the picture covers others.
Vec2 PlayLayer::claimPlace(Vec2 place, Node* picture) {
    constexpr float lineHeight = 110;  // enough for slanted words
    // Forgets pictures that are gone, since `isTaken` reads the position of each entry.
    std::erase_if(words, [](const WeakPtr<Node>& one) { return !one; });
    const auto isTaken = [this, picture](Vec2 there) {
        return std::any_of(words.begin(), words.end(), [=](Node* one) {
            const Vec2 apart = there - one->getPosition();
            const float widths = picture->getContentSize().width + one->getContentSize().width;
            // The 1 keeps neighbouring lines free despite rounding: pictures 110 apart do not
            // collide, those 108 apart can.
            return std::abs(apart.y) < lineHeight - 1 && std::abs(apart.x) < widths / 2;
        });
    };
    const Vec2 wanted = keptOnBoard(place, picture);
    const auto firstFree = [&](float step) -> std::optional<Vec2> {
        // Ends at the first line that `keptOnBoard` would move, which means that it is off the
        // board.
        for (Vec2 there = wanted; keptOnBoard(there, picture) == there; there.y += step) {
            if (!isTaken(there)) return there;
        }
        return std::nullopt;
    };
    std::optional<Vec2> chosen = firstFree(lineHeight);
    if (!chosen) chosen = firstFree(-lineHeight);
    // Only the picture is recorded, not its place, so the caller must set the returned position
    // before the next claim.
    words.emplace_back(picture);
    return chosen.value_or(wanted);
}

void PlayLayer::endWords() {
    for (Node* one : words) {
        if (one) one->removeFromParent();
    }
    words.clear();
}

void PlayLayer::announce(const char* lettering, const char* sound, Vec2 place) {
    AudioManager::getInstance()->PlaySound(sound);
    // `place` counts from the corner of the board, but `flyOff` expects a position in the layer.
    flyOff(lettering, place + boardOffset);
}

void PlayLayer::flyOff(const char* lettering, Vec2 place) {
    auto* picture =
        Sprite::create(PathTools::getInstance()->convertRealPath(lettering, PathKind::LocalImage));
    picture->setPosition(claimPlace(place, picture));
    picture->setRotation(-30);
    addChild(picture, wordsZ);
    NodeRotateToLayerOne(picture);
}

// Turns a picture upright, and then removes it with its container.
void PlayLayer::NodeRotateToLayer(Node* node, Node* container) {
    // The pointer is weak because the container may be gone before the action ends.
    node->runAction(sequence(turnTo(0.5f, 7), wait(0.3f), call([holder = WeakPtr(container)] {
                                 if (holder) holder->removeFromParent();
                             })));
}

// Lets a picture swing, fade and disappear.
void PlayLayer::NodeRotateToLayerOne(Node* node) {
    if (!node) return;
    node->runAction(SkyMoveBy::create(1, Vec2(50, 5), 0.4f, 8));
    node->runAction(
        sequence(turnBy(0.4f, 20), SkyRotateBy::create(0.6f, 18, -5), fadeOut(0.3f), removeSelf()));
}

ActionInterval* PlayLayer::createFlyEffect(Vec2 from, Vec2 to, float seconds) {
    const Size screen = Director::getInstance()->getVisibleSize();
    const Vec2 detour =
        Vec2(Random::forEffects(0, screen.width), Random::forEffects(0, screen.height)) - from;
    // All points are relative to the start, so the node must be at `from` when the action begins.
    return bezierBy(seconds, detour, detour, to - from);
}

// Handles "cmd_shakealllayer", which `shake` sends.
void PlayLayer::ScreenVibrationEffectcy(Ref* amplitude) {
    if (!AudioManager::getInstance()->getAudioVibrateState()) return;
    // The sender must pass the address of a `Vec2`, not a real `Ref`. For example, {5, 2} shakes
    // for 0.5 seconds by 6 points.
    const auto [tenthsOfASecond, strength] = *reinterpret_cast<const Vec2*>(amplitude);
    const float points = strength * 3;
    runAction(ShakeAction::create(tenthsOfASecond * 0.1f, points, points));
}
