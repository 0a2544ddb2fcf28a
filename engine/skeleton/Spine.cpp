// Plays skeletal animations. A skeleton consists of parts, for example the body and the arms of a figure. In
// each frame, the state of every part is calculated from the animation, and the part's picture is drawn
// accordingly.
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
    // Never deleted, so that it outlives all static objects
    static auto* files = new std::unordered_map<std::string, std::shared_ptr<const Skeleton>>;
    return *files;
}

// The current transform and tint of a part. They also apply to the parts that are attached to it.
struct PartState {
    Affine transform;
    float r = 1, g = 1, b = 1, a = 1;
    bool isVisible = true;

    void multiplyTint(Color4B color, float opacity) {  // all values are from 0 to 255
        r = r * float(color.r) / 255;
        g = g * float(color.g) / 255;
        b = b * float(color.b) / 255;
        a = a * opacity / 255;
    }
};

// Returns the state of a part at this frame. Properties without a track have their resting values.
PartState stateAt(float frame, const Skeleton::Part& part, const Tracks& tracks, const PartState& parent) {
    auto valueOf = [frame](const auto& track, const auto& restingValue) {
        return track.empty() ? restingValue : track.at(frame);
    };
    PartState state = parent;
    state.isVisible = parent.isVisible && valueOf(tracks.visible, part.isVisible);
    if (!state.isVisible) return state;
    state.transform =
        parent.transform * placeAt(valueOf(tracks.position, part.position),
                                   valueOf(tracks.degrees, part.degrees), valueOf(tracks.scale, part.scale));
    state.multiplyTint(valueOf(tracks.color, part.color),
                       std::clamp(valueOf(tracks.opacity, part.opacity), 0.0f, 255.0f));
    return state;
}

const SpriteFrame* pictureOf(const Skeleton& skeleton, const Skeleton::Part& part, const Tracks& tracks,
                             float frame) {
    if (tracks.picture.empty()) return part.picture;
    const auto found = skeleton.pictures.find(tracks.picture.at(frame));
    return found == skeleton.pictures.end() ? nullptr : found->second.get();
}

// Collects the quads of consecutive parts that use the same texture and the same blending, and draws them
// together.
class Batch {
public:
    Batch(Renderer& renderer, ShaderProgram* program) : renderer(renderer) { material.program = program; }
    ~Batch() { flush(); }

    void add(const PartState& part, const SpriteFrame& picture, Vec2 anchor, BlendFunc blend) {
        if (material.texture != picture.getTexture() || material.blend != blend) {
            flush();
            material.texture = picture.getTexture();
            material.blend = blend;
        }
        auto toByte = [](float value) { return static_cast<int>(value * 255.999f); };
        const Color4B tint(toByte(part.r), toByte(part.g), toByte(part.b), toByte(part.a));
        Size size = picture.getSize();
        Rect box(Vec2(-anchor.x * size.width, -anchor.y * size.height), size);
        addQuad(corners, part.transform, box, tint, picture.getArea());
    }

private:
    void flush() {
        if (!corners.empty()) renderer.quads(corners, material);
        corners.clear();
    }

    Renderer& renderer;
    Material material;
    // Static, to avoid an allocation in every frame. This is safe, because only one batch exists at a time.
    static inline std::vector<Vertex> corners;
};

}  // namespace

Spine::Spine(std::shared_ptr<const Skeleton> value, float scale)
    : skeleton(std::move(value)), skeletonScale(scale) {
    Node::setAnchorPoint({0.5f, 0.5f});
    Node::setContentSize(skeleton->size * skeletonScale);
    setTintsChildren(true);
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
    return autoreleased(new Spine(known->second, scale));
}

void Spine::forget() {
    parsedFiles().clear();
}

// --- Time

void Spine::setAnimation(int trackNumber, const std::string& name, bool loop) {
    trackOfAnimation = trackNumber;
    isLoop = loop;
    const auto found = skeleton->animations.find(name);
    isMissing = found == skeleton->animations.end();
    if (isMissing) {
        Faults::report("animation", name, getName());  // the old animation stays visible, but stands still
    } else {
        animation = &found->second;
        frame = 0;
    }
    setAnimated(true);
}

void Spine::animate(float seconds) {
    if (isMissing) {
        if (!isLoop) finish();  // the game may be waiting for the end of the animation
        return;
    }
    const float lastFrame = animation->lastFrame;
    frame += seconds * timeScale * framesPerSecond;
    // Without the tolerance, inexact sums of frame times could add a frame to the animation.
    const bool isRoundOver = frame >= lastFrame - frameTolerance;
    if (!isRoundOver) return;
    if (!isLoop) {
        frame = lastFrame;
        return finish();
    }
    const bool isSingleFrame = lastFrame <= 0;
    if (isSingleFrame) {
        frame = 0;
        return;
    }
    // `max`, because with the tolerance a round can end slightly before its last frame
    frame = std::fmod(std::max(frame, lastFrame), lastFrame);
    const Listener listener = onComplete;  // a copy, because the listener may replace itself
    if (listener) listener(trackOfAnimation);
}

// Members are copied before the listeners are called, because these may start another animation or remove
// this node.
void Spine::finish() {
    setAnimated(false);
    const RefPtr<Spine> alive(this);
    const Listener completeListener = onComplete, endListener = onEnd;
    const int number = trackOfAnimation;
    if (completeListener) completeListener(number);  // an animation that is not a loop completes once
    const bool wasRemoved = !isRunning();
    // Also called if the first listener has already started the next animation
    if (endListener && !wasRemoved) endListener(number);
}

// --- Drawing

void Spine::uploadPictures(Renderer& renderer) const {
    for (const auto& [name, picture] : skeleton->pictures) renderer.upload(picture->getTexture());
}

void Spine::draw(Renderer& renderer, const DrawState& own) {
    if (!animation || own.tint.a == 0) return;
    const Vec2 centre(getContentSize().width / 2, getContentSize().height / 2);  // the skeleton's origin
    const Affine placement{skeletonScale, 0, 0, skeletonScale, centre.x, centre.y};
    PartState root{.transform = own.transform * placement};
    root.multiplyTint(own.tint, own.tint.a);
    static std::vector<PartState> states;  // static, so that it does not allocate memory in every frame
    static const Tracks noTracks;
    states.clear();
    Batch batch(renderer, getShader());
    for (size_t i = 0; i < skeleton->parts.size(); ++i) {
        const Skeleton::Part& part = skeleton->parts[i];
        const int track = animation->trackOfPart[i];
        const Tracks& tracks = track < 0 ? noTracks : animation->tracks[static_cast<size_t>(track)];
        // Parents come before the parts that are attached to them, so the parent's state is already known.
        const PartState& parent = part.parent < 0 ? root : states[static_cast<size_t>(part.parent)];
        const PartState& state = states.emplace_back(stateAt(frame, part, tracks, parent));
        if (!state.isVisible || state.a <= 0) continue;
        const SpriteFrame* picture = pictureOf(*skeleton, part, tracks, frame);
        if (!picture || !picture->getTexture()) continue;
        batch.add(state, *picture, part.anchor, part.isAdditive ? BlendFunc::additive() : blend);
    }
}

}  // namespace engine
