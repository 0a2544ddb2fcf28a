// Sends the player's messages to the world chat. If the connection breaks before a message has appeared in
// the list, the message may be lost. It then returns to the input field, so that the player can send it
// again.

#include <algorithm>
#include <iterator>

#include "NetWork/ChatNetWork.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/Chat/ChatLayer.h"
#include "UI/ScreenTools.h"
#include "engine/scene/Actions.h"
#include "engine/ui/EditBox.h"

namespace {

// Removes spaces at the start and the end, as the server does.
std::string trimmed(const std::string& words) {
    const size_t first = words.find_first_not_of(' ');
    return first == std::string::npos ? "" : words.substr(first, words.find_last_not_of(' ') - first + 1);
}

}  // namespace

// The server marks the player's own messages with their uid, but only after they have written something since
// the connection was opened. Until then, the game recognises them by the player's name, which is unique.
bool ChatLayer::isOwn(const ChatContent& message) {
    const Master* player = CGameData::getInstance()->myMaster;
    return message.uid == player->uid || message.name == player->name;
}

// Runs when the player taps "Send".
void ChatLayer::snedBntCallback(Ref*) {
    if (isPausing) return;
    const std::string words = input->getText();
    if (words.empty()) return CreateTIPLayer(translated("请输入内容!"));  // "Type a message first."
    auto* chat = ChatNetWork::getInstance();
    if (chat->isSocketClosed) {  // the message stays in the input field
        reconnect();
        return CreateTIPLayer(textOf("key642"));  // "That did not work, ..."
    }
    chat->send_chatString(words);
    unconfirmed.push_back({trimmed(words), static_cast<int>(CGameData::getInstance()->getTimeStampStr())});
    input->setText("");
    restoreLost();  // the player can send the next lost message

    constexpr float pauseAfterMessage = 1.1f;  // the server ignores a second message within one second
    isPausing = true;
    callAfter(pauseAfterMessage, [this] { isPausing = false; });
}

// Runs regularly while the chat is open.
void ChatLayer::checkConnection(float) {
    if (ChatNetWork::getInstance()->isSocketClosed) reconnect();
}

// Opens a new connection. The list of messages that then arrives shows which ones were really lost.
void ChatLayer::reconnect() {
    std::ranges::move(unconfirmed, std::back_inserter(lost));
    unconfirmed.clear();
    ChatNetWork::getInstance()->connect();
}

// True if the list contains this message, or an equal one that the player has sent later.
bool ChatLayer::isReceived(const SentMessage& sent) {
    constexpr int clockTolerance = 2;  // seconds
    return std::ranges::any_of(CGameData::getInstance()->chatList, [&](const ChatContent& message) {
        return isOwn(message) && message.words == sent.words && message.time >= sent.time - clockTolerance;
    });
}

// Puts the next lost message back into the input field, if the field is empty.
void ChatLayer::restoreLost() {
    if (lost.empty() || !input->getText().empty()) return;
    input->setText(lost.front().words);
    lost.erase(lost.begin());
}

// Runs when new messages have arrived.
void ChatLayer::checkDelivery() {
    std::erase_if(unconfirmed, isReceived);
    std::erase_if(lost, isReceived);
    restoreLost();
}
