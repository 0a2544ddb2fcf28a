#include "engine/draw/Particle.h"

#include <algorithm>

#include "engine/base/Random.h"
#include "engine/draw/Quad.h"
#include "engine/io/JsonFile.h"
#include "engine/render/FrameCache.h"

namespace engine {

struct ParticleRecipe {
    RefPtr<SpriteFrame> picture;
    BlendFunc blend;
    float sparksPerSecond = 0, durationInFrames = -1;
    size_t maxSparks = 0;
    Vec2 area;                       // sparks start at most this far from the node
    Vec2 lowestSpeed, highestSpeed;  // points per second
    Vec2 acceleration;               // points per second, gained every second
    Vec2 lifetime, spin;             // lowest and highest value, in seconds and in degrees per second
    Vec2 size;                       // at the start and at the end of a spark's life, in points
    Color4B firstColor, lastColor;
};

struct Particle::Spark {
    Vec2 position, speed;
    float age = 0, lifetime = 0;  // seconds
    float degrees = 0, spin = 0;
};

namespace {

constexpr int sparkLimit = 5000;  // whatever the file says

std::shared_ptr<const ParticleRecipe> readRecipe(const std::string& file) {
    auto json = JsonFile::read(file, "particles");
    if (!json) return nullptr;
    JsonPart top = json->top();
    auto recipe = std::make_shared<ParticleRecipe>();
    recipe->picture = findPicture(top.text("picture"));
    std::string blend = top.text("blend");
    if (blend == "add") recipe->blend = BlendFunc::additive();
    if (blend != "add" && !blend.empty()) top.reportInvalid("blend");
    recipe->sparksPerSecond = std::max(top.number("rate"), 0.0f);
    recipe->maxSparks = static_cast<size_t>(std::clamp(top.integer("most"), 0, sparkLimit));
    recipe->durationInFrames = top.number("duration", -1);
    recipe->area = top.point("area");
    recipe->lifetime = top.point("life") / framesPerSecond;
    recipe->acceleration = top.point("pull");
    recipe->size = top.point("size");
    recipe->spin = top.point("spin");

    // The members "speed" and "color" are lists of two lists.
    auto readPair = [&](const char* member, size_t minLength, auto&& take) {
        const JsonValue list = top.value(member);
        if (!list) return;
        const bool isValid = list.size() == 2 && list[0].size() >= minLength && list[1].size() >= minLength;
        if (!isValid) return top.reportInvalid(member);
        take(list[0], list[1]);
    };
    auto point = [](JsonValue v) { return Vec2(v[0].number(), v[1].number()); };
    auto color = [](JsonValue v) {
        auto part = [&](size_t i) { return static_cast<int>(std::clamp(v[i].number(255), 0.0f, 255.0f)); };
        return Color4B(part(0), part(1), part(2), part(3));
    };
    readPair("speed", 2, [&](JsonValue low, JsonValue high) {
        recipe->lowestSpeed = point(low);
        recipe->highestSpeed = point(high);
    });
    readPair("color", 3, [&](JsonValue from, JsonValue to) {
        recipe->firstColor = color(from);
        recipe->lastColor = color(to);
    });
    return recipe;
}

float randomIn(Vec2 range) {
    return range.x < range.y ? Random::look(range.x, range.y) : range.x;
}

float interpolate(float from, float to, float part) {
    return from + (to - from) * part;
}

}  // namespace

Particle::Particle() {
    handDownTint(true);
}

Particle::~Particle() = default;

Particle* Particle::create(const std::string& file) {
    auto* node = handOut(new Particle);
    node->recipe = readRecipe(file);
    if (node->recipe) {
        if (node->recipe->durationInFrames >= 0)
            node->duration = node->recipe->durationInFrames / framesPerSecond;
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
        if (sparks.size() >= recipe->maxSparks) continue;
        const Vec2 area = recipe->area, low = recipe->lowestSpeed, high = recipe->highestSpeed;
        sparks.push_back({.position = {randomIn({-area.x, area.x}), randomIn({-area.y, area.y})},
                          .speed = {randomIn({low.x, high.x}), randomIn({low.y, high.y})},
                          .lifetime = randomIn(recipe->lifetime),
                          .spin = randomIn(recipe->spin)});
    }
    if (isOver && sparks.empty() && removesItself) removeFromParent();
}

void Particle::draw(Renderer& renderer, const DrawState& state) {
    if (!recipe || !recipe->picture || !recipe->picture->getTexture()) return;
    std::vector<Vertex> corners(sparks.size() * 4);
    Vertex* out = corners.data();
    const Color4B &first = recipe->firstColor, &last = recipe->lastColor;
    for (const Spark& spark : sparks) {
        const float part = spark.age < spark.lifetime ? spark.age / spark.lifetime : 1;  // of its life so far
        float edge = std::max(interpolate(recipe->size.x, recipe->size.y, part), 0.0f);
        auto tone = [&](int from, int to) {
            return static_cast<int>(interpolate(float(from), float(to), part));
        };
        Color4B color(tone(first.r, last.r), tone(first.g, last.g), tone(first.b, last.b),
                      tone(first.a, last.a));
        const Affine transform = state.transform * placeAt(spark.position, spark.degrees);
        writeQuad(out, transform, {-edge / 2, -edge / 2, edge, edge}, color * state.tint,
                  recipe->picture->getUpperLeft(), recipe->picture->getLowerRight());
        out += 4;
    }
    renderer.quads(corners, {recipe->picture->getTexture(), recipe->blend, getShader()});
}

}  // namespace engine
