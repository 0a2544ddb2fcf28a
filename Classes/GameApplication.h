#pragma once

#include "engine/scene/Application.h"

// The game as its host starts it, sends it to the background and brings it back.
class GameApplication : public engine::Application {
public:
    ~GameApplication() override;

    void initGLContextAttrs() override;
    bool applicationDidFinishLaunching() override;
    void applicationDidEnterBackground() override;
    void applicationWillEnterForeground() override;

    // Where files are looked for: what was unpacked or downloaded before what is packaged.
    void loadResources();

private:
    static void forgetLastLaunch();
};
