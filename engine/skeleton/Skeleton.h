#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/render/FrameCache.h"
#include "engine/skeleton/Tracks.h"

namespace engine {

// A parsed skeletal animation: its parts at rest, and how each animation moves them.
struct Skeleton {
    // `at` is the point on which others hang; the picture lies around it by its anchor.
    struct Part {
        int parent = -1;  // an earlier part; none: the skeleton
        RefPtr<SpriteFrame> picture;
        Vec2 at, anchor{0.5f, 0.5f}, scale{1, 1};
        float turn = 0, opacity = 255;
        Color4B color;
        bool visible = true, light = false;
    };

    struct Animation {
        float length = 0;               // last frame
        std::vector<Tracks> tracks;     // those that there are
        std::vector<int> tracksOfPart;  // -1: rests
    };

    Size size;
    std::vector<Part> parts;
    std::unordered_map<std::string, RefPtr<SpriteFrame>> pictures;  // of the atlas
    std::unordered_map<std::string, Animation> animations;

    static std::shared_ptr<const Skeleton> read(const std::string& json, const std::string& atlas);
};

}  // namespace engine
