// The chat. The server checks each line and sends it to everybody. Each player may send one line per second.
// Clients recognise the lines of their own player by the secret uid. All other players get the public id
// instead.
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

// Returns the frame for a stored line. A uid is the key to an account, so only the writer gets it. Everybody
// else gets the writer's public id, which is stored with the line.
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

// Lines that are invalid or too frequent are dropped without a message.
void Chat::receive(Peer& peer, const std::string& text) {
    const Json line = Json::parse(text)["data"];
    const std::string& uid = line["uid"].text();
    const std::string words = withoutOuterBlanks(line["words"].text());
    // These checks come before the database query, so that a player who floods the chat causes only a few
    // queries per second.
    const auto known = writers.find(uid);
    const bool hasWaitingLine = known != writers.end() && !known->second.waitingLine.empty();
    if (!isValid(words) || hasWaitingLine) return;
    const auto player = service.database().player(uid);
    if (!player || player->name.empty()) return peer.close();
    Listener& listener = listeners[&peer];
    if (listener.uid != uid) listener = {.uid = uid};  // the history for this player has not been sent yet
    writers[uid].waitingLine = words;
    publishWaitingLines();
}

void Chat::tick() {
    publishWaitingLines();
}

// Publishes the lines of all players who have not published one in this second.
void Chat::publishWaitingLines() {
    const Seconds now = service.time().now();
    for (auto& [uid, writer] : writers) {
        if (now == writer.lastTime || writer.waitingLine.empty()) continue;
        writer.lastTime = now;
        publish(uid, std::exchange(writer.waitingLine, ""));
    }
    // Removes the writers who have not published a line in this second. None of them has a line waiting.
    std::erase_if(writers, [&](const auto& entry) { return entry.second.lastTime != now; });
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
        // The first line on a connection identifies its player. The server then sends the history again, with
        // the player's own lines marked by the uid and the new line at the end.
        if (listener.uid == uid && !listener.hasMarkedHistory) {
            listener.hasMarkedHistory = true;
            sendHistory(*peer, uid);
        } else {
            peer->send(frameFor(line, listener.uid), frameKind);
        }
    }
}

void Chat::sendHistory(Peer& peer, const std::string& readerUid) {
    Json history = Json::list();  // a list of JSON texts, because the client parses each line separately
    for (const Store::ChatLine& line : service.database().chatLines(maxHistory))
        history.add(frameFor(line, readerUid));
    peer.send(history.write(), frameKind);
}
