// The window of the world chat: the list of messages, and the input field. `ChatBubble.cpp` draws the
// messages.

#include "UI/Chat/ChatLayer.h"

#include <cstdlib>

#include "NetWork/ChatNetWork.h"
#include "Parse/CGameData.h"
#include "Tools/ParseEncryption.h"
#include "UI/Chat/ChatBubble.h"
#include "UI/Chat/ChatText.h"
#include "UI/ScreenTools.h"
#include "engine/base/Clock.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Utf8.h"
#include "engine/draw/ColorLayer.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/ui/EditBox.h"

namespace {

constexpr Size listSize{755, 590}, boxSize{526, 66};
constexpr Vec2 listPlace{75, 95}, boxPlace{276, 52};
constexpr Rect panelArea{50, 0, 880, 750};

constexpr int mostCharacters = 30;   // graphemes: an emoji counts as one
constexpr int mostCodePoints = 120;  // the limit of the server

// Seconds
constexpr float reconnectInterval = 10;
constexpr int silenceBeforeTime = 10 * 60;  // after this pause, a message shows its time

const std::vector<ChatContent>& messages() {
    return CGameData::getInstance()->chatList;
}

bool showsTime(size_t index) {
    return index == 0 || std::abs(messages()[index].time - messages()[index - 1].time) >= silenceBeforeTime;
}

}  // namespace

ChatLayer* ChatLayer::create() {
    return make<ChatLayer>();
}

bool ChatLayer::init() {
    if (!Layer::init()) return false;
    ChatNetWork::getInstance()->connect();
    addChild(ColorLayer::create({0, 0, 0, 200}));
    ParseEncryption::getInstance()->ParseIMG("liaotian1");  // loads the pictures of the chat
    layout = addLayout(this, "liaotian.csb");
    leftShow(layout, {-860, 0}, {0, 0});
    setText(layout, "Text_LT", textOf("key52"));  // "World chat"
    setText(layout, "btn_FS", textOf("key54"));   // "Send"
    bindQuietClick(layout, "btn_FS", [this](Ref* sender) { snedBntCallback(sender); });
    bindClick(layout, "btn_FH", {this, &ChatLayer::backBntCallback});
    addInput();
    showLength(0);
    schedule(&ChatLayer::showLength, 0.1f);
    addTable();
    swallowTouches(this)->onTouchEnded = [this](Touch* touch, Event*) {
        const bool isInside =
            panelArea.contains(touch->getStartLocation()) || panelArea.contains(touch->getLocation());
        if (!isInside) leave();
    };
    constexpr float slideInSeconds = 0.5f;  // the window cannot slide out before it has slid in
    callAfter(slideInSeconds, [this] { mayClose = true; });
    schedule(&ChatLayer::checkConnection, reconnectInterval);
    NotificationCenter::getInstance()->addObserver(this, &ChatLayer::resetChatTable, "cmd_resetChat");
    return true;
}

void ChatLayer::onExit() {
    UIBaseLayer::onExit();
    ChatNetWork::getInstance()->close(true);
}

void ChatLayer::addInput() {
    auto* box = EditBox::create(boxSize, "panel_liaotian05.png", Margins{22, 20, 22, 20});
    box->setPosition(boxPlace);
    constexpr float fontSize = 28;
    box->setFont(ChatText::font, fontSize);
    box->setFontColor({178, 161, 128, 255});
    box->setPlaceHolder(textOf("key526"));  // "Type a message..."
    box->setPlaceholderFont(ChatText::font, fontSize);
    box->setMaxLength(mostCharacters, mostCodePoints);
    input = box;
    if (Node* panel = find(layout.get(), "Panel_3")) panel->addChild(box);
}

// Shows the length of the message next to the input field or, if the field is empty, the chat's only rule:
// "Be kind out here."
void ChatLayer::showLength(float) {
    const int length = countGraphemes(input->getText());
    setText(layout, "Text_5", length > 0 ? format("%d/%d", length, mostCharacters) : textOf("key53"));
}

// --- The list of messages

void ChatLayer::addTable() {
    table = addList(layout, this, {listPlace, listSize}, ScrollDirection::Vertical);
    showMessages();
}

// Scrolls to the newest message, which is at the bottom.
void ChatLayer::showMessages() {
    const char* emptyHint = "Node_1";
    setShown(layout, emptyHint, messages().empty());
    table->reloadData();
    table->setContentOffset({});
}

// Runs when `ChatNetWork` has received messages.
void ChatLayer::resetChatTable(Ref*) {
    showMessages();
    outbox.removeReceived();
    restoreLost();
}

int ChatLayer::numberOfCellsInTableView(TableView*) {
    return static_cast<int>(messages().size());
}

Size ChatLayer::tableCellSizeForIndex(TableView*, int row) {
    const auto index = static_cast<size_t>(row);
    constexpr float rowWidth = 745, normalRow = 130, normalRowWithTime = 220;
    const float normalHeight = showsTime(index) ? normalRowWithTime : normalRow;
    return {rowWidth, normalHeight + ChatBubble(messages()[index].words).extraHeight()};
}

TableViewCell* ChatLayer::tableCellAtIndex(TableView* list, int cellIndex) {
    TableViewCell* cell = emptyCell(list);
    const auto index = static_cast<size_t>(cellIndex);
    const ChatContent& message = messages()[index];
    const bool isRight = ChatOutbox::isOwn(message);
    Node* row = addLayout(cell, isRight ? "yonghu1.csb" : "yonghu.csb");
    setText(row, "Text_MZ", message.name);
    hide(row, "Text_NR");  // the bubble contains the message
    setPicture(row, "Image_TX", portraitOfPlayer("icon_touxiang0%d.png", message.picture));
    setText(row, "Text_TIME", timeToText(message.time, "%Y.%m.%d %H:%M:%S"));
    setShown(row, "Text_TIME", showsTime(index));

    const ChatBubble bubble(message.words);
    // A taller bubble extends further down, so everything in its row moves up.
    constexpr float leftX = 15, rightX = 730, normalY = 40;
    row->setPosition(isRight ? rightX : leftX, normalY + bubble.extraHeight());
    if (Node* ground = find(row, "Image_BG")) ground->addChild(bubble.draw(isRight));
    return cell;
}

std::string ChatLayer::createCellTalkStr(std::string_view line) const {
    return ChatText::wrapped(line);
}

// --- Sending messages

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
    outbox.add(words);
    input->setText("");
    restoreLost();

    constexpr float pauseAfterMessage = 1.1f;  // the server ignores a second message within one second
    isPausing = true;
    callAfter(pauseAfterMessage, [this] { isPausing = false; });
}

// Runs regularly while the chat is open.
void ChatLayer::checkConnection(float) {
    if (ChatNetWork::getInstance()->isSocketClosed) reconnect();
}

// Opens a new connection. The server then sends the latest messages, which show what was really lost.
void ChatLayer::reconnect() {
    outbox.connectionBroke();
    ChatNetWork::getInstance()->connect();
}

// Puts the next lost message back into the input field, if the field is empty.
void ChatLayer::restoreLost() {
    if (!input->getText().empty()) return;
    const std::string words = outbox.takeLost();
    if (!words.empty()) input->setText(words);
}

// --- Leaving

void ChatLayer::backBntCallback(Ref*) {
    leave();
}

void ChatLayer::leave() {
    if (!mayClose) return;
    exitLayer({this, &ChatLayer::exitCb});
}

void ChatLayer::exitCb(Ref*) {
    removeFromParent();
}
