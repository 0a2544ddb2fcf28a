// Plays the animation of a layout file. For each frame, it sets the positions, colours and other properties
// of the nodes, which it finds by their names.
//
// Several timelines can play at once, for example one for a whole screen and another one for a button on it.
// If both animate the same node, the timeline that runs on the closer ancestor of the node wins.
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

// The timelines that can override others, keyed by the node they run on. The pointers are always valid,
// because nodes stop their actions before they are destroyed, and `stop` removes the timeline.
std::unordered_map<const Node*, std::vector<const Timeline*>>& registeredTimelines() {
    // Never deleted, so that it outlives all static objects
    static auto* all = new std::unordered_map<const Node*, std::vector<const Timeline*>>;
    return *all;
}

// Adding up frame times gives numbers such as 2.9999. This rounds them to the intended frame, here 3.
float withoutRoundingError(float frame) {
    const float whole = std::round(frame);
    return std::abs(frame - whole) < frameTolerance ? whole : frame;
}

// Only these four types of nodes can have animated pictures.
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
    unregister();
}

// --- The nodes that are animated

void Timeline::startWithTarget(Node* target) {
    Action::startWithTarget(target);
    unregister();
    nodes.clear();
    const auto* root = dynamic_cast<LayoutRoot*>(target);
    const bool isOwnLayout = root && root->getFile() == file.get();
    // If the target is a layout that is nested in the timeline's own layout, it is animated as a single node.
    // In any other layout, the timeline animates the nodes whose names match.
    const bool isNestedLayout = root && !isOwnLayout && file->tracks.contains(target->getName());
    const bool isWholeLayout = root && !isNestedLayout;
    if (isWholeLayout) {
        addDescendants(target);
    } else {
        addNode(target);
    }
    // On its own layout, a timeline has nothing to overrule, because outer timelines do not animate the nodes
    // of nested layouts.
    if (!isOwnLayout) registerAt(target);
    if (range) showFrame();
}

// Adds the node and its descendants. The nodes of nested layouts are not added, because their names only
// count inside their own layout.
void Timeline::addNode(Node* node) {
    const auto tracks = file->tracks.find(node->getName());
    if (tracks != file->tracks.end()) nodes.push_back({.node = node, .tracks = &tracks->second});
    const bool isNestedLayout = dynamic_cast<LayoutRoot*>(node);
    if (!isNestedLayout) addDescendants(node);
}

void Timeline::addDescendants(Node* node) {
    if (file->tracks.empty()) return;
    for (Node* child : node->getChildren()) addNode(child);
}

void Timeline::stop() {
    Action::stop();
    unregister();
    nodes.clear();
}

// --- Several timelines that animate the same node

void Timeline::registerAt(const Node* target) {
    registeredAt = target;
    registeredTimelines()[target].push_back(this);
}

void Timeline::unregister() {
    if (!registeredAt) return;
    const auto entry = registeredTimelines().find(registeredAt);
    std::erase(entry->second, this);
    if (entry->second.empty()) registeredTimelines().erase(entry);
    registeredAt = nullptr;
}

bool Timeline::animates(const Node* node) const {
    return std::ranges::any_of(nodes, [&](const AnimatedNode& entry) { return entry.node.get() == node; });
}

// Whether another timeline animates the node and runs on a closer ancestor. A timeline whose animation is
// over does not count, because it does not change its nodes any more.
bool Timeline::isOverruled(Node* node) const {
    if (registeredTimelines().empty()) return false;
    for (const Node* ancestor = node; ancestor && ancestor != getTarget(); ancestor = ancestor->getParent()) {
        const auto others = registeredTimelines().find(ancestor);
        if (others == registeredTimelines().end()) continue;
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
    isPlaying = false;  // a single frame needs no steps and overrules no other timeline
}

void Timeline::startRange(const Range& next) {
    range = next;
    frame = next.from;
    isPlaying = true;
    mainLoopPassAtStart = Director::getInstance()->getFrame();  // a frame of the game, not of the animation
    showFrame();
}

// Always returns nothing, because a timeline never ends: the game may call `play` again.
std::optional<float> Timeline::step(float seconds) {
    // The first frame must be drawn once before the animation continues.
    const bool hasJustStarted = mainLoopPassAtStart == Director::getInstance()->getFrame();
    if (!isPlaying || hasJustStarted) return std::nullopt;
    const auto [from, to, isLoop] = *range;
    frame = withoutRoundingError(frame + seconds * framesPerSecond);
    const bool isOver = frame >= to;
    const bool isEmptyRange = to <= from;
    if (isOver && isLoop && !isEmptyRange) {
        frame = from + std::fmod(frame - from, to - from);  // the last frame is replaced by the first one
    } else if (isOver) {
        frame = to;
        isPlaying = isLoop;  // a loop with an empty range shows the same frame forever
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
            const bool hasChanged = picture != entry.picture;
            if (hasChanged) showPicture(node, picture);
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
