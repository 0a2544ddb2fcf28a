#pragma once

namespace engine {

// The interface between the game and the program that hosts it. The constructor registers the game, and the
// host calls the functions below.
class Application {
public:
    Application();
    virtual ~Application();
    static Application* getInstance();

    virtual void initGLContextAttrs() {}
    virtual bool applicationDidFinishLaunching() = 0;  // at the start and at every restart; false on failure
    virtual void applicationDidEnterBackground() = 0;
    virtual void applicationWillEnterForeground() = 0;
};

}  // namespace engine
