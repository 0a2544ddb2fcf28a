// The player's mail. Shows the letters of the last visit until the server has sent the current list.
#include "UI/Hub/MailLayer.h"

#include <algorithm>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "UI/Draws/GetNewCardLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Clock.h"
#include "engine/base/NotificationCenter.h"

namespace {

constexpr Size listSize{275, 530}, cellSize{280, 112};
constexpr Vec2 listPlace{115, 70};
constexpr float giftWidth = 160;
constexpr int listZ = 10;
constexpr CountdownKeys timeLeft{
    .days = "key652", .hours = "key654", .minutes = "key653", .seconds = "key655"};

std::vector<MailData>& mails() {
    return CGameData::getInstance()->mailList;
}

MailData* mailAt(int index) {
    const bool exists = index >= 0 && index < static_cast<int>(mails().size());
    return exists ? &mails()[static_cast<size_t>(index)] : nullptr;
}

std::string dateOf(const MailData& mail) {
    const long time = timeFromText(mail.createTime);
    return time > 0 ? timeToText(time, "%Y-%m-%d") : "";
}

}  // namespace

MailLayer* MailLayer::create() {
    return make<MailLayer>();
}

bool MailLayer::init() {
    if (!Layer::init()) return false;
    swallowTouches(this);
    ground = addBackground("YouJian.csb");
    setText(ground, "Text_2", textOf("key806"));  // "Mail"
    bindClick(ground, "Button_FH", {this, &MailLayer::closeCallback});

    letter = addLayout(this, "YouJianR.csb");
    setText(letter, "Text_SJ", textOf("key807"));  // "Time left:"
    setText(letter, "Text_LQ", textOf("key808"));  // "Claim"
    bindClick(letter, "btn_LQ", {this, &MailLayer::lingQu});
    clearLetter();

    auto* list = addList(this, this, {listPlace, listSize}, ScrollDirection::Vertical, listZ);
    list->setDelegate(this);
    table = list;

    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &MailLayer::mailList, "mail_list");
    center->addObserver(this, &MailLayer::getMail, "mail_get");
    RequestData::getInstance()->send_queryMailList();
    return true;
}

void MailLayer::closeCallback(Ref*) {
    if (isClosing) return;
    isClosing = true;
    closeBox(this, [this] {
        post("cmd_reddotshow");  // the hub removes its red dot if no unread letter is left
        removeFromParent();
    });
}

// --- The list

int MailLayer::numberOfCellsInTableView(TableView*) {
    return static_cast<int>(mails().size());
}

Size MailLayer::cellSizeForTable(TableView*) {
    return cellSize;
}

TableViewCell* MailLayer::tableCellAtIndex(TableView* list, int index) {
    TableViewCell* cell = emptyCell(list);
    const MailData& mail = mails()[static_cast<size_t>(index)];
    Node* row = addLayout(cell, "YouJianL.csb");
    setText(row, "Text_JS", mail.title);
    setText(row, "Text_SJ", dateOf(mail));
    setShown(row, "Image_YJ0", !mail.hasRead);               // a closed envelope
    setShown(row, "Image_YJ1", mail.hasRead);                // an open envelope
    const bool isSelected = index == std::max(selected, 0);  // marks the first letter until one is open
    setShown(row, "Image_YYY", isSelected);
    return cell;
}

void MailLayer::tableCellTouched(TableView* list, TableViewCell* cell) {
    playClick();
    const int index = cell->getIdx();
    if (index == selected || !mailAt(index)) return;
    openLetter(index);
    list->reloadData();
}

void MailLayer::openLetter(int index) {
    markRead(index);
    selectOneItem(index);
}

// Marks a letter as read, unless it contains gifts. Letters with gifts stay unread until they are claimed.
void MailLayer::markRead(int index) {
    MailData* mail = mailAt(index);
    if (!mail || mail->hasRead || !mail->award.empty()) return;
    mail->hasRead = true;
    RequestData::getInstance()->send_readMail(index);
}

// The server has sent the player's mail.
void MailLayer::mailList(Ref*) {
    selected = -1;
    clearLetter();
    setShown(ground, "noLetters", mails().empty());
    if (mails().empty()) {
        setText(letter, "Text_BT", textOf("key831"));  // "Dear Lamplighter,"
        setText(letter, "Text_NR", textOf("key832"));  // "I have looked in the box, in the bag and under ..."
    } else {
        openLetter(0);
    }
    table->reloadData();
}

// --- The letter

void MailLayer::clearLetter() {
    for (const char* text : {"Text_BT", "Text_NR", "Text_SJ1"}) setText(letter, text, "");
    for (const char* part : {"btn_LQ", "Text_SJ"}) hide(letter, part);
    if (Node* row = find(letter.get(), "FileNode_1")) row->removeAllChildren();
}

void MailLayer::selectOneItem(int index) {
    const MailData* mail = mailAt(index);
    if (!mail) return;
    selected = index;
    clearLetter();
    setText(letter, "Text_BT", mail->title);
    setText(letter, "Text_NR", mail->content);
    setShown(letter, "btn_LQ", !mail->hasRead && !mail->award.empty());
    const bool expires = mail->expiredTime > 0;
    for (const char* part : {"Text_SJ", "Text_SJ1"}) setShown(letter, part, expires);
    if (expires) setText(letter, "Text_SJ1", countdownWords(secondsUntil(mail->expiredTime), timeLeft));
    addGifts(mail->award);
}

void MailLayer::addGifts(const std::vector<itemMap>& award) {
    Node* row = find(letter.get(), "FileNode_1");
    float x = 0;
    for (const itemMap& item : award) {
        Node* one = addLayout(row, "YouJianR1.csb", 10);
        one->setPosition(x, 0);
        x += giftWidth;
        showItem(one, item);
    }
}

void MailLayer::lingQu(Ref*) {
    const MailData* mail = mailAt(selected);
    if (mail && !mail->award.empty()) RequestData::getInstance()->send_getMail(selected);
}

// The server has granted the gifts of the selected letter. The player cannot have selected another one,
// because requests block touches.
void MailLayer::getMail(Ref*) {
    MailData* mail = mailAt(selected);
    if (mail) mail->hasRead = true;
    table->reloadData();
    if (!mail) return clearLetter();  // the list has changed since the request
    selectOneItem(selected);
    GetNewCardLayer::showAward(this, mail->award, nullptr);
}
