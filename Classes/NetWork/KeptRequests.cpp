// The key-value store keeps the requests that start or end battles until the server has handled them. It
// contains at most one start and one end for each player and server.
#include "NetWork/KeptRequests.h"

#include <algorithm>
#include <vector>

#include "NetWork/NetworkManager.h"
#include "NetWork/RequestText.h"
#include "Parse/Json.h"
#include "Tools/Settings.h"
#include "engine/io/KeyValueStore.h"

namespace {

constexpr const char* storeKey = "keptbattles";

struct SavedRequest {
    std::string uid;
    int kind;
    std::string path, text;
    std::string world;  // the server; "" if an older version of the game has saved the request
};

bool belongsTo(const SavedRequest& saved, const std::string& uid) {
    return saved.uid == uid && (saved.world.empty() || saved.world == Settings::current().world());
}

std::vector<SavedRequest> loadAll() {
    const JsonDocument list(storeKey, KeyValueStore::getInstance()->getString(storeKey, "[]"));
    std::vector<SavedRequest> requests;
    for (Json json : list.root().items()) {
        requests.push_back({.uid = json["uid"].text(),
                            .kind = json["kind"].number(),
                            .path = json["path"].text(),
                            .text = json["text"].text(),
                            .world = json["world"].text()});
    }
    return requests;
}

void saveAll(const std::vector<SavedRequest>& requests) {
    std::vector<RequestText> list;
    for (const SavedRequest& request : requests) {
        list.emplace_back()
            .add("uid", request.uid)
            .add("kind", request.kind)
            .add("path", request.path)
            .add("text", request.text)
            .add("world", request.world);
    }
    KeyValueStore::getInstance()->setString(storeKey, listText(list));
}

}  // namespace

// Only includes the battles in which a defeat costs something. All others can simply be started again, so the
// requests that start them are not saved.
bool isBattleStart(int kind) {
    constexpr int kinds[] = {RequestKind::ArenaFightStart, RequestKind::CityWarFightStart,
                             RequestKind::StartBotLadder};
    return std::ranges::count(kinds, kind) > 0;
}

bool isBattleEnd(int kind) {
    constexpr int kinds[] = {RequestKind::FightEnd, RequestKind::ArenaFightEnd, RequestKind::PvpEnd};
    return std::ranges::count(kinds, kind) > 0;
}

// A new start replaces the saved start, and a new end replaces the saved end. The start of the next battle
// must not replace the end of the previous one, because the server may refuse the start.
//
// The end is first in the list, so it is sent first. If the server received the start of the next battle
// first, it would count the previous battle as lost.
void KeptRequests::save(const SentRequest& request) {
    const bool isEnd = isBattleEnd(request.kind);
    if (!isEnd && !isBattleStart(request.kind)) return;
    const std::string uid = JsonDocument("request", request.text)["uid"].text();
    const auto isReplaced = [&](const SavedRequest& saved) {
        return belongsTo(saved, uid) && isBattleEnd(saved.kind) == isEnd;
    };
    const SavedRequest added{.uid = uid,
                             .kind = request.kind,
                             .path = request.path,
                             .text = request.text,
                             .world = Settings::current().world()};
    std::vector<SavedRequest> requests = loadAll();
    std::erase_if(requests, isReplaced);
    requests.insert(isEnd ? requests.begin() : requests.end(), added);
    saveAll(requests);
}

// Finds the copy by its text, which is different for each request because it contains the timestamp.
void KeptRequests::deleteCopy(const SentRequest& request) {
    if (!isBattleStart(request.kind) && !isBattleEnd(request.kind)) return;
    std::vector<SavedRequest> requests = loadAll();
    const auto deleted =
        std::erase_if(requests, [&](const SavedRequest& saved) { return saved.text == request.text; });
    if (deleted > 0) saveAll(requests);
}

RefPtr<SentRequest> KeptRequests::leftOver(const std::string& uid, bool isBattleUnfinished) {
    std::vector<SavedRequest> requests = loadAll();
    const auto isUseful = [&](const SavedRequest& saved) {
        return isBattleEnd(saved.kind) || (isBattleUnfinished && isBattleStart(saved.kind));
    };
    const auto deleted = std::erase_if(
        requests, [&](const SavedRequest& saved) { return belongsTo(saved, uid) && !isUseful(saved); });
    if (deleted > 0) saveAll(requests);

    const auto next =
        std::ranges::find_if(requests, [&](const SavedRequest& saved) { return belongsTo(saved, uid); });
    if (next == requests.end()) return nullptr;
    const auto kind = static_cast<enum_Interface>(next->kind);
    RefPtr<SentRequest> request = owned(new SentRequest(kind, next->text, next->path));
    request->isLeftOver = true;
    return request;
}
