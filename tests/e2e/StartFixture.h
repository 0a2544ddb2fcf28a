#pragma once

#include <string>

#include "Play.h"

// Scripts for the updater, the first screen of the game. The server's notice tells it whether there are
// updates.
inline const std::string unpacks = "until Lighting the lamps. This happens only once...\n";
inline const std::string acceptOffer = "until New adventures are ready. Download them now?\ntap btn_QD\n";
inline const std::string serverFails = "until The server does not answer. Try again? Cancel ends the game.\n";
inline const std::string diskIsFull = "until There is not enough room on this device.\n";
inline const std::string updaterEnds = "until Checking the texts...\nstep 0.5\n";

// The game's keys in its key-value store.
inline const std::string resourceVersion = "versionres";     // the last update; the app contains number 13
inline const std::string hasLanguageTexts = "isdown";        // "0" if the texts must be downloaded
inline const std::string mustUnpackAgain = "unpackpending";  // "1" if a file could not be written

// From the start of the game to the screen after the updater.
class StartTest : public testing::Test {
protected:
    // Adds a file to a package that the server offers: "update_14" or "language_en".
    void offer(const std::string& package, const std::string& name, const std::string& content) const {
        packages.write(package + "/" + name, content);
    }
    // Adds a fault, for example {"do":"refuse"}, to the next reply that has none yet.
    void spoilNext(const std::string& path, const std::string& fault) {
        Json request = Json::parse(fault);
        server.control("fault", request.set("on", path));
    }
    // True if the last run has opened another screen after the updater. The game logs the number of each
    // screen.
    bool hasLeftTheUpdater() const {
        const std::string opens = "gotoScene___________________", updater = opens + "32";
        const size_t opened = game.said.find(updater);
        return opened != std::string::npos && game.said.find(opens, opened + 1) != std::string::npos;
    }

    const TestFolder packages;
    TestServer server{{"--files", packages.path}};
    Play game{server};
};
