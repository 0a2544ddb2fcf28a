#include "host/Game.h"

#include <gtest/gtest.h>

#include "Tools/Settings.h"

namespace {

TEST(GameTest, PartialServerAddressesAreCompleted) {
    struct Case {
        const char *http, *sockets, *gameServer, *socketServer;
    };
    const Case cases[] = {
        {"lamp", "", "http://lamp:1998/", "ws://lamp:9081"},
        {"192.168.1.5:80", "", "http://192.168.1.5:80/", "ws://192.168.1.5:9081"},
        {"lamp:80", "lamp:81", "http://lamp:80/", "ws://lamp:81"},
        {"lamp:80", "81", "http://lamp:80/", "ws://lamp:81"},
        {"[fe80::1]", "81", "http://[fe80::1]:1998/", "ws://[fe80::1]:81"},
        {"https://lamp.org:80", "81", "https://lamp.org:80/", "wss://lamp.org:81"},
        {"[fe80::1]", "", "http://[fe80::1]:1998/", "ws://[fe80::1]:9081"},
        {"https://lamp.org/game", "", "https://lamp.org/game/", "wss://lamp.org:9081"},
        {"https://lamp.org", "wss://lamp.org/sockets", "https://lamp.org/", "wss://lamp.org/sockets"},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.http);
        Settings::current() = {};
        Game::useServers(one.http, one.sockets);
        EXPECT_EQ(Settings::current().gameServer, one.gameServer);
        EXPECT_EQ(Settings::current().socketServer, one.socketServer);
    }
    Settings::current() = Settings::read();
}

}  // namespace
