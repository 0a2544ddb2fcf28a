// The board with the notices of the server: a list of titles on the left, and the page of the chosen notice.

#include "UI/ActivityUI/NoticeUI.h"

#include <algorithm>

#include "NetWork/RequestData.h"
#include "SceneManager.h"
#include "SystemManager.h"
#include "Tools/LocalMultiLanguage.h"
#include "Tools/PathTools.h"
#include "UI/ScreenTools.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"
#include "engine/ui/RichText.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

namespace {

constexpr Size listSize{270, 550}, rowSize{270, 112};
constexpr Vec2 listPlace{116, 51};
constexpr Color3B chosenColour{255, 255, 255}, otherColour{247, 196, 130};
// Each notice has one page per edition of the game. All phones show this one.
constexpr const char* pageSuffix = "iOS_Asia.csb";

const std::vector<NoticeType>& notices() {
    return SystemManager::getInstance()->notices;
}

// The titles of the notices that the player has opened are keys in the settings.
bool isRead(const NoticeType& notice) {
    return KeyValueStore::getInstance()->getBool(notice.title);
}
// Keeps the old value if the server has chosen a title that is also the key of a setting.
void markAsRead(const NoticeType& notice) {
    auto* settings = KeyValueStore::getInstance();
    if (!settings->has(notice.title)) settings->setBool(notice.title, true);
}

}  // namespace

NoticeUI* NoticeUI::create() {
    return make<NoticeUI>();
}

bool NoticeUI::init() {
    if (!Layer::init()) return false;
    swallowTouches(this);
    Node* board = addLayout(this, "GG.csb");
    setText(board, "Text_2", textOf("key514"));  // "Notices"
    keepSize(bindClick(board, "Button_FH", {this, &NoticeUI::menuCallback}));
    pagePlace = find(board, "FileNode_2");

    constexpr int listZ = 10;
    auto* list = addList(this, this, {listPlace, listSize}, ScrollDirection::Vertical, listZ);
    list->setDelegate(this);
    InitUICsb();
    return true;
}

// --- The titles

int NoticeUI::numberOfCellsInTableView(TableView*) {
    return static_cast<int>(notices().size());
}

Size NoticeUI::cellSizeForTable(TableView*) {
    return rowSize;
}

TableViewCell* NoticeUI::tableCellAtIndex(TableView* table, int index) {
    TableViewCell* cell = emptyCell(table);
    const NoticeType& notice = notices()[index];
    Node* row = addLayout(cell, "GGzuobiankuang.csb");
    if (!notice.picture.empty()) setPicture(row, "Image_DGT", notice.picture);
    setShown(row, "Image_DGT", !notice.picture.empty());
    setShown(row, "Image_HD", index > 0 && !isRead(notice));  // the first notice opens by itself
    setShown(row, "Image_YYY", index == selected);
    if (Node* title = setText(row, "Text_JS", notice.title))
        title->setColor(index == selected ? chosenColour : otherColour);
    return cell;
}

void NoticeUI::tableCellTouched(TableView* table, TableViewCell* cell) {
    playClick();
    selected = cell->getIdx();
    markAsRead(chosenNotice());
    InitUICsb();
    table->reloadData();
}

// --- The page

const NoticeType& NoticeUI::chosenNotice() const {
    return notices()[selected];
}

// Opens the page of the chosen notice. If the game has no layout for it, the board stays empty.
void NoticeUI::InitUICsb() {
    if (!pagePlace) return;
    pagePlace->removeAllChildren();
    if (notices().empty()) return;
    const NoticeType& notice = chosenNotice();
    const std::string file =
        PathTools::getInstance()->convertRealPath(notice.pageName + pageSuffix, PathKind::CsbUpdate);
    if (!Files::exists(file)) return;
    Node* page = find(addLayout(pagePlace, file), "Panel_1");
    if (!page) return;
    keepSize(bindClick(page, "btn_QD", {this, &NoticeUI::menuCallback}));
    setText(page, "btn_QD", LocalMultiLanguage::getInstance()->ConvertByLanguage("key_L15"));  // "OK"
    showHeading(page, notice);
    showContent(page, notice);
}

void NoticeUI::showHeading(Node* page, const NoticeType& notice) {
    constexpr Size headingSize{750, 40};
    constexpr Vec2 lowerLeftCorner{0, 0}, headingPlace{35, 474};
    constexpr int fontSize = 32;
    RichText* text = createRichTextNew(notice.heading, headingSize, fontSize);
    addRichText(page, "Text_HDJS", text, lowerLeftCorner, headingPlace);
}

// Shows the text of a notice. A long text scrolls.
void NoticeUI::showContent(Node* page, const NoticeType& notice) {
    auto* window = find<ScrollView>(page, "ScrollView_1");
    if (!window) return;
    const Size view = window->getViewSize();
    constexpr int fontSize = 30;
    RichText* text = createRichTextNew(notice.content, view, fontSize);
    const Size inner{view.width, std::max(view.height, text->getTextSize().height)};
    window->setInnerSize(inner);
    addRichText(window, "Text_HDJSN", text, {0, 1}, {0, inner.height});
}

// Replaces a text widget of the layout with a rich text, which can show several styles.
void NoticeUI::addRichText(Node* parent, const char* replaced, RichText* text, Vec2 anchor, Vec2 place) {
    hide(parent, replaced);
    text->setAnchorPoint(anchor);
    text->setPosition(place);
    parent->addChild(text);
}

void NoticeUI::menuCallback(Ref*) {
    if (isClosing) return;
    isClosing = true;
    closeBox(this, [this] { leave(); });
}

void NoticeUI::leave() {
    auto* scenes = SceneManager::getInctanse();
    const bool isPopup = scenes->m_curLayer != this;
    if (isPopup) return UICallbackTarget();  // the screen that opened the board removes it
    scenes->RunScece(RequestData::getInstance()->isLoaded ? Stage::Hub : Stage::Login);
}
