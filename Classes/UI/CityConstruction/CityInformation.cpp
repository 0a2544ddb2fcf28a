// The city hall. On the first of its three tabs, the player can make the city their capital.
// CityHallTables.cpp creates the columns of the tables on the other two.
#include "UI/CityConstruction/CityInformation.h"

#include <cstdlib>
#include <utility>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/CityConstruction/CityHallTables.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/Lamp.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/ui/Text.h"

namespace {

constexpr int lampZ = 1000;
constexpr const char* priceText = "Text_XH";  // of a new capital, in diamonds
constexpr Size cellSize{210, 580};
constexpr float slidingWidth = 340;  // wider than a cell, so that only the first columns slide in
constexpr Rect levelsArea{150, 10, 1184, 600}, reputationArea{150, 260, 1184, 400};

// Reads the price of a new capital from a text in the layout of the first tab, because neither the server nor
// a table provides it.
int readPriceOfCapital(Node* details) {
    const auto* price = find<Text>(details, priceText);
    return price ? std::atoi(price->getString().c_str()) : 0;
}

}  // namespace

CityInformation* CityInformation::create() {
    return make<CityInformation>();
}

bool CityInformation::init() {
    if (!Layer::init()) return false;
    TouchListener* touches = swallowTouches(this);
    city = chosenCityOrLeave(this);
    if (!city) return true;  // the world map opens
    Node* frame = addBackground("City_Details.csb");
    rightHolder = find(frame, "FileNode_Right");
    page = Node::create();
    addChild(page);
    setText(frame, "reputation", std::to_string(city->reputation));
    addTopBar(find(frame, "FileNode_UP"));
    addTabs(find(frame, "FileNode_Left"));
    Lamp::hang(this, find(frame, "Image_DL"), touches, lampZ);
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &CityInformation::initUI, "CitySetMainCity");
    center->addObserver(this, &CityInformation::chooseCapital, "newbiesetmaincity");
    showPage();
    return true;
}

void CityInformation::addTopBar(Node* place) {
    Node* bar = addLayout(place, "City_N_UP.csb");
    keepSize(bindClick(bar, "bnt_FH", {this, &CityInformation::GoBackLayer}));
    keepSize(bindClick(bar, "btn_QJ", {static_cast<UIBaseLayer*>(this), &UIBaseLayer::GoToStore}));
    setDiamondText(find<Text>(bar, "Text_JB"));
}

void CityInformation::addTabs(Node* place) {
    Node* left = addLayout(place, "City_Details_Left.csb");
    setText(left, "Text_YY", textOf("key81"));   // "Details"
    setText(left, "Text_KZH", textOf("key82"));  // "City levels"
    constexpr struct {
        Tab tab;
        const char *button, *mark, *words;
    } entries[] = {{Details, "btn_YY", "Image_YYY", "Text_YY"},
                   {Levels, "btn_KZH", "Image_KZHY", "Text_KZH"},
                   {Reputation, "btn_QB", "Image_QBY", "Text_QB"}};
    for (const auto& [tab, button, mark, words] : entries) {
        keepSize(bindClick(left, button, {this, &CityInformation::menuCallback}, tab));
        tabs.add(find(left, mark), find(left, words));
    }
    tabs.start(Details);
    leftShow(left, {-300, left->getPositionY()}, left->getPosition());
}

void CityInformation::menuCallback(Ref* tabButton) {
    const int tab = static_cast<Node*>(tabButton)->getTag();
    if (tab == tabs.chosen()) return;
    tabs.choose(tab);
    showPage();
}

// The server has made this city the capital.
void CityInformation::initUI(Ref*) {
    showPage();
}

void CityInformation::showPage() {
    rightHolder->removeAllChildren();
    page->removeAllChildren();
    setShown(this, "Text_Level", tabs.chosen() == Levels);
    switch (tabs.chosen()) {
        case Details: showDetails(); break;
        case Levels: showTable(levelsArea); break;
        case Reputation:
            showTable(reputationArea);
            showTeamSkills(rightHolder, *city);
            break;
    }
}

void CityInformation::GoBackLayer(Ref*) {
    SceneManager::getInctanse()->RunScece(Stage::CityHub);
}

// --- The first tab: details

void CityInformation::showDetails() {
    Node* details = addLayout(page, "City_Details_Right.csb");
    constexpr std::pair<const char*, const char*> captions[] = {{"Text_YSSX", "key83"},    // "Elements"
                                                                {"Text_JQ", "key84"},      // "Flag"
                                                                {"Text_FWGH0", "key85"},   // "The place"
                                                                {"Text_NLGH0", "key86"},   // "The trouble"
                                                                {"Text_DBLY0", "key87"}};  // "The pride"
    for (const auto& [widget, key] : captions) setText(details, widget, textOf(key));
    // The texts below the last three captions
    constexpr const char* descriptions[] = {"Text_FWGH1", "Text_NLGH1", "Text_DBLY1"};
    for (size_t i = 0; i < std::size(descriptions); ++i) {
        setText(details, descriptions[i], i < city->cityMessages.size() ? city->cityMessages[i] : "");
    }
    setText(details, "Text_CSMC", city->name);
    showCityElements(details, "Image_YSZ", city->types);
    setPicture(details, "Image_TT", format("tuteng_%s.png", city->cityId));
    setPicture(details, "Image_JQ", flagOf(*city));
    showCapital(details);
    priceOfCapital = readPriceOfCapital(details);
}

void CityInformation::showCapital(Node* details) {
    const std::string& capital = CGameData::getInstance()->capitalCity;
    const bool isCapital = capital == city->cityId;
    Widget* choose = keepSize(bindClick(details, "btn_KSZD", {this, &CityInformation::SetMainCity}));
    if (choose) choose->setTouchEnabled(!isCapital);
    setShown(details, "Image_DQZC", isCapital);
    for (const char* part : {"Image_XH", priceText}) setShown(details, part, !capital.empty() && !isCapital);
}

// Runs when the player taps on the button. During the guide about cities, the tap only continues the guide.
// At its end, the message "newbiesetmaincity" calls `chooseCapital`, even if the player has opened another
// tab.
void CityInformation::SetMainCity(Ref*) {
    if (isCurrentGuide("city")) return MaskLayer::getInstance()->MaskCallbackTarget();
    chooseCapital(nullptr);
}

// Makes this city the capital. The first capital is free; to move it, the player pays diamonds and has to
// confirm.
void CityInformation::chooseCapital(Ref*) {
    auto* game = CGameData::getInstance();
    if (game->capitalCity.empty()) return sendCapital(nullptr);
    // "Make %s your capital for %d diamonds? ... Your capital now: %s."
    CreateTIPLayer(format(textOf("key837"), city->name, priceOfCapital,
                          game->getTargetNameCurentCityData(game->capitalCity)),
                   {this, &CityInformation::sendCapital}, TIPLayer::CancelAndOk, nullptr);
}

void CityInformation::sendCapital(Ref*) {
    RequestData::getInstance()->send_SetMainCity(city->cityId);
}

// --- The other tabs: levels and reputation

void CityInformation::showTable(Rect area) {
    addList(page, this, area, ScrollDirection::Horizontal)->reloadData();
}

int CityInformation::numberOfCellsInTableView(TableView*) {
    return tabs.chosen() == Levels ? cityLevels : reputationRanks;
}

Size CityInformation::cellSizeForTable(TableView*) {
    return cellSize;
}

TableViewCell* CityInformation::tableCellAtIndex(TableView* list, int index) {
    TableViewCell* cell = emptyCell(list);
    const bool showsLevels = tabs.chosen() == Levels;
    cell->addChild(showsLevels ? createLevelColumn(*city, index + 1) : createRankColumn(*city, index));
    slideInColumn(list, cell, slidingWidth);
    return cell;
}
