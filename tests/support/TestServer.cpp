// A client for the game server that creates players, logs them in and sends their requests with a signature.
#include "TestServer.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "server/rules/Battles.h"
#include "server/wire/Form.h"

namespace {

constexpr const char* salt = "lantern-salt";  // the server checks signatures with the same salt

// Encodes a text as the value of an HTML form.
std::string encode(const std::string& text) {
    constexpr std::string_view plainMarks = "-_.~";
    std::string result;
    for (const char letter : text) {
        const auto byte = static_cast<unsigned char>(letter);
        if (std::isalnum(byte) || plainMarks.find(letter) != plainMarks.npos) {
            result += letter;
        } else if (letter == ' ') {
            result += '+';
        } else {
            char code[4];
            std::snprintf(code, sizeof code, "%%%02X", byte);
            result += code;
        }
    }
    return result;
}

}  // namespace

// --- The test's own access to the server

Json TestServer::control(const std::string& what, const Json& request) {
    const Json result = Json::parse(post("test/" + what, request.write()));
    EXPECT_FALSE(result.has("error")) << what << ": " << result.write();
    return result;
}

// --- Requests of a player's device

Json TestClient::ask(const std::string& path, const std::string& members) {
    return ask(path, Json::parse(members));
}

Json TestClient::ask(const std::string& path, const Json& members) {
    if (!members.isObject())
        throw std::invalid_argument("The members of a request to " + path + " are not a JSON object.");
    // The server treats a request with the same text as a repetition, so each one needs its own timestamp.
    Json request = Json::object({{"uid", uid}, {"timestamp", ++timestamp}});
    for (const auto& [name, value] : members.members()) request.set(name, value);
    return send(path, request.write());
}

Json TestClient::askAgain() {
    return send(lastPath, lastText);
}

Json TestClient::send(const std::string& path, const std::string& text) {
    lastPath = path;
    lastText = text;
    const std::string form = "data=" + encode(text) + "&captcha=" + signatureOf(text, salt);
    return Json::parse(server.post(path, form, &isBroken));
}

Json TestClient::logIn() {
    const Json reply = ask("api/login/login", Json::object({{"last_update_time", tablesDate},
                                                            {"openid", ""},
                                                            {"token", ""},
                                                            {"platform", ""},
                                                            {"client_version", "1.0.11"},
                                                            {"arena", "iOS_Asia"}}));
    uid = reply["data"]["user_info"]["uid"].text();
    tablesDate = reply["data"]["last_update_time"].int64();
    return reply;
}

// --- Players prepared for a test

void TestClient::logInAs(const std::string& patch) {
    uid.clear();  // a login without a uid creates a new player
    logIn();
    change(Json::object({{"newbie_step", tutorialDone}}).write());
    change(patch);
}

void TestClient::change(std::string patch) {
    constexpr std::string_view me = "@me";  // stands for the player's uid
    for (auto at = patch.find(me); at != patch.npos; at = patch.find(me, at)) {
        patch.replace(at, me.size(), uid);
    }
    bool isInvalid = false;
    const Json set = Json::parse(patch, &isInvalid);
    if (isInvalid) throw std::invalid_argument("This is not JSON: " + patch);
    server.control("player", Json::object({{"uid", uid}, {"set", set}}));
}
