#include "engine/skeleton/Spine.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <vector>

#include "engine/base/Faults.h"
#include "engine/draw/Quad.h"
#include "engine/io/JsonFile.h"

namespace engine {
namespace {

std::unordered_map<std::string, std::shared_ptr<const Skeleton>>& parsedFiles() {
    static auto* files = new std::unordered_map<std::string, std::shared_ptr<const Skeleton>>;
    return *files;
}

// Where a part stands on the screen, and how it is tinted: what those that hang on it start from.
struct Posed {
    Affine place;
    float r, g, b, a;  // 0 to 1
    bool visible;
};

// Collects the quads of neighbours that draw alike.
class Batch {
public:
    Batch(Renderer& renderer, ShaderProgram* program) : renderer(renderer) { material.program = program; }
    ~Batch() { flush(); }

    void add(const Posed& part, const SpriteFrame& picture, Vec2 anchor, BlendFunc blend) {
        if (material.texture != picture.getTexture() || material.blend != blend) {
            flush();
            material.texture = picture.getTexture();
            material.blend = blend;
        }
        auto shade = [](float value) { return static_cast<int>(value * 255.999f); };
        Color4B tint(shade(part.r), shade(part.g), shade(part.b), shade(part.a));
        Size size = picture.getSize();
        Rect box(Vec2(-anchor.x * size.width, -anchor.y * size.height), size);
        addQuad(corners, part.place, box, tint, picture.getUpperLeft(), picture.getLowerRight());
    }

private:
    void flush() {
        if (!corners.empty()) renderer.quads(corners, material);
        corners.clear();
    }

    Renderer& renderer;
    Material material;
    static inline std::vector<Vertex> corners;  // kept: thousands are drawn in every frame
};

}  // namespace

Spine::Spine(std::shared_ptr<const Skeleton> value, float scale) : skeleton(std::move(value)), size(scale) {
    Node::setAnchorPoint({0.5f, 0.5f});
    Node::setContentSize(skeleton->size * size);
    handDownTint(true);
}

Spine* Spine::create(const std::string& json, const std::string& atlas, float scale) {
    auto& files = parsedFiles();
    std::string key = json + '\n' + atlas;
    auto known = files.find(key);
    if (known == files.end()) {
        auto skeleton = Skeleton::read(json, atlas);
        if (!skeleton) return nullptr;
        known = files.emplace(std::move(key), std::move(skeleton)).first;
    }
    return handOut(new Spine(known->second, scale));
}

void Spine::forget() {
    parsedFiles().clear();
}

// --- The clock

void Spine::setAnimation(int number, const std::string& name, bool again) {
    track = number;
    loop = again;
    auto found = skeleton->animations.find(name);
    unknown = found == skeleton->animations.end();
    if (unknown) {
        Faults::report("animation", name, getName());
    } else {
        shown = &found->second;
        frame = 0;
    }
    setAnimated(true);
}

void Spine::animate(float seconds) {
    if (unknown) {
        if (!loop) finish();
        return;
    }
    const float length = shown->length;
    frame += seconds * timeScale * framesPerSecond;
    if (frame < length - frameTolerance) return;
    if (!loop) {
        frame = length;
        finish();
    } else if (length > 0) {
        frame = std::fmod(std::max(frame, length), length);
        if (Listener onPass = completed) onPass(track);
    } else {
        frame = 0;
    }
}

// Listeners may start the next animation, and hide or remove the node: nothing is touched behind them.
void Spine::finish() {
    setAnimated(false);
    Listener onPass = completed, onEnd = ended;
    int number = track;
    if (onPass) onPass(number);
    if (onEnd && isRunning()) onEnd(number);
}

// --- The picture

void Spine::bringPictures(Renderer& renderer) const {
    for (const auto& [name, picture] : skeleton->pictures) renderer.bring(picture->getTexture());
}

void Spine::draw(Renderer& renderer, const DrawState& own) {
    if (!shown || own.tint.a == 0) return;
    static std::vector<Posed> posed;
    posed.resize(skeleton->parts.size());
    Size box = getContentSize();
    const Posed root{own.place * Affine{size, 0, 0, size, box.width / 2, box.height / 2},
                     static_cast<float>(own.tint.r) / 255,
                     static_cast<float>(own.tint.g) / 255,
                     static_cast<float>(own.tint.b) / 255,
                     static_cast<float>(own.tint.a) / 255,
                     true};
    Batch batch(renderer, getShader());
    for (size_t i = 0; i < skeleton->parts.size(); ++i) {
        const Skeleton::Part& part = skeleton->parts[i];
        int moves = shown->tracksOfPart[i];
        static const Tracks resting;
        const Tracks& t = moves < 0 ? resting : shown->tracks[static_cast<size_t>(moves)];
        const Posed& above = part.parent < 0 ? root : posed[static_cast<size_t>(part.parent)];
        Posed& self = posed[i];
        self.visible = above.visible && (t.visible.empty() ? part.visible : t.visible.at(frame));
        if (!self.visible) continue;

        Color4B color = t.color.empty() ? part.color : t.color.at(frame);
        float opacity = t.opacity.empty() ? part.opacity : t.opacity.at(frame);
        self.r = above.r * static_cast<float>(color.r) / 255;
        self.g = above.g * static_cast<float>(color.g) / 255;
        self.b = above.b * static_cast<float>(color.b) / 255;
        self.a = above.a * std::clamp(opacity, 0.0f, 255.0f) / 255;
        self.place = above.place * placeAt(t.at.empty() ? part.at : t.at.at(frame),
                                           t.turn.empty() ? part.turn : t.turn.at(frame),
                                           t.scale.empty() ? part.scale : t.scale.at(frame));
        SpriteFrame* picture = part.picture;
        if (!t.picture.empty()) {
            auto found = skeleton->pictures.find(t.picture.at(frame));
            picture = found == skeleton->pictures.end() ? nullptr : found->second.get();
        }
        if (!picture || !picture->getTexture() || self.a <= 0) continue;
        batch.add(self, *picture, part.anchor, part.light ? BlendFunc::additive() : blend);
    }
}

}  // namespace engine
