// Reads the keyframes of animations and calculates the values between them. A track contains the keyframes of
// one property, for example the opacity.
#include "engine/skeleton/Tracks.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/io/JsonFile.h"

namespace engine {
namespace {

// Converts the progress in time between two keyframes to the progress of the value. Both are from 0 to 1.
float eased(Ease ease, float progress) {
    switch (ease) {
        case Ease::In: return progress * progress;
        case Ease::Out: return 1 - (1 - progress) * (1 - progress);
        case Ease::Both: return progress * progress * (3 - 2 * progress);
        case Ease::Hold: return 0;
        case Ease::Even: break;
    }
    return progress;
}

float interpolate(float a, float b, float progress) {
    return a + (b - a) * progress;
}
Vec2 interpolate(Vec2 a, Vec2 b, float progress) {
    return a + (b - a) * progress;
}
Color4B interpolate(Color4B a, Color4B b, float progress) {
    auto mix = [progress](int from, int to) {
        return static_cast<int>(
            std::lround(interpolate(static_cast<float>(from), static_cast<float>(to), progress)));
    };
    return {mix(a.r, b.r), mix(a.g, b.g), mix(a.b, b.b), mix(a.a, b.a)};
}
// Flags and names change only when the next keyframe is reached.
bool interpolate(bool a, bool, float) {
    return a;
}
std::string interpolate(const std::string& a, const std::string&, float) {
    return a;
}

// The following functions return nothing if the value has the wrong type.

std::optional<Vec2> asPoint(const JsonValue& value) {
    return value.point();
}
std::optional<Vec2> asScale(const JsonValue& value) {
    return value.isNumber() ? Vec2(value.number(), value.number()) : value.point();
}
std::optional<float> asNumber(const JsonValue& value) {
    return value.isNumber() ? std::optional(value.number()) : std::nullopt;
}
std::optional<bool> asFlag(const JsonValue& value) {
    return value.isFlag() ? std::optional(value.flag()) : std::nullopt;
}
std::optional<std::string> asText(const JsonValue& value) {
    return value.isText() ? std::optional(value.text()) : std::nullopt;
}
std::optional<Color4B> asColor(const JsonValue& value) {
    return value.color();
}

std::optional<Ease> asEase(const JsonValue& value) {
    if (!value) return Ease::Even;  // the default; the file format has no word for it
    const std::string word = value.text();
    if (word == "in") return Ease::In;
    if (word == "out") return Ease::Out;
    if (word == "both") return Ease::Both;
    if (word == "hold") return Ease::Hold;
    return std::nullopt;
}

// Reads the keyframes of a property. Each is a list: the frame, the value, and optionally the easing on
// the way to this keyframe. Missing elements are read as empty values. Invalid keyframes and keyframes that
// are out of order are reported and skipped.
template <class Value>
void readTrack(JsonPart& part, const char* property, Track<Value>& track,
               std::optional<Value> (*read)(const JsonValue&)) {
    const JsonValue keys = part.value(property);
    if (!keys) return;
    bool isValid = keys.isList();
    for (size_t i = 0; i < keys.size(); ++i) {
        const JsonValue key = keys[i];
        const auto value = read(key[1]);
        const auto ease = asEase(key[2]);
        const bool hasValidFrame =
            key[0].isNumber() && (track.empty() || key[0].number() >= track.lastFrame());
        if (value && ease && hasValidFrame) {
            track.add({key[0].number(), *value, *ease});
        } else {
            isValid = false;
        }
    }
    if (!isValid) part.reportInvalid(property);
}

}  // namespace

template <class Value>
Value Track<Value>::at(float frame) const {
    auto next = std::upper_bound(keys.begin(), keys.end(), frame,
                                 [](float wanted, const Key& key) { return wanted < key.frame; });
    if (keys.empty()) return {};  // not a useful value, so callers check `empty` first
    if (next == keys.begin()) return keys.front().value;
    const Key& before = *(next - 1);
    if (next == keys.end()) return before.value;
    const float progress = (frame - before.frame) / (next->frame - before.frame);
    return interpolate(before.value, next->value, eased(next->ease, progress));
}

template class Track<Vec2>;
template class Track<float>;
template class Track<Color4B>;
template class Track<bool>;
template class Track<std::string>;

Tracks Tracks::read(JsonPart part) {
    Tracks tracks;
    readTrack(part, "at", tracks.position, asPoint);
    readTrack(part, "scale", tracks.scale, asScale);
    readTrack(part, "turn", tracks.degrees, asNumber);
    readTrack(part, "opacity", tracks.opacity, asNumber);
    readTrack(part, "color", tracks.color, asColor);
    readTrack(part, "visible", tracks.visible, asFlag);
    readTrack(part, "picture", tracks.picture, asText);
    return tracks;
}

float Tracks::lastFrame() const {
    return std::max({position.lastFrame(), scale.lastFrame(), degrees.lastFrame(), opacity.lastFrame(),
                     color.lastFrame(), visible.lastFrame(), picture.lastFrame()});
}

Vec2 readScale(JsonPart& part) {
    JsonValue value = part.value("scale");
    if (!value) return {1, 1};
    auto scale = asScale(value);
    if (!scale) part.reportInvalid("scale");
    return scale.value_or(Vec2(1, 1));
}

}  // namespace engine
