#include "wire/Chat.h"

#include <algorithm>
#include <utility>

#include "rules/Names.h"

namespace {

constexpr const char* frameName = "/chat/";
constexpr int historyLength = 50;
constexpr std::ptrdiff_t longestLine = 120;

bool isFit(const std::string& words) {
    const auto length = std::ranges::count_if(words, [](char byte) { return (byte & 0xC0) != 0x80; });
    const auto isControl = [](char byte) { return static_cast<unsigned char>(byte) < 0x20 || byte == 0x7F; };
    return length >= 1 && length <= longestLine && std::ranges::none_of(words, isControl);
}

// The frame of a stored line for one reader.
std::string frameFor(const Store::ChatLine& stored, const std::string& reader) {
    Json line = stored.line;
    if (!reader.empty() && stored.uid == reader) line.set("uid", reader);
    return Json::object({{"data", line}}).write();
}

}  // namespace

void Chat::enter(Peer& peer) {
    listeners[&peer];
    sendHistory(peer, "");
}

void Chat::hear(Peer& peer, const std::string& text) {
    const Json line = Json::parse(text)["data"];
    const std::string& uid = line["uid"].text();
    const std::string words = withoutOuterBlanks(line["words"].text());
    // First of all: who floods the chat is to cost no look into the store.
    const auto before = writers.find(uid);
    if (!isFit(words) || (before != writers.end() && !before->second.next.empty())) return;
    const auto writer = service.players().player(uid);
    if (!writer || writer->name.empty()) return peer.close();
    Listener& listener = listeners[&peer];
    if (std::exchange(listener.uid, writer->uid) != writer->uid) listener.knowsHisOwn = false;
    Writer& pace = writers[writer->uid];
    if (pace.next.empty()) pace.next = words;
    tick();
}

void Chat::tick() {
    const Seconds now = service.time().now();
    for (auto& [uid, writer] : writers) {
        if (now == writer.spoke || writer.next.empty()) continue;
        writer.spoke = now;
        publish(uid, std::exchange(writer.next, ""));
    }
    std::erase_if(writers, [&](const auto& writer) { return now != writer.second.spoke; });
}

void Chat::publish(const std::string& uid, const std::string& words) {
    const auto writer = service.players().player(uid);
    if (!writer) return;
    const Store::ChatLine line{uid, Json::object({{"uid", writer->publicId},
                                                  {"lv", writer->lv},
                                                  {"name", writer->name},
                                                  {"picture", writer->picture},
                                                  {"words", words},
                                                  {"time", service.time().now()}})};
    service.players().addChatLine(line);
    for (auto& [peer, listener] : listeners) {
        if (listener.uid == uid && !std::exchange(listener.knowsHisOwn, true)) {
            sendHistory(*peer, uid);
        } else {
            peer->send(frameFor(line, listener.uid), frameName);
        }
    }
}

void Chat::sendHistory(Peer& peer, const std::string& reader) {
    Json history = Json::list();
    for (const Store::ChatLine& line : service.players().chatLines(historyLength))
        history.add(frameFor(line, reader));
    peer.send(history.write(), frameName);
}
