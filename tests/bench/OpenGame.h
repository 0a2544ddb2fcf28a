#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Numbers.h"
#include "SceneManager.h"
#include "host/Headless.h"

// The whole game with its own server. It draws every frame. The constructor returns when the login screen is
// open.
class OpenGame {
public:
    OpenGame();
    ~OpenGame();

    // Logs in with a new player who has seen all guides and has a capital. Returns false if this fails.
    bool signIn();

    void open(enum_LyaerStage screen) const;
    // Runs the game in real time until this screen is open, but at most for half a minute.
    void waitFor(int screen) const;
    static void play(int frames);
    static void tap(const char* name);
    // Scrolls with a quick horizontal swipe at this height and waits until the scrolling has ended, about a
    // second in all. The direction changes after every four rounds.
    static void fling(int round, float height = 400);

    SceneManager* scenes = SceneManager::getInctanse();

private:
    // The settings of `Files` before the game started, to restore them afterwards.
    const std::string writablePath;
    const std::vector<std::string> resourceRoots, searchPaths;

    std::unique_ptr<Headless> game;
};
