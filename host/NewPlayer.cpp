#include "host/NewPlayer.h"

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "Tools/Settings.h"
#include "engine/net/Http.h"
#include "host/Headless.h"

namespace {

std::string signIn() {
    RequestData* requests = RequestData::getInstance();
    requests->loginReplyText.clear();
    requests->send_getConfig();
    Headless::settle();
    return requests->loginReplyText;
}

std::string change(const std::string& uid, std::string patch) {
    if (size_t me = patch.find("@me"); me != patch.npos) patch.replace(me, 3, uid);
    const std::string reply = tellServer("player", R"({"uid":")" + uid + R"(","set":)" + patch + "}");
    return reply.empty() ? "the server does not answer" : JsonDocument("player", reply)["error"].text();
}

}  // namespace

std::string tellServer(const std::string& what, const std::string& wish) {
    std::string reply;
    Http::send({.url = Settings::current().gameServer + "test/" + what, .body = wish, .tag = ""},
               [&reply](const HttpResponse& response) {
                   if (response.succeeded) reply = response.body;
               });
    Headless::settle();
    return reply;
}

std::string logInNewPlayer(const std::vector<std::string>& patches) {
    CGameData* game = CGameData::getInstance();
    game->myMaster->uid.clear();
    JsonDocument reply("reply", signIn());
    const std::string uid = game->myMaster->uid = reply["data"]["user_info"]["uid"].text();
    if (uid.empty()) return "the server lets nobody in";
    std::string problem = change(uid, R"({"newbie_step":8})");
    for (const std::string& patch : patches) {
        if (problem.empty()) problem = change(uid, patch);
    }
    if (!problem.empty()) return problem;
    logInAgain();
    return "";
}

std::string guidesSeen(const std::string& butFor) {
    std::string seen;
    for (const std::string guide :
         {"conquer", "gacha", "cards", "city", "team_index_normal", "team_index_special", "opencity", "task",
          "charactor", "pvp", "invade", "arena_pve", "arena_pvp", "challenge"}) {
        if (guide != butFor) seen += (seen.empty() ? "\"" : ",\"") + guide + "\"";
    }
    return R"({"guidesDone":[)" + seen + "]}";
}

void logInAgain() {
    signIn();
    RequestData* requests = RequestData::getInstance();
    while (requests->isLoginReply) requests->loadingDisplyLogic();
}
