#pragma once

#include <array>
#include <string>

// The settings of an installation: the addresses of its servers, and the keys that it shares with them. They
// are read from "settings.json", which is part of the app. Missing members have the defaults below. A host
// may change the settings before the game starts.
struct Settings {
    static Settings& current();
    static Settings read();

    // Returns the server's host name, which identifies the saved data that belongs to this server. The port
    // is omitted, because a server that the game starts itself uses a new port each time.
    std::string world() const;

    std::string gameServer = "http://127.0.0.1:1998/";  // "game_server"
    std::string socketServer = "ws://127.0.0.1:9081";   // "socket_server": duels and chat
    std::string signatureSalt = "lantern-salt";         // "signature_salt"
    std::array<unsigned, 4> textureKey{};               // "texture_key"
    bool developer = false;                             // "developer": shows the test tools
};
