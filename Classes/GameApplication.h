#pragma once

#include "engine/scene/Application.h"

// The functions with which the host starts the game, sends it to the background and brings it back.
class GameApplication : public engine::Application {
public:
    ~GameApplication() override;

    void initGLContextAttrs() override;
    bool applicationDidFinishLaunching() override;
    void applicationDidEnterBackground() override;
    void applicationWillEnterForeground() override;

    // Sets the search paths. Unpacked and downloaded files take precedence over packaged ones.
    void loadResources();

private:
    static void forgetLastLaunch();
};
