// Creates players on a test server, changes their records and logs them in.
#include "host/NewPlayer.h"

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "Tools/Settings.h"
#include "Tools/StringTools.h"
#include "engine/net/Http.h"
#include "host/Headless.h"

namespace {

constexpr const char* tutorialDone = R"({"newbie_step":8})";

// Sends the login request and returns the text of the reply, before the game processes it.
std::string requestLogin() {
    RequestData* requests = RequestData::getInstance();
    requests->loginReplyText.clear();
    requests->send_getConfig();  // the login request
    Headless::settle();          // waits for the reply
    return requests->loginReplyText;
}

std::string uidIn(const std::string& loginReply) {
    return JsonDocument("reply", loginReply)["data"]["user_info"]["uid"].text();
}

// Changes the player's record on the server. Returns "", or the reason if the server refuses.
std::string changePlayer(const std::string& uid, std::string patch) {
    StringTools::__replace(patch, "@me", uid);
    const std::string reply = tellServer("player", R"({"uid":")" + uid + R"(","set":)" + patch + "}");
    return reply.empty() ? "the server does not reply" : JsonDocument("player", reply)["error"].text();
}

}  // namespace

std::string tellServer(const std::string& command, const std::string& arguments) {
    std::string reply;
    Http::send({.url = Settings::current().gameServer + "test/" + command, .body = arguments, .tag = ""},
               [&reply](const HttpResponse& response) {
                   if (response.succeeded) reply = response.body;
               });
    Headless::settle();  // waits for the reply
    return reply;
}

std::string logInNewPlayer(const std::vector<std::string>& patches) {
    CGameData* game = CGameData::getInstance();
    game->myMaster->uid.clear();  // without an id, the server creates a new player
    const std::string uid = uidIn(requestLogin());
    game->myMaster->uid = uid;
    if (uid.empty()) return "the server has refused the login";
    std::vector<std::string> allPatches = patches;
    allPatches.insert(allPatches.begin(), tutorialDone);
    for (const std::string& patch : allPatches) {
        const std::string problem = changePlayer(uid, patch);
        if (!problem.empty()) return problem;
    }
    // Log in again, so that the game receives the changed player.
    return logInAgain() ? "" : "the server has refused the second login";
}

bool logInAgain() {
    const std::string reply = requestLogin();
    RequestData* requests = RequestData::getInstance();
    // Processes the reply step by step, as the loading screen does.
    while (requests->isLoginReply) requests->loadingDisplyLogic();
    return !uidIn(reply).empty();
}

// The guides are those that the server knows (see server/rules/Guides.cpp).
std::string guidesSeen(const std::string& except) {
    std::string seen;
    for (const std::string guide :
         {"conquer", "gacha", "cards", "city", "team_index_normal", "team_index_special", "opencity", "task",
          "charactor", "pvp", "invade", "arena_pve", "arena_pvp", "challenge"}) {
        if (guide != except) seen += (seen.empty() ? "\"" : ",\"") + guide + "\"";
    }
    return R"({"guidesDone":[)" + seen + "]}";
}
