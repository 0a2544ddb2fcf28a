// The city hall. Its tabs show the details of the city, the bonuses of its levels, and the player's
// reputation there. On the first tab, the player can also make the city their capital.
#include "UI/CityConstruction/CityInformation.h"

#include <cstdlib>
#include <utility>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/Lamp.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"

namespace {

constexpr int levelCount = 10, rankCount = 5;
constexpr int lampZ = 1000;
constexpr const char* priceText = "Text_XH";  // of a new capital, in diamonds
constexpr Size cellSize{210, 580};
constexpr float slidingWidth = 340;  // wider than a cell, so that only the first columns slide in
constexpr Rect levelsArea{150, 10, 1184, 600}, reputationArea{150, 260, 1184, 400};
constexpr Color3B reachedColour{228, 150, 0}, lockedColour{91, 94, 108};

// The bonus that a city gains with a level. At most one of the two is set.
struct LevelBonus {
    const FightValue* forCards = nullptr;      // raises the attack, the health or another value of every card
    const NatureValue* forElements = nullptr;  // raises the power of some elements
};

// Returns the bonus of a level from 1 to 10: even levels strengthen all cards, odd ones some elements, and
// the first level brings nothing. `CGameData::getCityBuff` applies these bonuses in battle.
LevelBonus bonusOfLevel(const CityAttribute& city, int level) {
    if (level < 2) return {};
    const auto i = static_cast<size_t>(level / 2 - 1);
    if (level % 2 == 0) return {.forCards = &city.fightValues.at(i)};
    return {.forElements = &city.natureValues.at(i)};
}

std::string flagOf(const CityAttribute& city) {
    return format("tuteng_%s_qi.png", city.cityId);
}

void showBonus(Node* place, const std::string& picture, const std::string& words, int value) {
    Node* bonus = addLayout(place, "City_Level_Right1.csb");
    setPicture(bonus, "Image_HJ", picture);
    setText(bonus, "Text_JGL2", words);
    setText(bonus, "Text_JGL0", format("+%d", value));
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
            showTeamSkills();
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
}

void CityInformation::showCapital(Node* details) {
    const std::string& capital = CGameData::getInstance()->capitalCity;
    const bool isCapital = capital == city->cityId;
    Widget* choose = keepSize(bindClick(details, "btn_KSZD", {this, &CityInformation::SetMainCity}));
    if (choose) choose->setTouchEnabled(!isCapital);
    setShown(details, "Image_DQZC", isCapital);
    for (const char* part : {"Image_XH", priceText}) setShown(details, part, !capital.empty() && !isCapital);
}

// Runs when the player taps on the button. While the guide about cities runs, the tap only continues the
// guide. When the guide has ended, the message "newbiesetmaincity" calls `chooseCapital`.
void CityInformation::SetMainCity(Ref*) {
    if (isCurrentGuide("city")) return MaskLayer::getInstance()->MaskCallbackTarget();
    chooseCapital(nullptr);
}

// Makes this city the capital. The first capital is free; to move it, the player pays diamonds and has to
// confirm.
void CityInformation::chooseCapital(Ref*) {
    auto* game = CGameData::getInstance();
    if (game->capitalCity.empty()) return moveCapital(nullptr);
    // "Make %s your capital for %d diamonds? ... Your capital now: %s."
    CreateTIPLayer(format(textOf("key837"), city->name, priceOfCapital(),
                          game->getTargetNameCurentCityData(game->capitalCity)),
                   {this, &CityInformation::moveCapital}, TIPLayer::CancelAndOk, nullptr);
}

// Neither a table nor the server tells the client this price. Only the layout contains it, as a text.
int CityInformation::priceOfCapital() const {
    const auto* price = find<Text>(page.get(), priceText);
    return price ? std::atoi(price->getString().c_str()) : 0;
}

void CityInformation::moveCapital(Ref*) {
    RequestData::getInstance()->send_SetMainCity(city->cityId);
}

// --- The other tabs: levels and reputation

void CityInformation::showTable(Rect area) {
    addList(page, this, area, ScrollDirection::Horizontal)->reloadData();
}

int CityInformation::numberOfCellsInTableView(TableView*) {
    return tabs.chosen() == Levels ? levelCount : rankCount;
}

Size CityInformation::cellSizeForTable(TableView*) {
    return cellSize;
}

TableViewCell* CityInformation::tableCellAtIndex(TableView* list, int index) {
    TableViewCell* cell = emptyCell(list);
    cell->addChild(tabs.chosen() == Levels ? createLevel(index + 1) : createRank(index));
    slideInColumn(list, cell, slidingWidth);
    return cell;
}

Node* CityInformation::createLevel(int level) {
    Node* column = Layouts::load("City_Level_Right.csb");
    const bool isReached = level <= city->level, isCurrent = level == city->level;
    setText(column, "Text_Lv", format("Lv.%d", level));
    setShown(column, "Image_JLBG1", isCurrent);  // highlights the column
    // The frame and the marks of a level that the city has reached
    for (const char* part : {"Image_HBKG", "Image_JSBK0", "Image_JSBK1"}) setShown(column, part, isReached);
    if (isCurrent) setPicture(column, "Image_HBKG", "stretch_02.png");
    addBonus(column, level);
    return column;
}

void CityInformation::addBonus(Node* column, int level) {
    const auto [forCards, forElements] = bonusOfLevel(*city, level);
    if (forCards && !forCards->kind.empty()) {
        auto* game = CGameData::getInstance();
        // `CGameData` looks up the name and picture of a bonus like those of an item.
        const itemMap item{.name = forCards->kind, .count = forCards->value, .kind = forCards->kind};
        showBonus(find(column, "FileNode_1"), game->getImageFromName(item).name,
                  game->getNameFromItemMap(item), forCards->value);
    }
    if (forElements && !forElements->natures.empty()) addElementBonus(column, *forElements);
}

// The bonus is for all elements, for two or for one.
void CityInformation::addElementBonus(Node* column, const NatureValue& bonus) {
    const auto show = [&](const char* place, int stone) {
        const std::string words = textOf("key88");  // "Element power"
        showBonus(find(column, place), format("stone_%d.png", stone), words, bonus.value);
    };
    constexpr int stoneForAll = 8;
    const bool isForAll = bonus.natures.size() == GemColour::energies;
    show("FileNode_2", isForAll ? stoneForAll : bonus.natures[0]);
    if (bonus.natures.size() == 2) show("FileNode_3", bonus.natures[1]);
}

// Ranks count from 0. In every city, the player has at least the first one.
Node* CityInformation::createRank(int rank) {
    Node* column = Layouts::load("City_Prestige_Up.csb");
    column->setPosition(0, 220);
    setText(column, "Text_JGL2",
            CGameData::getInstance()->getLanguageFromConfig("reputation_name", rank, ""));
    setText(column, "Text_JGL0", format("Lv.%d", rank + 1));
    setPicture(column, "Image_JQ", flagOf(*city));
    for (const char* unused : {"Text_DB", "Image_DB"}) hide(column, unused);
    for (const char* part : {"Image_HBKG", "Image_JLBG1"})
        setShown(column, part, rank == city->reputationLevel);
    return column;
}

void CityInformation::showTeamSkills() {
    Node* skills = addLayout(rightHolder, "City_Prestige_Right.csb");
    setPicture(skills, "Image_JQ", flagOf(*city));
    for (int rank = 0; rank < rankCount; ++rank) {
        if (static_cast<size_t>(rank) < city->teamSkills.size()) {
            setText(skills, format("Text_SWLVNR%d", rank),
                    CGameData::getInstance()->getSkillTextFromConfig(
                        city->teamSkills[static_cast<size_t>(rank)]));
        }
        const bool isReached = rank <= city->reputationLevel;
        setShown(skills, format("Image_SW%d", rank), isReached);
        for (const char* text : {"Text_SWLV%d", "Text_SWLV_%d", "Text_SWLVNR%d"}) {
            if (Node* words = find(skills, format(text, rank)))
                words->setColor(isReached ? reachedColour : lockedColour);
        }
    }
}
