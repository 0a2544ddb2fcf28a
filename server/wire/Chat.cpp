#include "wire/Chat.h"

#include <algorithm>
#include <utility>

#include "rules/Names.h"

namespace {

constexpr const char* frameKind = "/chat/";  // tests use this name to select frames
constexpr int maxHistory = 50;
constexpr std::ptrdiff_t maxLineLength = 120;

bool isValid(const std::string& words) {
    const auto isStartOfCharacter = [](char byte) { return (byte & 0xC0) != 0x80; };
    const auto length = std::ranges::count_if(words, isStartOfCharacter);
    const auto isControl = [](char byte) { return static_cast<unsigned char>(byte) < 0x20 || byte == 0x7F; };
    return length >= 1 && length <= maxLineLength && std::ranges::none_of(words, isControl);
}

// Returns the frame for a stored line, which contains the writer's public id. Only the writers themselves may
// see their uid, because it is the key to their account.
std::string frameFor(const Store::ChatLine& stored, const std::string& readerUid) {
    Json line = stored.line;
    if (!readerUid.empty() && stored.uid == readerUid) line.set("uid", readerUid);
    return Json::object({{"data", line}}).write();
}

}  // namespace

void Chat::enter(Peer& peer) {
    listeners.try_emplace(&peer);
    sendHistory(peer, "");
}

void Chat::receive(Peer& peer, const std::string& text) {
    const Json line = Json::parse(text)["data"];
    const std::string& uid = line["uid"].text();
    const std::string words = withoutOuterBlanks(line["words"].text());
    // These checks come before the database query, so that flooding the chat costs the server nothing.
    const auto known = writers.find(uid);
    const bool hasWaitingLine = known != writers.end() && !known->second.waitingLine.empty();
    if (!isValid(words) || hasWaitingLine) return;
    const auto player = service.database().player(uid);
    if (!player || player->name.empty()) return peer.close();
    Listener& listener = listeners[&peer];
    if (listener.uid != player->uid) listener = {.uid = player->uid};
    writers[player->uid].waitingLine = words;
    tick();  // publishes the line at once if this player has written nothing in this second
}

void Chat::tick() {
    const Seconds now = service.time().now();
    for (auto& [uid, writer] : writers) {
        if (now == writer.lastTime || writer.waitingLine.empty()) continue;
        writer.lastTime = now;
        publish(uid, std::exchange(writer.waitingLine, ""));
    }
    // Everyone with a line that is still waiting has already sent one within this second.
    std::erase_if(writers, [&](const auto& writer) { return now != writer.second.lastTime; });
}

void Chat::publish(const std::string& uid, const std::string& words) {
    const auto player = service.database().player(uid);
    if (!player) return;
    const Store::ChatLine line{uid, Json::object({{"uid", player->publicId},
                                                  {"lv", player->lv},
                                                  {"name", player->name},
                                                  {"picture", player->picture},
                                                  {"words", words},
                                                  {"time", service.time().now()}})};
    service.database().addChatLine(line);
    for (auto& [peer, listener] : listeners) {
        if (listener.uid == uid && !listener.hasMarkedHistory) {
            listener.hasMarkedHistory = true;
            sendHistory(*peer, uid);  // contains the new line, too
        } else {
            peer->send(frameFor(line, listener.uid), frameKind);
        }
    }
}

void Chat::sendHistory(Peer& peer, const std::string& readerUid) {
    Json history = Json::list();
    for (const Store::ChatLine& line : service.database().chatLines(maxHistory))
        history.add(frameFor(line, readerUid));
    peer.send(history.write(), frameKind);
}
