#include "UI/Chat/ChatLayer.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "NetWork/ChatNetWork.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/ParseEncryption.h"
#include "UI/ScreenTools.h"
#include "engine/base/Clock.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Utf8.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/Label.h"
#include "engine/draw/NineSlice.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/ui/EditBox.h"

namespace {

constexpr const char* font = "msyh.ttf";
constexpr float fontSize = 24, inputFontSize = 28;
constexpr Size listSize{755, 590}, boxSize{526, 66};
constexpr Vec2 listPlace{75, 95}, boxPlace{276, 52};
constexpr Rect panelArea{50, 0, 880, 750};
constexpr float rowWidth = 745, rowHeight = 130, rowHeightWithTime = 220;
constexpr float normalBubbleHeight = 80;                   // taller bubbles need taller rows
constexpr float ownRowX = 730, otherRowX = 15, rowY = 40;  // own messages are on the right
constexpr Vec2 bubblePadding{20, 10};                      // on each side of the text
constexpr float widestBubble = 600;  // wider bubbles are drawn smaller, so that they fit into the list
constexpr float digitsPerLine = 30;
constexpr size_t longestCharacter = 4;  // bytes in UTF-8; anything longer is a joined emoji

constexpr int mostCharacters = 30;
constexpr int mostCodePoints = 120;  // the limit of the server

// Seconds
constexpr float pauseAfterMessage = 1.1f;  // the server ignores a second message within one second
constexpr float reconnectInterval = 10;
constexpr int silenceBeforeTime = 10 * 60;  // after this pause, a message shows its time

const std::vector<ChatContent>& messages() {
    return CGameData::getInstance()->chatList;
}

bool showsTime(size_t index) {
    return index == 0 || std::abs(messages()[index].time - messages()[index - 1].time) >= silenceBeforeTime;
}

// The server marks the player's own messages with their uid, but only after they have written something since
// the connection was opened. Until then, their name decides. Names are unique.
bool isOwn(const ChatContent& message) {
    const Master* player = CGameData::getInstance()->myMaster;
    return message.uid == player->uid || message.name == player->name;
}

// Returns the width of a character, measured in digits.
float widthInDigits(std::string_view character) {
    static const float digit = Label::measure("5", font, fontSize).width;
    return Label::measure(std::string(character), font, fontSize).width / digit;
}

// Removes spaces at the start and the end, as the server does.
std::string trimmed(const std::string& words) {
    const size_t first = words.find_first_not_of(' ');
    return first == std::string::npos ? "" : words.substr(first, words.find_last_not_of(' ') - first + 1);
}

// Splits joined emoji that are wider than a line.
std::string withoutLongChains(std::string_view words) {
    constexpr std::string_view joiner = "\u200d";
    std::string text;
    while (!words.empty()) {
        const std::string_view character = takeGrapheme(words);
        const size_t start = text.size();
        text += character;
        if (character.size() <= longestCharacter || widthInDigits(character) <= digitsPerLine) continue;
        for (size_t at = text.find(joiner, start); at != text.npos; at = text.find(joiner, at))
            text.erase(at, joiner.size());
    }
    return text;
}

Size bubbleSize(const std::string& words) {
    const Size text = Label::measure(words, font, fontSize);
    return {std::floor(text.width + 2 * bubblePadding.x), std::floor(text.height + 2 * bubblePadding.y)};
}

}  // namespace

ChatLayer* ChatLayer::create() {
    return make<ChatLayer>();
}

bool ChatLayer::init() {
    if (!Layer::init()) return false;
    ChatNetWork::getInstance()->connect();
    wideCharacterWidth = widthInDigits("我");
    addChild(ColorLayer::create({0, 0, 0, 200}));
    ParseEncryption::getInstance()->ParseIMG("liaotian1");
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
    closeByTouchBeside();
    runAction(sequence(wait(0.5f), call([this] { mayClose = true; })));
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
    box->setFont(font, inputFontSize);
    box->setFontColor({178, 161, 128, 255});
    box->setPlaceHolder(textOf("key526"));  // "Type a message..."
    box->setPlaceholderFont(font, inputFontSize);
    box->setMaxLength(mostCharacters, mostCodePoints);
    input = box;
    if (Node* panel = find(layout.get(), "Panel_3")) panel->addChild(box);
}

// Shows the length of the message next to the input field, or else the chat's only rule: "Be kind out here."
void ChatLayer::showLength(float) {
    const int length = countGraphemes(input->getText());
    setText(layout, "Text_5", length > 0 ? format("%d/%d", length, mostCharacters) : textOf("key53"));
}

// --- The list of messages

void ChatLayer::addTable() {
    table = addList(layout, this, {listPlace, listSize}, ScrollDirection::Vertical);
    resetChatTable(nullptr);
}

// Runs when `ChatNetWork` has received messages. Scrolls to the newest one, which is at the bottom, and notes
// which of the sent messages have arrived.
void ChatLayer::resetChatTable(Ref*) {
    setShown(layout, "Node_1", messages().empty());
    table->reloadData();
    table->setContentOffset({});
    std::erase_if(unconfirmed, isReceived);
    std::erase_if(lost, isReceived);
    restoreLost();
}

int ChatLayer::numberOfCellsInTableView(TableView*) {
    return static_cast<int>(messages().size());
}

Size ChatLayer::tableCellSizeForIndex(TableView*, int row) {
    const auto index = static_cast<size_t>(row);
    const float bubbleHeight = bubbleSize(bubbleText(messages()[index])).height;
    return {rowWidth, (showsTime(index) ? rowHeightWithTime : rowHeight) +
                          std::max(bubbleHeight - normalBubbleHeight, 0.f)};
}

TableViewCell* ChatLayer::tableCellAtIndex(TableView* list, int cellIndex) {
    TableViewCell* cell = emptyCell(list);
    const auto index = static_cast<size_t>(cellIndex);
    const ChatContent& message = messages()[index];
    const bool isRight = isOwn(message);
    Node* row = addLayout(cell, isRight ? "yonghu1.csb" : "yonghu.csb");
    setText(row, "Text_MZ", message.name);
    setShown(row, "Text_NR", false);  // `createBubble` draws the message
    setPicture(row, "Image_TX", portraitOfPlayer("icon_touxiang0%d.png", message.picture));
    setText(row, "Text_TIME", timeToText(message.time, "%Y.%m.%d %H:%M:%S"));
    setShown(row, "Text_TIME", showsTime(index));

    Node* bubble = createBubble(bubbleText(message), isRight);
    const float height = bubble->getContentSize().height;
    row->setPosition(isRight ? ownRowX : otherRowX, rowY + std::max(height - normalBubbleHeight, 0.f));
    if (Node* ground = find(row, "Image_BG")) ground->addChild(bubble);
    return cell;
}

Node* ChatLayer::createBubble(const std::string& words, bool isRight) const {
    auto* bubble = NineSlice::create(isRight ? "panel_liaotian04.png" : "panel_liaotian03.png");
    const Size size = bubbleSize(words);
    bubble->setPreferredSize(size);
    bubble->setScale(std::min(widestBubble / size.width, 1.f));
    bubble->setAnchorPoint({isRight ? 1.f : 0.f, 1});
    // Relative to the widget "Image_BG", which marks the place next to the portrait.
    bubble->setPosition(isRight ? -11 : 8, size.height < normalBubbleHeight ? -6 : 0);
    auto* text = Label::create(words, font, fontSize);
    text->setAnchorPoint({0, 0});
    text->setPosition(bubblePadding);
    bubble->addChild(text);
    return bubble;
}

// Returns the message with line breaks, but not with one at its end, which would add an empty line.
std::string ChatLayer::bubbleText(const ChatContent& message) const {
    std::string wrapped = createCellTalkStr(message.words);
    if (wrapped.ends_with('\n')) wrapped.pop_back();
    return wrapped;
}

// Adds a line break after each character that fills a line, even after the last one. Removes invalid UTF-8.
std::string ChatLayer::createCellTalkStr(std::string_view line) const {
    const std::string fitting = withoutLongChains(line);
    std::string_view words = fitting;
    std::string wrapped;
    float lineWidth = 0;  // in digits
    while (!words.empty()) {
        const std::string_view character = takeGrapheme(words);
        if (readUtf8(character).find(U'\uFFFD') != std::u32string::npos) continue;
        wrapped += character;
        lineWidth += estimatedWidth(character);
        if (lineWidth < digitsPerLine) continue;
        wrapped += '\n';
        lineWidth = 0;
    }
    return wrapped;
}

// Returns the width in digits. Only joined emoji are measured, because the font may draw one as several. All
// other characters count as a digit or as a Chinese character; `createBubble` shrinks lines that turn out too
// wide.
float ChatLayer::estimatedWidth(std::string_view character) const {
    if (character.size() == 1) return 1;
    return character.size() > longestCharacter ? widthInDigits(character) : wideCharacterWidth;
}

// --- A broken connection

void ChatLayer::checkConnection(float) {
    if (ChatNetWork::getInstance()->isSocketClosed) reconnect();
}

void ChatLayer::reconnect() {
    std::ranges::move(unconfirmed, std::back_inserter(lost));
    unconfirmed.clear();
    ChatNetWork::getInstance()->connect();
}

bool ChatLayer::isReceived(const SentMessage& sent) {
    constexpr int clockTolerance = 2;  // seconds
    return std::ranges::any_of(messages(), [&](const ChatContent& message) {
        return isOwn(message) && message.words == sent.words && message.time >= sent.time - clockTolerance;
    });
}

// Puts the next lost message back into the input field, if the field is empty.
void ChatLayer::restoreLost() {
    if (lost.empty() || !input->getText().empty()) return;
    input->setText(lost.front().words);
    lost.erase(lost.begin());
}

// --- Sending and leaving

void ChatLayer::snedBntCallback(Ref*) {
    if (isPausing) return;
    if (input->getText().empty())
        return CreateTIPLayer(translated("请输入内容!"));  // "Type a message first."
    auto* chat = ChatNetWork::getInstance();
    if (chat->isSocketClosed) {  // the message stays in the input field
        reconnect();
        return CreateTIPLayer(textOf("key642"));  // "That did not work, and nothing was taken from ..."
    }
    chat->send_chatString(input->getText());
    unconfirmed.push_back(
        {trimmed(input->getText()), static_cast<int>(CGameData::getInstance()->getTimeStampStr())});
    input->setText("");
    restoreLost();
    isPausing = true;
    runAction(sequence(wait(pauseAfterMessage), call([this] { isPausing = false; })));
}

void ChatLayer::backBntCallback(Ref*) {
    leave();
}

void ChatLayer::closeByTouchBeside() {
    auto* touches = swallowTouches(this);
    touches->onTouchBegan = [this](Touch* touch, Event*) {
        beganBeside = !panelArea.contains(touch->getLocation());
        return true;
    };
    touches->onTouchEnded = [this](Touch* touch, Event*) {
        if (beganBeside && !panelArea.contains(touch->getLocation())) leave();
    };
}

void ChatLayer::leave() {
    if (!mayClose) return;
    exitLayer({this, &ChatLayer::exitCb});
}

void ChatLayer::exitCb(Ref*) {
    removeFromParent();
}
