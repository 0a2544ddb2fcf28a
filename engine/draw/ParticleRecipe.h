#pragma once

#include <memory>
#include <string>

#include "engine/render/FrameCache.h"
#include "engine/render/Renderer.h"

namespace engine {

// The content of a particle file: how the sparks of an effect are created, and how they move and look.
struct ParticleRecipe {
    static constexpr int sparkLimit = 5000;  // the highest possible value of `maxSparks`

    struct Range {
        float low, high;
    };

    RefPtr<SpriteFrame> picture;
    BlendFunc blend;
    float sparksPerSecond = 0;
    float duration = -1;  // seconds; -1: forever
    size_t maxSparks = 0;

    // --- Each spark gets random values from these ranges.
    Vec2 area;                 // sparks start at most this far from the node
    Range speedX{}, speedY{};  // points per second
    Range lifetime{};          // seconds
    Range spin{};              // degrees per second

    // --- The same for all sparks
    Vec2 acceleration;  // points per second squared
    // The values at the start and at the end of a spark's life
    float firstSize = 0, lastSize = 0;  // points
    Color4B firstColor, lastColor;

    static std::unique_ptr<const ParticleRecipe> read(const std::string& file);  // null on failure
};

}  // namespace engine
