/*
 * Reads the settings from JSON into a struct that already holds the defaults, and keeps one
 * shared, changeable copy that is loaded on the first call of `current()`.
 */
#include "Tools/Settings.h"

#include "Parse/Json.h"
#include "engine/io/Files.h"

Settings Settings::read() {
    Settings settings;
    std::string text = engine::Files::read("settings.json");
    if (text.empty()) return settings;

    JsonDocument file("settings", text);
    Json root = file.root();
    root.get("game_server", settings.gameServer);
    root.get("socket_server", settings.socketServer);
    root.get("signature_salt", settings.signatureSalt);
    root.get("developer", settings.developer);
    for (int i = 0; i < 4; ++i) {
        double word = 0;  // an `int`, or a `long` on some phones, is too small
        // A word outside the 32-bit range is skipped and keeps its default, because converting it
        // to `unsigned` would be undefined.
        if (root["texture_key"][i].to(word) && word >= 0 && word < 4294967296.0) {
            settings.textureKey[size_t(i)] = static_cast<unsigned>(word);
        }
    }
    return settings;
}

std::string Settings::world() const {
    const size_t scheme = gameServer.find("://"), host = scheme == std::string::npos ? 0 : scheme + 3;
    const size_t named = gameServer[host] == '[' ? gameServer.find(']', host) : host;
    const std::string name = gameServer.substr(host, gameServer.find_first_of(":/", named) - host);
    return name == "localhost" || name == "[::1]" ? "127.0.0.1" : name;
}

Settings& Settings::current() {
    static Settings settings = read();
    return settings;
}
