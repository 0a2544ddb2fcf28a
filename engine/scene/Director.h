#pragma once

#include <functional>
#include <memory>

#include "engine/base/Geometry.h"

namespace engine {

class Node;
class Renderer;
class Scene;

// Moves everything, frame by frame, and owns the scenes.
//
// A frame goes, always in this order: scene change, input, calls from other threads, actions and
// animations, per-frame updates, interval timers, physics, drawing, objects that were handed out.
// So a timer sees the frame's actions already finished.
class Director {
public:
    static Director* getInstance();

    // One frame of `seconds`. The host hands over whole sixtieths: 0 to 4 of them.
    void step(float seconds);
    long getFrame() const;  // frames since the start

    // Runs the call on the main thread, in a later frame, in the order of posting. From any thread.
    void runOnMainThread(std::function<void()> call);
    // Runs the call right before the next drawing: what must be in place when it is seen.
    void runBeforeDrawing(std::function<void()> call);
    bool isMainThread() const;  // the thread that steps; before the first step none is

    // Both take effect at the start of the next frame. `runScene` puts the scene on top of what runs,
    // `replaceScene` exchanges the top one; of two replacements in one frame the last wins.
    void runScene(Scene*);
    void replaceScene(Scene*);
    Scene* getRunningScene() const;
    Scene* getNextScene() const;  // from the next frame on: the same, unless it is being replaced

    void stopAnimation();  // the whole loop, calls from other threads included
    void startAnimation();
    bool isStopped() const;
    void end();  // leaves after the current frame
    bool isEnding() const;

    Size getVisibleSize() const;  // the design size
    void setDesignSize(Size);
    void setFrameInterval(float seconds);
    float getFrameInterval() const;
    void setDisplayStats(bool);
    bool isDisplayingStats() const;

    // The renderer that the host made; without one nothing is drawn.
    void setRenderer(std::unique_ptr<Renderer>);
    Renderer* getRenderer() const;

    // Ends the running scene and forgets all that waits. For a host that closes, and between tests.
    void reset();

private:
    Director();
    ~Director();
    struct State;
    std::unique_ptr<State> state;
};

}  // namespace engine
