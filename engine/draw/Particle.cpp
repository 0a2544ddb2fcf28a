// Moves and draws a particle effect. A `Particle` is a whole effect, which consists of many small pictures:
// the sparks.
#include "engine/draw/Particle.h"

#include <algorithm>

#include "engine/base/Random.h"
#include "engine/draw/ParticleRecipe.h"
#include "engine/draw/Quad.h"

namespace engine {

// The position is relative to the node, because `draw` applies the node's transform on top. Sparks
// that already exist therefore move along with the node.
struct Particle::Spark {
    Vec2 position, speed;
    float age = 0, lifetime = 0;  // seconds
    float degrees = 0, spin = 0;
};

namespace {

// Equal or reversed limits give the low one, so {20, 5} always yields 20.
float randomIn(ParticleRecipe::Range range) {
    return range.low < range.high ? Random::forEffects(range.low, range.high) : range.low;
}

float interpolate(float from, float to, float progress) {
    return from + (to - from) * progress;
}

// Fractions are cut off: halfway from 255 to 0 gives 127.
Color4B interpolate(Color4B from, Color4B to, float progress) {
    auto mix = [progress](int a, int b) {
        return static_cast<int>(interpolate(float(a), float(b), progress));
    };
    return {mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), mix(from.a, to.a)};
}

}  // namespace

Particle::Particle() {
    setTintsChildren(true);
}

Particle::~Particle() = default;

Particle* Particle::create(const std::string& file) {
    auto* node = autoreleased(new Particle);
    node->recipe = ParticleRecipe::read(file);
    if (node->recipe) {
        node->duration = node->recipe->duration;  // `setDuration` can change it
        node->setAnimated(true);
    }
    return node;
}

int Particle::alive() const {
    return static_cast<int>(sparks.size());
}

// Only called if there is a recipe, see `create`.
void Particle::animate(float seconds) {
    // The speed changes before the position, so a step already moves with the new speed. Sparks
    // added further down are first drawn at age 0, exactly where they start.
    for (Spark& spark : sparks) {
        spark.age += seconds;
        spark.speed += recipe->acceleration * seconds;
        spark.position += spark.speed * seconds;
        spark.degrees += spark.spin * seconds;
    }
    // Dead sparks go before new ones are added, which frees their places under `maxSparks`.
    std::erase_if(sparks, [](const Spark& spark) { return spark.age >= spark.lifetime; });

    effectAge += seconds;
    const bool isEndless = duration < 0;
    const bool isOver = !isEndless && effectAge > duration;
    if (!isOver) addDueSparks(seconds);
    // When the duration ends, only the supply of sparks stops. The node stays until the last one
    // has died.
    if (isOver && sparks.empty() && removesItself) removeFromParent();
}

void Particle::addDueSparks(float seconds) {
    constexpr auto limit = static_cast<float>(ParticleRecipe::sparkLimit);  // a frame may be very long
    // At 50 sparks per second and 60 frames per second, each frame adds about 0.83: the first
    // creates none, the second reaches 1.67, creates one and keeps 0.67.
    dueSparks = std::min(dueSparks + recipe->sparksPerSecond * seconds, limit);
    for (; dueSparks >= 1; dueSparks -= 1) {
        // Dropped sparks are still subtracted from `dueSparks`, so they don't appear in a burst
        // once there is room.
        const bool hasRoom = sparks.size() < recipe->maxSparks;  // otherwise, sparks that are due are dropped
        if (hasRoom) addSpark();
    }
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
        // This check also prevents a division by zero. Such a spark shows its last size and
        // colour.
        const bool isAlive = spark.age < spark.lifetime;  // false if the lifetime is 0
        const float partOfLife = isAlive ? spark.age / spark.lifetime : 1;
        const float edge = std::max(interpolate(recipe->firstSize, recipe->lastSize, partOfLife), 0.0f);
        const Color4B color = interpolate(recipe->firstColor, recipe->lastColor, partOfLife);
        // The box is centred on the spark, so it spins around its own middle. An edge of 10
        // reaches from -5 to 5.
        writeQuad(out, state.transform * placeAt(spark.position, spark.degrees),
                  {-edge / 2, -edge / 2, edge, edge}, color * state.tint, recipe->picture->getArea());
        out += 4;
    }
    renderer.quads(
        corners, {.texture = recipe->picture->getTexture(), .blend = recipe->blend, .program = getShader()});
}

}  // namespace engine
