// Reads particle files. Example of an effect that burns for two seconds:
//
//     {"picture": "spark.png", "blend": "add",
//      "rate": 50, "most": 100, "duration": 120,
//      "area": [20, 5], "speed": [[-10, 40], [10, 80]], "life": [30, 60], "spin": [-90, 90],
//      "pull": [0, -100], "size": [16, 4], "color": [[255, 200, 80], [255, 0, 0, 0]]}
//
// The whole effect:
//     rate      new sparks per second
//     most      the highest number of sparks at the same time
//     duration  frames; without it, the effect never ends
//     area      sparks start at most this far from the middle, in points
//     pull      the acceleration, in points per second squared
// Each spark gets a random value between the lowest and the highest one:
//     speed     points per second
//     life      frames
//     spin      degrees per second
// Values at the start and at the end of a spark's life:
//     size      points
//     color     red, green, blue and optionally alpha
#include "engine/draw/ParticleRecipe.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "engine/io/JsonFile.h"

namespace engine {
namespace {

// Reads a member that is a list of two values, for example [[0, 10], [5, 20]]. Returns nothing if it is
// missing or if `read` does not accept both values.
template <class Value>
std::optional<std::pair<Value, Value>> readPair(JsonPart& part, const char* member,
                                                std::optional<Value> (*read)(const JsonValue&)) {
    const JsonValue list = part.value(member);
    if (!list) return std::nullopt;
    const auto first = read(list[0]), second = read(list[1]);
    if (first && second && list.size() == 2) return std::pair(*first, *second);
    part.reportInvalid(member);
    return std::nullopt;
}

ParticleRecipe::Range readRange(JsonPart& part, const char* member) {
    const Vec2 numbers = part.point(member);  // any list of two numbers
    return {.low = numbers.x, .high = numbers.y};
}

BlendFunc readBlend(JsonPart& part) {
    const std::string blend = part.text("blend");
    if (blend == "add") return BlendFunc::additive();
    if (!blend.empty()) part.reportInvalid("blend");
    return {};
}

}  // namespace

std::unique_ptr<const ParticleRecipe> ParticleRecipe::read(const std::string& file) {
    auto json = JsonFile::read(file, "particles");
    if (!json) return nullptr;
    JsonPart top = json->top();
    auto recipe = std::make_unique<ParticleRecipe>();
    recipe->picture = findPicture(top.text("picture"));
    recipe->blend = readBlend(top);
    recipe->sparksPerSecond = std::max(top.number("rate"), 0.0f);
    recipe->maxSparks = static_cast<size_t>(std::clamp(top.integer("most"), 0, sparkLimit));
    const float frames = top.number("duration", -1);
    if (frames >= 0) recipe->duration = frames / framesPerSecond;

    recipe->area = top.point("area");
    if (auto speed = readPair<Vec2>(top, "speed", [](const JsonValue& value) { return value.point(); })) {
        const auto [lowest, highest] = *speed;
        recipe->speedX = {lowest.x, highest.x};
        recipe->speedY = {lowest.y, highest.y};
    }
    recipe->lifetime = readRange(top, "life");
    recipe->lifetime.low /= framesPerSecond;
    recipe->lifetime.high /= framesPerSecond;
    recipe->spin = readRange(top, "spin");

    recipe->acceleration = top.point("pull");
    const Vec2 sizes = top.point("size");
    recipe->firstSize = sizes.x;
    recipe->lastSize = sizes.y;
    if (auto color = readPair<Color4B>(top, "color", [](const JsonValue& value) { return value.color(); })) {
        recipe->firstColor = color->first;
        recipe->lastColor = color->second;
    }
    return recipe;
}

}  // namespace engine
