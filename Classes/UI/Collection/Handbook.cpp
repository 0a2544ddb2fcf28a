// The handbook: a row with all cards of the game, with tabs that choose which ones are visible.
// `HandbookCities.cpp` connects it with the row of cities below it. `HandbookTeam.cpp` is for the handbook as
// a pop-up, in which the player picks a card for a team.

#include "UI/Collection/Handbook.h"

#include <algorithm>
#include <cstdlib>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "Tools/ParseEncryption.h"
#include "UI/CardFace.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "UI/Collection/CityRow.h"
#include "UI/Lamp.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/ScreenTools.h"
#include "engine/base/NotificationCenter.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"

namespace {

constexpr Size view{1190, 650};
constexpr float cellHeight = 700;
constexpr Vec2 tablePlace{130, 100}, faceInCell{5, 60}, bannerInCell{15, 540};
constexpr int cardZ = 5, panelZ = 3;

// False for enemies and for the other forms of the player's cards.
bool isCollectible(const CardBase* card) {
    constexpr int highestQuality = 4;
    return card->quality <= highestQuality;
}

}  // namespace

Handbook* Handbook::create(int mode, Callback callback) {
    return make<Handbook>(mode, callback);
}

bool Handbook::init(int chosenMode, Callback callback) {
    if (!Layer::init()) return false;
    mode = chosenMode;
    picked = callback;
    ParseEncryption::getInstance()->ParseIMG("fightRES1");
    Node* ground = addBackground("tujian.csb");
    backdrop = ground;
    emptyText = find<Text>(ground, "Text_1");
    createTable();
    createScroll();
    addBackButton();
    addUpperPanel(swallowTouches(this));
    creatCardInfo();
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &Handbook::hideBackBtn, "hideHandbookBackBtn");
    center->addObserver(this, &Handbook::CardmoreInfo, "Updatecardnew");
    center->addObserver(this, &Handbook::UpDate, "Updatehandbook");
    return true;
}

void Handbook::AcceptGuider(FunctionGuide* guider) {
    if (guider && isGuideUnfinished("cards")) guider->Init(this);
}

void Handbook::createTable() {
    TableView* row = TableView::create(this, view);
    row->setDirection(ScrollDirection::Horizontal);
    row->setDelegate(this);
    row->setPosition(tablePlace);
    row->setScrollEnabled(!isGuideEnabled("conquer"));
    if (Node* place = find(backdrop.get(), "FileNode_zhong")) place->addChild(row);
    table = row;
}

void Handbook::addBackButton() {
    Node* place = find(backdrop.get(), "FileNode_fanhui");
    if (!place) return;
    Node* top = addLayout(place, "fanhui1.csb");
    dropTopBar(top, {0, 0});
    backButton = bindClick(top, "bnt_FH", [this](Ref*) { exitLayer({this, &Handbook::exitCb}); });
}

// Adds the panel with the tabs and the filter for colours, and the lamp in the corner.
void Handbook::addUpperPanel(TouchListener* touches) {
    Node* place = find(backdrop.get(), "FileNode_shang");
    if (!place) return;
    Node* left = addLayout(place, "tujianshang.csb");
    place->setLocalZOrder(panelZ);
    leftShow(left, {-188, 0}, {0, 0});
    setText(left, "Text_1", textOf("key802"));  // "Cards"
    addTabs(left);
    setText(left, "Text_YSSX", textOf("key562"));  // "Colour"
    colourIcon = find(left, "Image_YSS");
    colourHolder = find(left, "Node_1");
    bindClick(left, "btn_YS", [this](Ref*) { createColorLayer(); });
    Lamp::hang(this, find(left, "Image_DL"), touches, panelZ);  // flares up when it is touched
}

void Handbook::addTabs(Node* upperPanel) {
    const struct {
        Tab tab;
        std::string name;  // part of its widgets' names
        const char* caption;
    } entries[] = {{Owned, "YY", "key559"},      // "Owned"
                   {ToSummon, "KZH", "key560"},  // "To summon"
                   {All, "QB", "key561"}};       // "All"
    for (const auto& entry : entries) {
        Node* words = setText(upperPanel, "Text_" + entry.name, textOf(entry.caption));
        bindClick(upperPanel, "btn_" + entry.name, [this, chosen = entry.tab](Ref*) { chooseTab(chosen); });
        tabs.add(find(upperPanel, "Image_" + entry.name + "Y"), words);
    }
    tabs.start(tab);
}

void Handbook::chooseTab(int chosen) {
    if (chosen == tab) return;
    tab = chosen;
    markedCamp = 0;
    tabs.choose(tab);
    creatCardInfo();
}

void Handbook::createColorLayer() {
    const bool isOpen = colourBar && colourBar->isOpen();
    if (!colourHolder || isOpen) return;
    colourBar = ColourBar::create(colour, [this](int chosen) { Typeofcolorcb(chosen); });
    colourHolder->addChild(colourBar);
}

// Runs when the player has chosen a colour.
void Handbook::Typeofcolorcb(int chosen) {
    colour = chosen;
    markedCamp = 0;
    if (auto* icon = dynamic_cast<ImageView*>(colourIcon.get())) icon->setPicture(ColourBar::stoneOf(colour));
    creatCardInfo();
}

// --- Choosing the cards for the row

std::vector<Handbook::Entry> Handbook::cardsOfTab() const {
    return tab == All ? allCards() : ownCards();
}

// Returns the cards of the tab `Owned`, or those of `ToSummon`, of which the player has no copy left.
std::vector<Handbook::Entry> Handbook::ownCards() const {
    std::vector<Entry> found;
    for (CardSprite* card : CGameData::getInstance()->myMaster->cards) {  // already sorted by city
        const Tab tabOfCard = card->num > 0 ? Owned : ToSummon;
        if (isCollectible(card) && tabOfCard == tab) found.push_back({.card = card, .own = card});
    }
    return found;
}

std::vector<Handbook::Entry> Handbook::allCards() const {
    const auto* game = CGameData::getInstance();
    const auto& everOwned = game->myMaster->cards;
    std::vector<Entry> found;
    for (const CardBase* definition : game->allCardBase) {
        if (!isCollectible(definition)) continue;
        const auto match = std::ranges::find(everOwned, definition->id, &CardSprite::id);
        CardSprite* own = match != everOwned.end() ? *match : nullptr;
        found.push_back({.card = own ? own : definition, .own = own});
    }
    std::ranges::stable_sort(found, {}, [](const Entry& entry) { return entry.card->camp; });  // by city
    return found;
}

// Checks whether to hide a card: it has another colour, or the team already contains all its copies.
bool Handbook::isFilteredOut(const Entry& entry) const {
    const bool hasColour =
        colour == ColourBar::allColours || std::ranges::count(entry.card->type, colour) > 0;
    const bool isUsedUp = showsCopiesLeft() && copiesLeft(entry.card) <= 0;
    return !hasColour || isUsedUp;
}

void Handbook::findCamps() {
    camps.clear();
    for (size_t i = 0; i < cards.size(); ++i) {
        const int id = cards[i].card->camp;
        if (camps.empty() || camps.back().id != id) camps.push_back({id, static_cast<int>(i)});
    }
}

void Handbook::showEmptyText() {
    if (!emptyText) return;
    emptyText->setVisible(cards.empty());
    emptyText->setString(tab == ToSummon ? translated("Heroes wait here once their last copy is gone.")
                                         : textOf("key784"));  // "No cards here yet. Packs bring new ones."
}

// Fills the row again, and scrolls to the marked city.
void Handbook::creatCardInfo() {
    cards = cardsOfTab();
    std::erase_if(cards, [this](const Entry& entry) { return isFilteredOut(entry); });
    findCamps();
    showEmptyText();
    isScrollingByCode = true;
    if (table) table->reloadData();
    isScrollingByCode = false;
    CreateDownBtnInfo();
    scollTable();
}

// --- The cards in the row

Size Handbook::cellSizeForTable(TableView*) {
    return {cardWidth, cellHeight};
}

TableViewCell* Handbook::tableCellAtIndex(TableView* row, int index) {
    TableViewCell* cell = emptyCell(row);
    if (index < 0 || index >= std::ssize(cards)) return cell;
    const Entry& entry = cards[index];
    Node* face = createCard(entry);
    face->setPosition(faceInCell);
    cell->addChild(face);
    if (isFirstOfCamp(index)) {
        Node* banner = addLayout(cell, "zhenyingming.csb");
        banner->setPosition(bannerInCell);
        const CurentCityData* city = CGameData::getInstance()->getTargetIndexCurentCityData(entry.card->camp);
        if (city) setText(banner, "Text_ZY", city->name);
    }
    return cell;
}

bool Handbook::isFirstOfCamp(int index) const {
    return std::ranges::find(camps, index, &Camp::firstCard) != camps.end();
}

Node* Handbook::createCard(const Entry& entry) {
    // A card keeps its level when its last copy is gone.
    CardFace shown = entry.own ? CardFace::ofOwned(entry.own) : CardFace::ofFirstLevel(entry.card);
    if (!entry.own) shown.num = 0;
    if (showsCopiesLeft()) shown.num = copiesLeft(entry.card);
    const bool isMaxLevel = shown.lv >= CGameData::getInstance()->maxCardLv;
    Node* root = Layouts::load(isMaxLevel ? "manjikapai.csb" : "kapai_0.csb");
    Node* panel = find(root, "Panel_1");
    shown.show(panel);
    if (isMaxLevel) {
        constexpr Color3B brown{94, 42, 0};
        if (auto* name = find<Text>(panel, "lable_NAME")) name->setTextColor(brown);
    }
    if (entry.own && entry.own->is_new) {
        if (Node* place = find(root, "FileNode_1")) {
            playSpine("interface_new", place, {.loops = true});
            addLayout(place, "xin.csb");
        }
    }
    if (isInTeam(entry.card)) {
        if (Node* place = find(panel, "FileNode_2")) addLayout(place, "yishangzhen.csb");
    }
    if (!entry.own) nodeColorToGrey(root);
    return root;
}

// --- Opening a card

// Opens a card. If it is marked as new, the server first removes the mark, and its reply opens the card.
void Handbook::tableCellTouched(TableView*, TableViewCell* cell) {
    const int index = cell->getIdx();
    if (index < 0 || index >= std::ssize(cards)) return;
    const Entry& entry = cards[index];
    touchedId = entry.card->id;
    if (entry.own && entry.own->is_new) return RequestData::getInstance()->send_checkCardNew(touchedId);
    CardmoreInfo(nullptr);
}

const Handbook::Entry* Handbook::touchedEntry() const {
    const auto hasBeenTouched = [this](const Entry& entry) { return entry.card->id == touchedId; };
    const auto found = std::ranges::find_if(cards, hasBeenTouched);
    return found == cards.end() ? nullptr : &*found;
}

// Opens the card that the player has touched.
void Handbook::CardmoreInfo(Ref*) {
    if (isGuideEnabled("conquer")) continueGuide("conquer");
    const Entry* entry = touchedEntry();
    const bool hasEverOwned = entry && entry->own;
    if (!hasEverOwned) return;
    const int number = std::atoi(entry->card->id.c_str());
    const bool hasCopies = entry->own->num > 0;
    if (hasCopies && mode == CardPicker) {
        pickedNumber = number;
        return open(number, Cardmoreinfolayer::OfPicker, {this, &Handbook::UpdataArm});
    }
    const int cardMode = hasCopies ? Cardmoreinfolayer::OfHandbook : Cardmoreinfolayer::ToSummon;
    open(number, cardMode, {this, &Handbook::UpDate});
}

void Handbook::open(int number, int cardMode, Callback whenChanged) {
    playClick();
    addChild(Cardmoreinfolayer::create(number, cardMode, whenChanged), cardZ);
}

// Callback of a card's pop-up, which has changed the card or closed. Redraws the cards and keeps the scroll
// position.
void Handbook::UpDate(Ref*) {
    const Vec2 offset = table ? table->getContentOffset() : Vec2();
    creatCardInfo();
    if (table) table->setContentOffset(offset);
}

// --- Leaving

// While the last copy of a card is fading out, its pop-up hides the back button.
void Handbook::hideBackBtn(Ref* text) {
    const auto* shown = dynamic_cast<TextObject*>(text);
    if (backButton) backButton->setVisible(!shown || shown->getText() != "0");
}

void Handbook::exitCb(Ref*) {
    if (mode == CardPicker) return removeFromParent();
    auto* scenes = SceneManager::getInctanse();
    if (isCurrentGuide("cards")) scenes->endThisNewBieGuide();
    scenes->RunScece(Stage::Hub);
}
