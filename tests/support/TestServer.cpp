#include "TestServer.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "server/wire/Form.h"

namespace {

std::string encode(const std::string& text) {
    std::string result;
    for (const unsigned char byte : text) {
        char code[4];
        std::snprintf(code, sizeof code, "%%%02X", byte);
        const bool isPlain = std::isalnum(byte) ||
                             std::string_view("-_.~").find(static_cast<char>(byte)) != std::string_view::npos;
        result += byte == ' ' ? "+" : isPlain ? std::string(1, static_cast<char>(byte)) : std::string(code);
    }
    return result;
}

}  // namespace

Json TestServer::control(const std::string& what, const Json& request) {
    const Json result = Json::parse(post("test/" + what, request.write()));
    EXPECT_FALSE(result.has("error")) << what << ": " << result.write();
    return result;
}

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
    return Json::parse(server.post(
        path, "data=" + encode(text) + "&captcha=" + signatureOf(text, "lantern-salt"), &isBroken));
}

Json TestClient::logIn() {
    const Json reply = ask("api/login/login", Json::object({{"last_update_time", tablesFrom},
                                                            {"openid", ""},
                                                            {"token", ""},
                                                            {"platform", ""},
                                                            {"client_version", "1.0.11"},
                                                            {"arena", "iOS_Asia"}}));
    uid = reply["data"]["user_info"]["uid"].text();
    tablesFrom = reply["data"]["last_update_time"].int64();
    return reply;
}

void TestClient::logInAs(const std::string& patch) {
    uid.clear();
    logIn();
    change(R"({"newbie_step":8})");
    change(patch);
}

void TestClient::change(std::string patch) {
    if (const auto me = patch.find("@me"); me != patch.npos) patch.replace(me, 3, uid);
    bool isNoJson = false;
    const Json set = Json::parse(patch, &isNoJson);
    ASSERT_FALSE(isNoJson) << patch;
    server.control("player", Json::object({{"uid", uid}, {"set", set}}));
}

bool contains(const Json& actual, const Json& expected) {
    if (expected.isObject()) {
        for (const auto& [name, value] : expected.members()) {
            if (!contains(actual[name], value)) return false;
        }
        return actual.isObject();
    }
    if (expected.isList()) {
        for (std::size_t i = 0; i < expected.size(); ++i) {
            if (!contains(actual[i], expected[i])) return false;
        }
        return actual.isList() && actual.size() == expected.size();
    }
    return actual == expected;
}
