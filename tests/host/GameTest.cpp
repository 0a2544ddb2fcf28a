/*
 * Passes incomplete pairs of server addresses to `useServers` and compares the complete addresses
 * that end up in the settings.
 */
#include "host/Game.h"

#include <gtest/gtest.h>

#include "Tools/Settings.h"

namespace {

TEST(GameTest, PartialServerAddressesAreCompleted) {
    struct Addresses {
        const char *http, *sockets;
    };
    const struct {
        Addresses given, used;
    } cases[] = {
        {.given = {"lamp", ""}, .used = {"http://lamp:1998/", "ws://lamp:9081"}},
        {.given = {"192.168.1.5:80", ""}, .used = {"http://192.168.1.5:80/", "ws://192.168.1.5:9081"}},
        {.given = {"lamp:80", "lamp:81"}, .used = {"http://lamp:80/", "ws://lamp:81"}},
        {.given = {"lamp:80", "81"}, .used = {"http://lamp:80/", "ws://lamp:81"}},
        {.given = {"[fe80::1]", "81"}, .used = {"http://[fe80::1]:1998/", "ws://[fe80::1]:81"}},
        {.given = {"https://lamp.org:80", "81"}, .used = {"https://lamp.org:80/", "wss://lamp.org:81"}},
        {.given = {"[fe80::1]", ""}, .used = {"http://[fe80::1]:1998/", "ws://[fe80::1]:9081"}},
        {.given = {"https://lamp.org/game", ""}, .used = {"https://lamp.org/game/", "wss://lamp.org:9081"}},
        {.given = {"https://lamp.org", "wss://lamp.org/sockets"},
         .used = {"https://lamp.org/", "wss://lamp.org/sockets"}},
    };
    for (const auto& [given, used] : cases) {
        SCOPED_TRACE(given.http);
        // Starts from default settings, so that no address from the previous case can make this
        // one pass.
        Settings::current() = {};
        Game::useServers(given.http, given.sockets);
        EXPECT_EQ(Settings::current().gameServer, used.http);
        EXPECT_EQ(Settings::current().socketServer, used.sockets);
    }
    // The settings are shared by the whole process, so later tests need the stored ones back.
    Settings::current() = Settings::read();
}

}  // namespace
