#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/Geometry.h"

namespace engine {

class JsonPart;

// How a value arrives at its key: evenly, speeding up, slowing down, both; or not before the key's frame.
enum class Ease : uint8_t { Even, In, Out, Both, Hold };

// The values of one property over time. Before the first key the first value holds, after the last key the
// last one; keys of one frame jump.
template <class Value>
class Track {
public:
    struct Key {
        float frame;
        Value value;
        Ease ease;
    };

    bool empty() const { return keys.empty(); }
    float lastFrame() const { return keys.empty() ? 0 : keys.back().frame; }
    void add(Key key) { keys.push_back(std::move(key)); }
    Value at(float frame) const;

private:
    std::vector<Key> keys;
};

// How one node or part moves. All values are absolute, so that a pose depends on the frame alone.
struct Tracks {
    Track<Vec2> at, scale;
    Track<float> turn, opacity;
    Track<Color4B> color;
    Track<bool> visible;
    Track<std::string> picture;

    static Tracks read(JsonPart part);
    float lastFrame() const;
};

Vec2 readScale(JsonPart& part);  // "scale": a number or two; 1 when it is left out

}  // namespace engine
