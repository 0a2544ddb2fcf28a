#pragma once

#include <functional>
#include <memory>

#include "engine/base/Geometry.h"

namespace engine {

class Node;
class Renderer;
class Scene;

// The main loop. It owns the scenes and runs one frame with each call of `step`.
//
// The parts of a frame always run in this order: scene change, input, sounds, calls from other threads,
// actions and animations, timers without an interval, timers with an interval, physics, drawing. At the end,
// the autorelease pool is emptied.
class Director {
public:
    static Director* getInstance();

    // Runs one frame. The host passes multiples of 1/60 s, from 0 to 4/60 s.
    void step(float seconds);
    long getFrame() const;  // the number of frames since the start

    // Calls the function on the main thread in one of the next frames. Functions run in the order in which
    // they were passed. Can be used from any thread.
    void runOnMainThread(std::function<void()> call);
    // Calls the function right before the next frame is drawn. Use it to finish changes that players must not
    // see half done.
    void runBeforeDrawing(std::function<void()> call);
    bool isMainThread() const;  // whether this thread calls `step`; false before the first frame

    // The scenes form a stack, and only the top one runs. `runScene` adds a scene on top, `replaceScene`
    // replaces the top one. Both take effect at the start of the next frame.
    void runScene(Scene*);
    void replaceScene(Scene*);
    Scene* getRunningScene() const;
    Scene* getNextScene() const;  // the scene that will run in the next frame

    void stopAnimation();  // pauses everything in `step`, including calls that other threads have queued
    void startAnimation();
    bool isStopped() const;
    void end();  // asks the host to close the game after the current frame
    bool isEnding() const;

    Size getVisibleSize() const;  // the design size
    void setDesignSize(Size);
    void setFrameInterval(float seconds);
    float getFrameInterval() const;
    void setDisplayStats(bool);
    bool isDisplayingStats() const;

    // Without a renderer, nothing is drawn.
    void setRenderer(std::unique_ptr<Renderer>);
    Renderer* getRenderer() const;

    // Ends the running scene and drops all pending calls and input. Used when the host closes and between
    // tests.
    void reset();

private:
    Director();
    ~Director();
    struct State;
    std::unique_ptr<State> state;
};

}  // namespace engine
