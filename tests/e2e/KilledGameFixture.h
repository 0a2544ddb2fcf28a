#pragma once

#include <fstream>
#include <string>

#include "Classes/Numbers.h"
#include "LayoutNames.h"
#include "Play.h"
#include "Script.h"
#include "TestServer.h"

// The real program, which is killed at bad moments and started again with the same data. Scripts control it
// (`Script.h`).
class KilledGameFixture : public testing::Test {
protected:
    // Returns a script that logs in a new player with this record and opens the hub. The game stores the
    // login, so its next starts continue with this player.
    std::string startAs(const std::string& record) const {
        const std::string file = game.folder.path / "record";
        std::ofstream(file) << record;
        return script::logInAs(file) + script::openScreen(Stage::Hub);
    }

    // Logs in after a later start of the game. Either the hub or a tutorial battle then opens. "OK" closes
    // the notices.
    const std::string logIn =
        script::until(loginButton) + script::tap("OK") + script::wait(0.6) + script::tap(loginButton);
    const std::string openHub = logIn + script::until(cardsButton);

    TestServer server;
    Play game{server};
};
