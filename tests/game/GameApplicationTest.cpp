/*
 * Checks the launch of the application, its pause in the background and the order in which folders
 * are searched for a file. These steps change global state, such as the director, the scene
 * manager and the search paths, so the fixture's destructor resets it for the tests that follow.
 */
#include "GameApplication.h"

#include <fstream>

#include "NetWork/NetworkManager.h"
#include "SceneManager.h"
#include "StateFixture.h"
#include "engine/scene/Director.h"

namespace {

class GameApplicationTest : public StateTest {
protected:
    ~GameApplicationTest() override {
        Director::getInstance()->reset();
        SceneManager::ReleaseSceneManager();
        Files::setSearchPaths({});
        Files::setResourceRoots({});
    }
    GameApplication game;
};

TEST_F(GameApplicationTest, TheGameStartsWithTheUpdaterAndStopsInTheBackground) {
    // Other code may already hold references, so only the difference made by the launch is
    // checked.
    const int references = NetworkManager::getInstance()->getReferenceCount();
    ASSERT_TRUE(game.applicationDidFinishLaunching());
    EXPECT_EQ(NetworkManager::getInstance()->getReferenceCount(), references + 1);
    EXPECT_EQ(SceneManager::getInctanse()->m_curStage, Stage::Updater);
    EXPECT_EQ(Director::getInstance()->getVisibleSize(), Size(1334, 750));

    game.applicationDidEnterBackground();
    EXPECT_TRUE(Director::getInstance()->isStopped());
    game.applicationWillEnterForeground();
    EXPECT_FALSE(Director::getInstance()->isStopped());
}

TEST_F(GameApplicationTest, DownloadedFilesReplacePackagedOnes) {
    Files::setResourceRoots({(folder / "packaged").string()});
    game.loadResources();
    const std::string writable = Files::getWritablePath();
    // Each of these folders has priority over those before it.
    for (const char* name : {"packaged/StudioRes/UI/CSD/Store/", "packaged/StudioRes/UI/images/city/",
                             "packaged/UISpine/", "localImage/", "Music/AudioSound/", "card/", ""}) {
        // Files of earlier rounds stay in place. The new one is therefore found only if its folder
        // is searched before all the previous ones.
        std::filesystem::create_directories(writable + name);
        std::ofstream(writable + name + "a.png") << name;
        Files::refresh();
        EXPECT_EQ(Files::fullPath("a.png"), writable + name + "a.png");
    }
}

}  // namespace
