#include "wire/Chat.h"

#include <algorithm>

namespace {

constexpr const char* frameName = "/chat/";
constexpr int historyLength = 50;
constexpr std::ptrdiff_t longestLine = 120;

std::string trimmed(const std::string& text) {
    const auto first = text.find_first_not_of(' ');
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(' ') - first + 1);
}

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
    const auto writer = service.players().player(line["uid"].text());
    if (!writer || writer->name.empty()) return peer.close();
    Listener& listener = listeners[&peer];
    const Seconds now = service.time().now();
    const std::string words = trimmed(line["words"].text());
    if (!isFit(words) || now <= listener.spoke) return;
    const bool isFirst = listener.uid.empty();
    listener = {writer->uid, now};
    publish(*writer, words, peer, isFirst);
}

void Chat::publish(const Player& writer, const std::string& words, Peer& from, bool isFirst) {
    const Store::ChatLine line{writer.uid, Json::object({{"uid", writer.publicId},
                                                         {"lv", writer.lv},
                                                         {"name", writer.name},
                                                         {"picture", writer.picture},
                                                         {"words", words},
                                                         {"time", service.time().now()}})};
    service.players().addChatLine(line);
    const auto present = listeners;
    for (const auto& [peer, listener] : present) {
        if (peer == &from && isFirst) {
            sendHistory(*peer, writer.uid);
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
