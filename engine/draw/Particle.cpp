#include "engine/draw/Particle.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "engine/base/Random.h"
#include "engine/draw/Quad.h"
#include "engine/io/JsonFile.h"
#include "engine/render/FrameCache.h"

namespace engine {

struct ParticleRecipe {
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
    Vec2 acceleration;                  // points per second, gained every second
    float firstSize = 0, lastSize = 0;  // points; at the start and at the end of a spark's life
    Color4B firstColor, lastColor;
};

struct Particle::Spark {
    Vec2 position, speed;
    float age = 0, lifetime = 0;  // seconds
    float degrees = 0, spin = 0;
};

namespace {

using Range = ParticleRecipe::Range;

constexpr int sparkLimit = 5000;  // whatever the file says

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

Range toRange(Vec2 lowAndHigh) {
    return {lowAndHigh.x, lowAndHigh.y};
}

std::unique_ptr<const ParticleRecipe> readRecipe(const std::string& file) {
    auto json = JsonFile::read(file, "particles");
    if (!json) return nullptr;
    JsonPart top = json->top();
    auto recipe = std::make_unique<ParticleRecipe>();
    recipe->picture = findPicture(top.text("picture"));
    const std::string blend = top.text("blend");
    if (blend == "add") recipe->blend = BlendFunc::additive();
    if (blend != "add" && !blend.empty()) top.reportInvalid("blend");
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
    recipe->lifetime = toRange(top.point("life") / framesPerSecond);
    recipe->spin = toRange(top.point("spin"));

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

float randomIn(Range range) {
    return range.low < range.high ? Random::forEffects(range.low, range.high) : range.low;
}

float interpolate(float from, float to, float part) {
    return from + (to - from) * part;
}

Color4B interpolate(Color4B from, Color4B to, float part) {
    auto mix = [part](int a, int b) { return static_cast<int>(interpolate(float(a), float(b), part)); };
    return {mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), mix(from.a, to.a)};
}

}  // namespace

Particle::Particle() {
    setTintsChildren(true);
}

Particle::~Particle() = default;

Particle* Particle::create(const std::string& file) {
    auto* node = autoreleased(new Particle);
    node->recipe = readRecipe(file);
    if (node->recipe) {
        node->duration = node->recipe->duration;
        node->setAnimated(true);
    }
    return node;
}

int Particle::alive() const {
    return static_cast<int>(sparks.size());
}

void Particle::animate(float seconds) {
    for (Spark& spark : sparks) {
        spark.age += seconds;
        spark.speed += recipe->acceleration * seconds;
        spark.position += spark.speed * seconds;
        spark.degrees += spark.spin * seconds;
    }
    std::erase_if(sparks, [](const Spark& spark) { return spark.age >= spark.lifetime; });

    age += seconds;
    const bool isOver = duration >= 0 && age > duration;
    dueSparks = isOver ? 0 : std::min(dueSparks + recipe->sparksPerSecond * seconds, float(sparkLimit));
    for (; dueSparks >= 1; dueSparks -= 1) {
        const bool hasRoom = sparks.size() < recipe->maxSparks;  // otherwise, sparks that are due are dropped
        if (hasRoom) addSpark();
    }
    if (isOver && sparks.empty() && removesItself) removeFromParent();
}

void Particle::addSpark() {
    const Vec2 area = recipe->area;
    sparks.push_back({.position = {randomIn({-area.x, area.x}), randomIn({-area.y, area.y})},
                      .speed = {randomIn(recipe->speedX), randomIn(recipe->speedY)},
                      .lifetime = randomIn(recipe->lifetime),
                      .spin = randomIn(recipe->spin)});
}

void Particle::draw(Renderer& renderer, const DrawState& state) {
    if (!recipe || !recipe->picture || !recipe->picture->getTexture()) return;
    std::vector<Vertex> corners(sparks.size() * 4);
    Vertex* out = corners.data();
    for (const Spark& spark : sparks) {
        const float partOfLife = spark.age < spark.lifetime ? spark.age / spark.lifetime : 1;
        const float edge = std::max(interpolate(recipe->firstSize, recipe->lastSize, partOfLife), 0.0f);
        const Color4B color = interpolate(recipe->firstColor, recipe->lastColor, partOfLife);
        writeQuad(out, state.transform * placeAt(spark.position, spark.degrees),
                  {-edge / 2, -edge / 2, edge, edge}, color * state.tint, recipe->picture->getArea());
        out += 4;
    }
    renderer.quads(corners, {recipe->picture->getTexture(), recipe->blend, getShader()});
}

}  // namespace engine
