#include "UI/Chat/ChatOutbox.h"

#include <algorithm>
#include <iterator>

#include "Parse/CGameData.h"
#include "Parse/Master.h"

namespace {

// Removes spaces at the start and the end, as the server does.
std::string trimmed(const std::string& words) {
    const size_t first = words.find_first_not_of(' ');
    return first == std::string::npos ? "" : words.substr(first, words.find_last_not_of(' ') - first + 1);
}

}  // namespace

// Recognises the player's own messages by their uid or their name, which is unique. The server only sends the
// uid after the player has written something through the current connection.
bool ChatOutbox::isOwn(const ChatContent& message) {
    const Master* player = CGameData::getInstance()->myMaster;
    return message.uid == player->uid || message.name == player->name;
}

void ChatOutbox::add(const std::string& words) {
    unconfirmed.push_back({trimmed(words), static_cast<int>(CGameData::getInstance()->getTimeStampStr())});
}

void ChatOutbox::connectionBroke() {
    std::ranges::move(unconfirmed, std::back_inserter(lost));
    unconfirmed.clear();
}

// True if the chat contains this message, or an equal one that the player has sent later.
bool ChatOutbox::isReceived(const Message& sent) {
    constexpr int clockTolerance = 2;  // seconds
    return std::ranges::any_of(CGameData::getInstance()->chatList, [&](const ChatContent& message) {
        return isOwn(message) && message.words == sent.words && message.time >= sent.time - clockTolerance;
    });
}

void ChatOutbox::removeReceived() {
    std::erase_if(unconfirmed, isReceived);
    std::erase_if(lost, isReceived);
}

std::string ChatOutbox::takeLost() {
    if (lost.empty()) return "";
    const std::string words = lost.front().words;
    lost.erase(lost.begin());
    return words;
}
