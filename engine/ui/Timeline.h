#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/scene/Actions.h"

namespace engine {

struct LayoutFile;

// Moves what a layout file's tracks name: run it as an action on the layout's root, or on one widget to
// move only that and what is in it.
class Timeline : public Action {
public:
    static Timeline* create(std::shared_ptr<const LayoutFile> file);

    // In frames, 60 a second; before or after `runAction`, again and again. The first pose is set at once.
    void play(float from, float to, bool loop);
    void play(float from, bool loop);  // to the end
    void play(const std::string& range, bool loop);
    void stay(float frame);
    void pause() { playing = false; }
    bool isPlaying() const { return playing; }
    float getCurrentFrame() const { return frame; }
    void onLastFrame(std::function<void()> handler) { lastFrame = std::move(handler); }

    Action* clone() const override;
    void startWithTarget(Node*) override;
    float step(float seconds) override;
    float getDuration() const override;

private:
    void pose();

    std::shared_ptr<const LayoutFile> file;
    std::vector<std::pair<WeakPtr<Node>, const struct Tracks*>> moved;
    float from = 0, to = 0, frame = 0;
    bool loop = false, playing = false, posed = false;
    std::function<void()> lastFrame;
};

}  // namespace engine
