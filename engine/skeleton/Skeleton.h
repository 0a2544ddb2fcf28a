#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/render/FrameCache.h"
#include "engine/skeleton/Tracks.h"

namespace engine {

// The content of a skeletal animation file: the parts of the skeleton in their resting positions, and the
// animations that move them.
struct Skeleton {
    // A part moves with its parent, and its `position` is relative to the parent's position. The anchor is
    // the point of the picture that is placed at `position`.
    struct Part {
        int parent = -1;  // the index of an earlier part; -1: attached to the skeleton itself
        RefPtr<SpriteFrame> picture;
        Vec2 position, anchor{0.5f, 0.5f}, scale{1, 1};
        float degrees = 0, opacity = 255;
        Color4B color;
        bool isVisible = true;
        bool isAdditive = false;  // drawn with additive blending, like light
    };

    struct Animation {
        float lastFrame = 0;
        std::vector<Tracks> tracks;    // of the parts that the animation moves
        std::vector<int> trackOfPart;  // for each part, an index in `tracks`; -1 if the part does not move
    };

    Size size;
    std::vector<Part> parts;
    std::unordered_map<std::string, RefPtr<SpriteFrame>> pictures;  // by name
    std::unordered_map<std::string, Animation> animations;          // by name

    // Returns null if one of the files is missing or corrupt, which is reported.
    static std::shared_ptr<const Skeleton> read(const std::string& json, const std::string& atlas);
};

}  // namespace engine
