#pragma once

#include "NetWork/NetworkManager.h"
#include "SceneManager.h"
#include "ScreenFixture.h"
#include "engine/base/Errand.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

// A new scene manager, which has not opened a screen yet.
class SceneManagerTest : public ScreenTest {
protected:
    SceneManagerTest() {
        Director::getInstance()->reset();
        SceneManager::ReleaseSceneManager();
    }
    ~SceneManagerTest() override {
        while (Errand::underWay() > 0) Director::getInstance()->step(0);  // waits for the updater's thread
        NetworkManager::getInstance()->forgetRequests();
        SceneManager::ReleaseSceneManager();
    }

    static SceneManager& scenes() { return *SceneManager::getInctanse(); }
    // Opens a screen by its number, a `Stage`. Returns false if the scene manager refuses.
    static bool open(int screen) {
        const bool hasChanged = scenes().RunScece(static_cast<enum_LyaerStage>(screen));
        Director::getInstance()->step(0);
        return hasChanged;
    }
};
