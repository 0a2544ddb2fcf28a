#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/Actions.h"

namespace engine {

struct LayoutFile;
struct Tracks;

// Plays the animations of a layout file. Run it as an action on the root of the layout, or on a single widget
// to animate only that widget and its descendants. Then call `play`.
//
// It changes nodes only while it plays. If two timelines play and animate the same node, the one that runs on
// the closer ancestor wins.
class Timeline : public Action {
public:
    static Timeline* create(std::shared_ptr<const LayoutFile> file);
    ~Timeline() override;

    // Frames are numbered from 0, with 60 frames per second. All of these functions show their first frame at
    // once, and they can be called as often as you like, even before `runAction`.
    void play(float from, float to, bool loop);
    void play(float from, bool loop);  // up to the last frame
    void play(const std::string& range, bool loop);
    void stay(float frame);  // shows a single frame

    Action* clone() const override;  // the clone shows nothing until `play` is called
    void startWithTarget(Node*) override;
    std::optional<float> step(float seconds) override;
    void stop() override;
    float getDuration() const override;  // infinite, because `play` can be called again

private:
    struct AnimatedNode {
        WeakPtr<Node> node;
        const Tracks* tracks;
        std::string picture{};  // the last picture that the timeline has set
    };
    struct Range {
        float from, to;  // frames
        bool isLoop;
    };

    explicit Timeline(std::shared_ptr<const LayoutFile> file) : file(std::move(file)) {}
    void startRange(const Range&);
    void addNode(Node* node);
    void addDescendants(Node* node);
    void showFrame();
    bool isOverruled(Node* node) const;
    bool animates(const Node* node) const;
    void registerAt(const Node* target);
    void unregister();

    std::shared_ptr<const LayoutFile> file;
    std::vector<AnimatedNode> nodes;
    const Node* registeredAt = nullptr;  // null if this timeline can never overrule others
    std::optional<Range> range;          // nothing until `play` or `stay` is called
    float frame = 0;                     // of the animation
    long mainLoopPassAtStart = -1;       // when `play` or `stay` was called
    bool isPlaying = false;
};

}  // namespace engine
