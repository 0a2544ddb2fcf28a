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
    float rate = 0, duration = -1;
    size_t most = 0;
    Vec2 area, pull;
    Vec2 life, size, spin;  // from, to
    Vec2 slowest, fastest;
    Color4B first, last;
};

struct Particle::Spark {
    Vec2 place, speed;
    float age, life, turn, spin;
};

namespace {

constexpr int mostEver = 5000;

std::shared_ptr<const ParticleRecipe> readRecipe(const std::string& file) {
    auto json = JsonFile::read(file, "particles");
    if (!json) return nullptr;
    JsonPart top = json->top();
    auto recipe = std::make_shared<ParticleRecipe>();
    recipe->picture = findPicture(top.text("picture"));
    std::string blend = top.text("blend");
    if (blend == "add") recipe->blend = BlendFunc::additive();
    if (blend != "add" && !blend.empty()) top.wrong("blend");
    recipe->rate = std::max(top.number("rate"), 0.0f);
    recipe->most = static_cast<size_t>(std::clamp(top.integer("most"), 0, mostEver));
    recipe->duration = top.number("duration", -1);
    recipe->area = top.point("area");
    recipe->life = top.point("life") / framesPerSecond;
    recipe->pull = top.point("pull");
    recipe->size = top.point("size");
    recipe->spin = top.point("spin");

    // Two corners and two colours: lists within a list.
    auto pairOf = [&](const char* member, size_t least, auto&& take) {
        JsonValue list = top.value(member);
        if (!list) return;
        if (list.size() != 2 || list[0].size() < least || list[1].size() < least) return top.wrong(member);
        take(list[0], list[1]);
    };
    auto point = [](JsonValue v) { return Vec2(v[0].number(), v[1].number()); };
    auto color = [](JsonValue v) {
        auto part = [&](size_t i) { return static_cast<int>(std::clamp(v[i].number(255), 0.0f, 255.0f)); };
        return Color4B(part(0), part(1), part(2), part(3));
    };
    pairOf("speed", 2, [&](JsonValue low, JsonValue high) {
        recipe->slowest = point(low);
        recipe->fastest = point(high);
    });
    pairOf("color", 3, [&](JsonValue from, JsonValue to) {
        recipe->first = color(from);
        recipe->last = color(to);
    });
    return recipe;
}

float between(Vec2 range) {
    return range.x < range.y ? Random::look(range.x, range.y) : range.x;
}

float mixed(float from, float to, float part) {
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
        if (node->recipe->duration >= 0) node->duration = node->recipe->duration / framesPerSecond;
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
        spark.speed += recipe->pull * seconds;
        spark.place += spark.speed * seconds;
        spark.turn += spark.spin * seconds;
    }
    std::erase_if(sparks, [](const Spark& spark) { return spark.age >= spark.life; });

    age += seconds;
    bool over = duration >= 0 && age > duration;
    owed = over ? 0 : std::min(owed + recipe->rate * seconds, float(mostEver));
    for (; owed >= 1; owed -= 1) {
        if (sparks.size() >= recipe->most) continue;
        Vec2 area = recipe->area, slow = recipe->slowest, fast = recipe->fastest;
        sparks.push_back({{between({-area.x, area.x}), between({-area.y, area.y})},
                          {between({slow.x, fast.x}), between({slow.y, fast.y})},
                          0,
                          between(recipe->life),
                          0,
                          between(recipe->spin)});
    }
    if (over && sparks.empty() && removesItself) removeFromParent();
}

void Particle::draw(Renderer& renderer, const DrawState& state) {
    if (!recipe || !recipe->picture || !recipe->picture->getTexture()) return;
    std::vector<Vertex> corners(sparks.size() * 4);
    Vertex* out = corners.data();
    const Color4B &first = recipe->first, &last = recipe->last;
    for (const Spark& spark : sparks) {
        float part = spark.age < spark.life ? spark.age / spark.life : 1;
        float edge = std::max(mixed(recipe->size.x, recipe->size.y, part), 0.0f);
        auto tone = [&](int from, int to) { return static_cast<int>(mixed(float(from), float(to), part)); };
        Color4B color(tone(first.r, last.r), tone(first.g, last.g), tone(first.b, last.b),
                      tone(first.a, last.a));
        Affine place = state.place * placeAt(spark.place, spark.turn);
        writeQuad(out, place, {-edge / 2, -edge / 2, edge, edge}, color * state.tint,
                  recipe->picture->getUpperLeft(), recipe->picture->getLowerRight());
        out += 4;
    }
    renderer.quads(corners, {recipe->picture->getTexture(), recipe->blend, getShader()});
}

}  // namespace engine
