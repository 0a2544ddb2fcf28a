#include "engine/ui/Timeline.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <unordered_map>

#include "engine/base/Faults.h"
#include "engine/draw/Sprite.h"
#include "engine/io/JsonFile.h"
#include "engine/scene/Director.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/LayoutFile.h"
#include "engine/ui/LoadingBar.h"

namespace engine {
namespace {

// The timelines that run on a part of their layout, listed by this part.
std::unordered_map<const Node*, std::vector<const Timeline*>>& timelinesOfParts() {
    static auto* all = new std::unordered_map<const Node*, std::vector<const Timeline*>>;
    return *all;
}

// Adding up frame times gives numbers such as 2.9999. This returns the whole frame that is meant.
float withoutRoundingError(float frame) {
    const float whole = std::round(frame);
    return std::abs(frame - whole) < frameTolerance ? whole : frame;
}

void showPicture(Node* node, const std::string& name) {
    if (auto* sprite = dynamic_cast<Sprite*>(node)) {
        sprite->setPicture(name);
    } else if (auto* image = dynamic_cast<ImageView*>(node)) {
        image->setPicture(name);
    } else if (auto* button = dynamic_cast<Button*>(node)) {
        button->loadTextureNormal(name);
    } else if (auto* bar = dynamic_cast<LoadingBar*>(node)) {
        bar->setPicture(name);
    }
}

}  // namespace

Timeline* Timeline::create(std::shared_ptr<const LayoutFile> file) {
    return autoreleased(new Timeline(std::move(file)));
}

Timeline::~Timeline() {
    forgetPart();
}

// --- The nodes that are animated

// The target is either the root of the timeline's own layout or a part of it.
void Timeline::startWithTarget(Node* target) {
    Action::startWithTarget(target);
    forgetPart();
    nodes.clear();
    auto* root = dynamic_cast<LayoutRoot*>(target);
    const bool isOwnLayout = root && root->getFile() == file.get();
    if (isOwnLayout) {
        addDescendants(target);
    } else {
        addNode(target);
        if (nodes.empty() && root) addDescendants(target);  // another layout, which may use the same names
        partOfLayout = target;
        timelinesOfParts()[partOfLayout].push_back(this);
    }
    if (hasRange) showFrame();
}

// Other layouts inside this one have names of their own, so their nodes are not added.
void Timeline::addNode(Node* node) {
    const auto tracks = file->tracks.find(node->getName());
    if (tracks != file->tracks.end()) nodes.push_back({node, &tracks->second, ""});
    const bool isOtherLayout = dynamic_cast<LayoutRoot*>(node);
    if (!isOtherLayout) addDescendants(node);
}

void Timeline::addDescendants(Node* node) {
    if (file->tracks.empty()) return;
    for (Node* child : node->getChildren()) addNode(child);
}

void Timeline::stop() {
    Action::stop();
    forgetPart();
    nodes.clear();
}

void Timeline::forgetPart() {
    if (!partOfLayout) return;
    const auto entry = timelinesOfParts().find(partOfLayout);
    std::erase(entry->second, this);
    if (entry->second.empty()) timelinesOfParts().erase(entry);
    partOfLayout = nullptr;
}

bool Timeline::animates(const Node* node) const {
    return std::ranges::any_of(nodes, [&](const AnimatedNode& entry) { return entry.node.get() == node; });
}

// Whether another timeline animates the node and runs on a closer ancestor. Timelines that have ended do not
// count, because they do not change their nodes any more.
bool Timeline::isOverruled(Node* node) const {
    if (timelinesOfParts().empty()) return false;
    for (const Node* ancestor = node; ancestor && ancestor != getTarget(); ancestor = ancestor->getParent()) {
        const auto others = timelinesOfParts().find(ancestor);
        if (others == timelinesOfParts().end()) continue;
        const bool isAnimated = std::ranges::any_of(
            others->second, [&](auto* other) { return other->isPlaying && other->animates(node); });
        if (isAnimated) return true;
    }
    return false;
}

// --- Playing

void Timeline::play(float from, float to, bool loop) {
    startRange({.from = from, .to = to, .isLoop = loop});
}

void Timeline::play(float from, bool loop) {
    startRange({.from = from, .to = file->lastFrame, .isLoop = loop});
}

void Timeline::play(const std::string& name, bool loop) {
    const auto found = file->ranges.find(name);
    if (found == file->ranges.end()) {
        Faults::report("range", name, file->name);
        return;
    }
    startRange({.from = found->second.first, .to = found->second.second, .isLoop = loop});
}

void Timeline::stay(float wantedFrame) {
    startRange({.from = wantedFrame, .to = wantedFrame, .isLoop = false});
    isPlaying = false;
}

void Timeline::startRange(const Range& next) {
    range = next;
    frame = range.from;
    isPlaying = hasRange = true;
    directorFrameAtStart = Director::getInstance()->getFrame();
    showFrame();
}

// Never ends, because the game may call `play` again.
std::optional<float> Timeline::step(float seconds) {
    // Does not advance in the frame in which the range was started. Otherwise, its first picture would never
    // be seen.
    const bool hasJustStarted = directorFrameAtStart == Director::getInstance()->getFrame();
    if (!isPlaying || hasJustStarted) return std::nullopt;
    frame = withoutRoundingError(frame + seconds * framesPerSecond);
    const bool isOver = frame >= range.to;
    if (isOver && range.isLoop && range.to > range.from) {
        frame = range.from + std::fmod(frame - range.from, range.to - range.from);
    } else if (isOver) {
        frame = range.to;
        isPlaying = range.isLoop;  // a loop of a single frame never ends
    }
    showFrame();
    return std::nullopt;
}

void Timeline::showFrame() {
    for (AnimatedNode& entry : nodes) {
        Node* node = entry.node;
        if (!node || isOverruled(node)) continue;
        const Tracks& tracks = *entry.tracks;
        if (!tracks.position.empty()) node->setPosition(tracks.position.at(frame));
        if (!tracks.scale.empty()) {
            Vec2 scale = tracks.scale.at(frame);
            node->setScale(scale.x, scale.y);
        }
        if (!tracks.degrees.empty()) node->setRotation(tracks.degrees.at(frame));
        if (!tracks.opacity.empty())
            node->setOpacity(static_cast<int>(std::lround(tracks.opacity.at(frame))));
        if (!tracks.color.empty()) {
            Color4B color = tracks.color.at(frame);
            node->setColor({color.r, color.g, color.b});
        }
        if (!tracks.visible.empty()) node->setVisible(tracks.visible.at(frame));
        if (!tracks.picture.empty()) {
            std::string picture = tracks.picture.at(frame);
            if (picture != entry.picture) showPicture(node, picture);
            entry.picture = std::move(picture);
        }
    }
}

Action* Timeline::clone() const {
    return create(file);
}

float Timeline::getDuration() const {
    return std::numeric_limits<float>::infinity();
}

}  // namespace engine
