#pragma once

#include <memory>

#include "Numbers.h"
#include "SavedFiles.h"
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
    // Runs the game in real time until this screen is open. Throws an exception if that takes too long.
    void waitFor(enum_LyaerStage screen) const;
    static void play(int frames);
    static void tap(const char* name);

    // Scrolls with a quick horizontal swipe at this height and waits until the scrolling has ended.
    enum class Direction { Left, Right };
    static constexpr int swipeFrames = 4, scrollingFrames = 56, flingFrames = swipeFrames + scrollingFrames;
    static void fling(Direction direction, float y = 400);

private:
    SceneManager* scenes = SceneManager::getInctanse();
    const SavedFiles savedFiles;
    std::unique_ptr<Headless> game;
};
