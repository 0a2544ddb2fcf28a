#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/Geometry.h"

namespace engine {

class JsonPart;

// How a value changes between the previous keyframe and this one: at constant speed, accelerating (ease in),
// decelerating (ease out), first accelerating and then decelerating, or not until this keyframe is reached.
enum class Ease : uint8_t { Even, In, Out, Both, Hold };

// The keyframes of one property, such as the opacity. Before the first keyframe, the property has the first
// value, and after the last keyframe the last value. If two keyframes have the same time, the value jumps.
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

// All tracks of one node or part of a skeleton. Properties without keyframes keep their values.
struct Tracks {
    Track<Vec2> position, scale;
    Track<float> degrees, opacity;
    Track<Color4B> color;
    Track<bool> visible;
    Track<std::string> picture;

    static Tracks read(JsonPart part);
    float lastFrame() const;
};

Vec2 readScale(JsonPart& part);  // reads the member "scale", which is one number or two; the default is 1

}  // namespace engine
