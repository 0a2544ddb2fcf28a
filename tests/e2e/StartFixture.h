#pragma once

#include <string>

#include "LayoutNames.h"
#include "Play.h"
#include "Script.h"

// Scripts for the updater, the first screen of the game. The server's notice tells it whether there are
// updates.
inline const std::string unpacks = script::until("Lighting the lamps. This happens only once...");
inline const std::string acceptOffer =
    script::until("New adventures are ready. Download them now?") + script::tap(okButton);
inline const std::string serverFails =
    script::until("The server does not answer. Try again? Cancel ends the game.");
inline const std::string diskIsFull = script::until("There is not enough room on this device.");
inline const std::string boxOpensOrCloses = script::wait(1);
inline const std::string tryAgain = boxOpensOrCloses + script::tap(okButton);
inline const std::string textsAreDownloaded = script::until("The texts are in.");
inline const std::string nextScreenOpens = script::wait(0.5);
inline const std::string updaterEnds = script::until("Checking the texts...") + nextScreenOpens;

// The game's keys in its key-value store.
inline const std::string resourceVersion = "versionres";     // the last update; the app contains number 13
inline const std::string hasLanguageTexts = "isdown";        // "0" if the texts must be downloaded
inline const std::string mustUnpackAgain = "unpackpending";  // "1" if a file could not be written

// The start of the game, up to the first screen after the updater.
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
