// Reads particle files. Example of an effect that burns for two seconds:
//
//     {"picture": "spark.png", "blend": "add",
//      "rate": 50, "most": 100, "duration": 120,
//      "area": [20, 5], "speed": [[-10, 40], [10, 80]], "life": [30, 60], "spin": [-90, 90],
//      "pull": [0, -100], "size": [16, 4], "color": [[255, 200, 80], [255, 0, 0, 0]]}
//
// "duration" and "life" are in frames. All other values are per second: "rate" in sparks, "speed" and "pull"
// in points, and "spin" in degrees. "speed" contains the lowest and the highest speed, "life" and "spin" also
// contain the lowest and the highest value. "size" and "color" contain the values at the start and at the end
// of a spark's life.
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
    const Vec2 range = part.point(member);
    return {.low = range.x, .high = range.y};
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
