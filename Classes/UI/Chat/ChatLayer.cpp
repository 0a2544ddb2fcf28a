#include "UI/Chat/ChatLayer.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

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
constexpr float wordsSize = 24, inputSize = 28;
constexpr Size listSize{755, 590}, boxSize{526, 66};
constexpr Vec2 listPlace{75, 95}, boxPlace{276, 52};
constexpr Rect panelArea{50, 0, 880, 750};
constexpr float rowWidth = 745, rowHeight = 130, rowWithTime = 220;
constexpr float oneLine = 80;        // a bubble that needs no taller row
constexpr float widestBubble = 600;  // that of thirty broad letters is cut off by the list
constexpr float lineUnits = 30;
constexpr size_t longestSingle = 4;  // bytes
constexpr int longestLine = 30;
constexpr int longestLineParts = 120;  // as the server counts
constexpr float rest = 1.1f;           // the server drops a second line within a second
constexpr float betweenCalls = 10;     // while the line is down
constexpr int newTopic = 10 * 60;      // seconds of silence

const std::vector<ChatContent>& lines() {
    return CGameData::getInstance()->chatList;
}

bool showsTime(size_t index) {
    return index == 0 || std::abs(lines()[index].time - lines()[index - 1].time) >= newTopic;
}

// After words that fill their last line nothing follows, not even an empty line.
std::string withoutLastBreak(std::string wrapped) {
    if (wrapped.ends_with('\n')) wrapped.pop_back();
    return wrapped;
}

// As many digits are as wide.
float unitsOf(std::string_view character) {
    static const float digit = Label::measure("5", font, wordsSize).width;
    return Label::measure(std::string(character), font, wordsSize).width / digit;
}

// As the server passes it on.
std::string withoutBlanks(const std::string& words) {
    const size_t first = words.find_first_not_of(' ');
    return first == std::string::npos ? "" : words.substr(first, words.find_last_not_of(' ') - first + 1);
}

// A chain of joined emoji that is wider than a line falls apart.
std::string withoutLongChains(std::string_view words) {
    constexpr std::string_view joiner = "\u200d";
    std::string text;
    while (!words.empty()) {
        const std::string_view character = takeVisible(words);
        const size_t start = text.size();
        text += character;
        if (character.size() <= longestSingle || unitsOf(character) <= lineUnits) continue;
        for (size_t at = text.find(joiner, start); at != text.npos; at = text.find(joiner, at))
            text.erase(at, joiner.size());
    }
    return text;
}

Size bubbleSize(const std::string& words) {
    const Size text = Label::measure(words, font, wordsSize);
    return {std::floor(text.width + 40), std::floor(text.height + 20)};
}

}  // namespace

ChatLayer* ChatLayer::create() {
    return make<ChatLayer>();
}

bool ChatLayer::init() {
    if (!Layer::init()) return false;
    ChatNetWork::getInstance()->connect();
    wideCharacter = unitsOf("我");
    addChild(ColorLayer::create({0, 0, 0, 200}));
    ParseEncryption::getInstance()->ParseIMG("liaotian1", false, false);
    layout = addLayout(this, "liaotian.csb");
    leftShow(layout, {-860, 0}, {0, 0});
    setText(layout, "Text_LT", textOf("key52"));
    setText(layout, "btn_FS", textOf("key54"));
    bindQuietClick(layout, "btn_FS", [this](Ref* sender) { snedBntCallback(sender); });
    bindClick(layout, "btn_FH", {this, &ChatLayer::backBntCallback});
    addInput();
    showLength(0);
    schedule(&ChatLayer::showLength, 0.1f);
    addTable();
    closeByTouchBeside();
    runAction(sequence(wait(0.5f), call([this] { mayClose = true; })));
    runAction(forever(sequence(wait(betweenCalls), call([this] {
                                   if (ChatNetWork::getInstance()->isSocketClosed) callAgain();
                               }))));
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
    box->setFont(font, inputSize);
    box->setFontColor({178, 161, 128, 255});
    box->setPlaceHolder(textOf("key526"));
    box->setPlaceholderFont(font, inputSize);
    box->setMaxLength(longestLine, longestLineParts);
    input = box;
    if (Node* panel = find(layout.get(), "Panel_3")) panel->addChild(box);
}

void ChatLayer::addTable() {
    auto* list = addList(layout, this, {listPlace, listSize}, ScrollDirection::Vertical);
    table = list;
    resetChatTable(nullptr);
}

// The newest line stands at the lower end.
void ChatLayer::resetChatTable(Ref*) {
    setShown(layout, "Node_1", lines().empty());
    table->reloadData();
    table->setContentOffset({});
    for (auto* spoken : {&unheard, &lost}) std::erase_if(*spoken, isHeard);
    giveBack();
}

// --- A broken connection

void ChatLayer::callAgain() {
    std::ranges::move(std::exchange(unheard, {}), std::back_inserter(lost));
    ChatNetWork::getInstance()->connect();
}

bool ChatLayer::isHeard(const Spoken& spoken) {
    constexpr int slack = 2;  // of the clocks
    return std::ranges::any_of(lines(), [&](const ChatContent& line) {
        return line.name == CGameData::getInstance()->myMaster->name && line.words == spoken.words &&
               line.time >= spoken.time - slack;
    });
}

// What nobody has heard stands in the field again, one line after the other.
void ChatLayer::giveBack() {
    if (lost.empty() || !input->getText().empty()) return;
    input->setText(lost.front().words);
    lost.erase(lost.begin());
}

// --- The lines

int ChatLayer::numberOfCellsInTableView(TableView*) {
    return static_cast<int>(lines().size());
}

Size ChatLayer::tableCellSizeForIndex(TableView*, int index) {
    const auto place = static_cast<size_t>(index);
    const float bubble = bubbleSize(withoutLastBreak(createCellTalkStr(lines()[place].words))).height;
    return {rowWidth, (showsTime(place) ? rowWithTime : rowHeight) + std::max(bubble - oneLine, 0.f)};
}

TableViewCell* ChatLayer::tableCellAtIndex(TableView* list, int index) {
    TableViewCell* cell = emptyCell(list);
    const auto place = static_cast<size_t>(index);
    const ChatContent& line = lines()[place];
    const Master* player = CGameData::getInstance()->myMaster;
    const bool isOwn = line.uid == player->uid || line.name == player->name;  // names are unique
    Node* row = addLayout(cell, isOwn ? "yonghu1.csb" : "yonghu.csb");
    setText(row, "Text_MZ", line.name);
    setShown(row, "Text_NR", false);
    setPicture(row, "Image_TX", portraitOfPlayer("icon_touxiang0%d.png", line.picture));
    setText(row, "Text_TIME", timeToText(line.time, "%Y.%m.%d %H:%M:%S"));
    setShown(row, "Text_TIME", showsTime(place));

    Node* bubble = createBubble(withoutLastBreak(createCellTalkStr(line.words)), isOwn);
    const float height = bubble->getContentSize().height;
    row->setPosition(isOwn ? 730 : 15, 40 + std::max(height - oneLine, 0.f));
    if (Node* ground = find(row, "Image_BG")) ground->addChild(bubble);
    return cell;
}

Node* ChatLayer::createBubble(const std::string& words, bool isOwn) const {
    auto* bubble = NineSlice::create(isOwn ? "panel_liaotian04.png" : "panel_liaotian03.png");
    const Size size = bubbleSize(words);
    bubble->setPreferredSize(size);
    bubble->setScale(std::min(widestBubble / size.width, 1.f));
    bubble->setAnchorPoint({isOwn ? 1.f : 0.f, 1});
    bubble->setPosition(isOwn ? -11 : 8, size.height < oneLine ? -6 : 0);
    auto* text = Label::create(words, font, wordsSize);
    text->setAnchorPoint({0, 0});
    text->setPosition(20, 10);
    bubble->addChild(text);
    return bubble;
}

// A line ends after the character that fills it. Bytes that are no character are left out.
std::string ChatLayer::createCellTalkStr(std::string_view line) const {
    const std::string fitting = withoutLongChains(line);
    std::string_view words = fitting;
    std::string wrapped;
    float units = 0;
    while (!words.empty()) {
        const std::string_view character = takeVisible(words);
        if (readUtf8(character).find(U'\uFFFD') != std::u32string::npos) continue;
        wrapped += character;
        const bool isJoined = character.size() > longestSingle;  // it may be drawn as several
        units += character.size() == 1 ? 1 : isJoined ? unitsOf(character) : wideCharacter;
        if (units < lineUnits) continue;
        wrapped += '\n';
        units = 0;
    }
    return wrapped;
}

// --- Speaking and leaving

// Beside the field: how much of the line is full.
void ChatLayer::showLength(float) {
    const int letters = countVisible(input->getText());
    setText(layout, "Text_5", letters > 0 ? format("%d/%d", letters, longestLine) : textOf("key53"));
}

void ChatLayer::snedBntCallback(Ref*) {
    if (isResting) return;
    if (input->getText().empty()) return CreateTIPLayer(translated("请输入内容!"));
    auto* chat = ChatNetWork::getInstance();
    if (chat->isSocketClosed) {  // his words stay in the field
        callAgain();
        return CreateTIPLayer(textOf("key642"));
    }
    chat->send_chatString(input->getText());
    unheard.push_back(
        {withoutBlanks(input->getText()), static_cast<int>(CGameData::getInstance()->getTimeStampStr())});
    input->setText("");
    giveBack();
    isResting = true;
    runAction(sequence(wait(rest), call([this] { isResting = false; })));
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
    ChatNetWork::getInstance()->close(true);
    exitLayer({this, &ChatLayer::exitCb});
}

void ChatLayer::exitCb(Ref*) {
    removeFromParent();
}
