#pragma once

namespace engine {

// The game as its host sees it. Constructing one registers it; the host then calls its hooks.
class Application {
public:
    Application();
    virtual ~Application();
    static Application* getInstance();

    virtual void initGLContextAttrs() {}
    virtual bool applicationDidFinishLaunching() = 0;  // at first, and to begin anew; true: go on
    virtual void applicationDidEnterBackground() = 0;
    virtual void applicationWillEnterForeground() = 0;
};

}  // namespace engine
