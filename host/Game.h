#pragma once

#include <memory>
#include <string>

#include "engine/scene/Application.h"

// The functions that the programs in `host/` need from the game's own code (`Classes/`).
struct Game {
    static std::unique_ptr<engine::Application> make();
    // Sets the addresses of the game server and of its chat and duel connections ("sockets"). Each can be
    // "HOST", "HOST:PORT" or a full URL. Missing ports are taken from the settings. If `sockets` is a number,
    // it is a port on the host of `http`; if it is empty, that host and the port from the settings are used.
    static void useServers(const std::string& http, const std::string& sockets = "");
    static bool isInDuel();  // also true while the player is looking for an opponent
    // Closes the current screen and waits up to two seconds until the server has received the requests that
    // the screen sends when it closes.
    static void leaveScreen();
    // Deletes everything that the game knows about the player, because a phone may start the game again in
    // the same process.
    static void forgetPlayer();
    // Pauses and resumes the game when the app goes to the background and returns. Pausing cancels all
    // touches.
    static void sleep();
    static void wake();
};
