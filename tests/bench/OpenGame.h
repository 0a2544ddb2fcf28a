#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Numbers.h"
#include "SceneManager.h"
#include "host/Headless.h"

// The whole game with a server of its own, drawn frame by frame: the login screen has come.
class OpenGame {
public:
    OpenGame();
    ~OpenGame();

    // A player who has seen all lessons and has a capital.
    bool signIn();

    void open(enum_LyaerStage stage) const;
    // In real time, as a window draws it. Half a minute at most.
    void until(int stage) const;
    static void play(int frames);
    static void tap(const char* name);
    // A quick stroke to one side, and what it sets in motion: a second in all. Every fourth one turns round.
    static void fling(int round, float height = 400);

    SceneManager* scenes = SceneManager::getInctanse();

private:
    const std::string writable;
    const std::vector<std::string> roots, paths;
    std::unique_ptr<Headless> game;
};
