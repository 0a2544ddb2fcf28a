#pragma once

#include <array>
#include <string>

// What differs from one installation to the next: where the servers are, and the words and keys shared with
// them. The packaged "settings.json" has them; what it leaves out has the value that stands here. A host may
// change single values before the game starts.
struct Settings {
    static Settings& current();
    static Settings read();

    // Each server is a world of its own, where the same player stands elsewhere. Its name leaves out the
    // port: the one that a game starts for itself has another each time.
    std::string world() const;

    std::string gameServer = "http://127.0.0.1:1998/";  // "game_server"
    std::string socketServer = "ws://127.0.0.1:9081";   // "socket_server": duels and chat
    std::string signatureSalt = "lantern-salt";         // "signature_salt"
    std::array<unsigned, 4> textureKey{};               // "texture_key"
    bool developer = false;                             // "developer": shows the test tools
};
