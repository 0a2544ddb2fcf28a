#pragma once

#include <memory>
#include <string>

#include "engine/scene/Application.h"

// All that the hosts ask of the game itself.
struct Game {
    static std::unique_ptr<engine::Application> make();
    // "HOST", "HOST:PORT" or whole addresses. Chat and duels are at the same host, unless `sockets` names
    // another; a number alone is their port. Ports that are left out are those of the settings.
    static void useServers(const std::string& http, const std::string& sockets = "");
    static bool isInDuel();  // or looks for one: whoever waits there is not kept waiting
    // Its screen goes, and what that saves arrives, unless the server is away.
    static void leaveScreen();
    static void forgetPlayer();  // a phone may keep the process and start the game in it again
    // Another app has come before it, or the phone has been put away: its fingers are lifted, and it waits.
    static void sleep();
    static void wake();
};
