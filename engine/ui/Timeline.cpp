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

// Timelines that run on a single widget: they overrule those further out.
std::unordered_map<const Node*, std::vector<const Timeline*>>& onWidgets() {
    static auto* all = new std::unordered_map<const Node*, std::vector<const Timeline*>>;
    return *all;
}

// Sums of sixtieths miss the whole frames by a hair.
float tidied(float frame) {
    float whole = std::round(frame);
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
    return handOut(new Timeline(std::move(file)));
}

Timeline::~Timeline() {
    leaveWidget();
}

// --- What it moves

void Timeline::startWithTarget(Node* target) {
    Action::startWithTarget(target);
    leaveWidget();
    moved.clear();
    auto* root = dynamic_cast<LayoutRoot*>(target);
    if (root && root->getFile() == file.get()) {
        collectBelow(target);
    } else {
        collect(target);
        if (moved.empty() && root) collectBelow(target);
        widget = target;
        onWidgets()[widget].push_back(this);
    }
    if (posed) pose();
}

void Timeline::collect(Node* node) {
    auto tracks = file->tracks.find(node->getName());
    if (tracks != file->tracks.end()) moved.push_back({node, &tracks->second, ""});
    if (!dynamic_cast<LayoutRoot*>(node)) collectBelow(node);
}

void Timeline::collectBelow(Node* node) {
    if (file->tracks.empty()) return;
    for (Node* child : node->getChildren()) collect(child);
}

void Timeline::stop() {
    Action::stop();
    leaveWidget();
    moved.clear();
}

void Timeline::leaveWidget() {
    if (!widget) return;
    auto entry = onWidgets().find(widget);
    std::erase(entry->second, this);
    if (entry->second.empty()) onWidgets().erase(entry);
    widget = nullptr;
}

bool Timeline::moves(const Node* node) const {
    return std::ranges::any_of(moved, [&](const Moved& m) { return m.node.get() == node; });
}

// Whether another one that plays on a nearer widget moves the node.
bool Timeline::yields(Node* node) const {
    if (onWidgets().empty()) return false;
    for (const Node* near = node; near && near != getTarget(); near = near->getParent()) {
        auto others = onWidgets().find(near);
        if (others == onWidgets().end()) continue;
        if (std::ranges::any_of(others->second,
                                [&](auto* other) { return other->playing && other->moves(node); })) {
            return true;
        }
    }
    return false;
}

// --- Playing

void Timeline::play(float first, float last, bool again) {
    start(first, last, again, true);
}

void Timeline::play(float first, bool again) {
    start(first, file->length, again, true);
}

void Timeline::play(const std::string& range, bool again) {
    auto found = file->ranges.find(range);
    if (found == file->ranges.end()) {
        Faults::report("range", range, file->name);
        return;
    }
    start(found->second.first, found->second.second, again, true);
}

void Timeline::stay(float at) {
    start(at, at, false, false);
}

void Timeline::start(float first, float last, bool again, bool plays) {
    from = frame = first;
    to = last;
    loop = again;
    playing = plays;
    began = Director::getInstance()->getFrame();
    posed = true;
    pose();
}

float Timeline::step(float seconds) {
    if (!playing || began == Director::getInstance()->getFrame()) return unfinished;
    frame = tidied(frame + seconds * framesPerSecond);
    bool isOver = frame >= to;
    if (isOver && loop && to > from) {
        frame = from + std::fmod(frame - from, to - from);
    } else if (isOver) {
        frame = to;
        playing = loop;
    }
    pose();
    return unfinished;
}

void Timeline::pose() {
    for (Moved& entry : moved) {
        Node* node = entry.node;
        if (!node || yields(node)) continue;
        const Tracks& t = *entry.tracks;
        if (!t.at.empty()) node->setPosition(t.at.at(frame));
        if (!t.scale.empty()) {
            Vec2 scale = t.scale.at(frame);
            node->setScale(scale.x, scale.y);
        }
        if (!t.turn.empty()) node->setRotation(t.turn.at(frame));
        if (!t.opacity.empty()) node->setOpacity(static_cast<int>(std::lround(t.opacity.at(frame))));
        if (!t.color.empty()) {
            Color4B color = t.color.at(frame);
            node->setColor({color.r, color.g, color.b});
        }
        if (!t.visible.empty()) node->setVisible(t.visible.at(frame));
        if (!t.picture.empty()) {
            std::string picture = t.picture.at(frame);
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
