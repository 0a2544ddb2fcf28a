#pragma once

#include <optional>
#include <string>

#include "Forward.h"
#include "Prelude.h"

// Skeletal animations. Light effects, such as rays and flashes, use additive blending: they brighten the
// pictures behind them instead of covering them.

// The options of `playSpine`.
struct SpineLook {
    std::optional<Vec2> place{};  // by default, the centre of the parent
    int z = 1000;
    float scale = 1;
    bool isLight = false;
    bool loops = false;
    Vec2 anchor{0.5f, 0.5f};
};
// Adds an animation to the parent and plays it. If there is no parent, or no animation with this name,
// returns null.
Spine* playSpine(const std::string& name, Node* parent, const SpineLook& look = {});

// Adds an animation to the middle of the parent without starting it. Returns null if there is no animation
// with this name. Set `additive` for light effects.
Spine* CREATE_COMMON_SPINE(const std::string& name, Node* parent, bool additive = false,
                           Vec2 anchor = {0.5f, 0.5f});
// Like `CREATE_COMMON_SPINE`, but uses additive blending if the name contains "_1".
Spine* CREATE_CARD_SPINE(const std::string& name, Node* parent, Vec2 anchor = {0.5f, 0.5f});
