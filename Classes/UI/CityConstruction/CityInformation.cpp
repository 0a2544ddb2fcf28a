#include "UI/CityConstruction/CityInformation.h"

#include <algorithm>
#include <cstdlib>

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
#include "engine/scene/Touch.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"

namespace {

constexpr int levels = 10, ranks = 5;
constexpr int tableZ = 10, lampZ = 1000;
constexpr Size cell{210, 580};
constexpr Color3B reachedColour{228, 150, 0}, lockedColour{91, 94, 108};

Node* addBonus(Node* row, const char* place, const std::string& picture, const std::string& words,
               int value) {
    Node* bonus = addLayout(find(row, place), "City_Level_Right1.csb");
    setPicture(bonus, "Image_HJ", picture);
    setText(bonus, "Text_JGL2", words);
    setText(bonus, "Text_JGL0", format("+%d", value));
    return bonus;
}

}  // namespace

CityInformation* CityInformation::create() {
    return make<CityInformation>();
}

bool CityInformation::init() {
    if (!Layer::init()) return false;
    auto* touches = swallowTouches(this);
    city = chosenCity(this);
    if (!city) return true;
    Node* frame = bgActNodeCreate("City_Details.csb", true);
    addChild(frame);
    rightHolder = find(frame, "FileNode_Right");
    setText(frame, "reputation", std::to_string(city->reputation));
    addTopBar(find(frame, "FileNode_UP"));
    addTabs(find(frame, "FileNode_Left"));
    Lamp* lamp = Lamp::create(find(frame, "Image_DL"));
    addChild(lamp, lampZ);
    touches->onTouchBegan = [lamp](Touch* touch, Event*) {
        lamp->touch(touch->getLocation());
        return true;
    };
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &CityInformation::initUI, "CitySetMainCity");
    center->addObserver(this, &CityInformation::SetMainCity, "newbiesetmaincity");
    initUI(nullptr);
    return true;
}

void CityInformation::addTopBar(Node* place) {
    Node* bar = addLayout(place, "City_N_UP.csb");
    keepSize(bindClick(bar, "bnt_FH", {this, &CityInformation::GoBackLayer}));
    keepSize(bindClick(bar, "btn_QJ", {static_cast<UIBaseLayer*>(this), &UIBaseLayer::GoToStore}));
    setDiamondText(find<Text>(bar, "Text_JB"));
}

void CityInformation::addTabs(Node* place) {
    constexpr const char* parts[][3] = {{"btn_YY", "Image_YYY", "Text_YY"},
                                        {"btn_KZH", "Image_KZHY", "Text_KZH"},
                                        {"btn_QB", "Image_QBY", "Text_QB"}};
    Node* left = addLayout(place, "City_Details_Left.csb");
    setText(left, "Text_YY", textOf("key81"));
    setText(left, "Text_KZH", textOf("key82"));
    int tag = Details;
    for (const auto& [button, mark, words] : parts) {
        keepSize(bindClick(left, button, {this, &CityInformation::menuCallback}, tag++));
        tabs.add(find(left, mark), find(left, words));
    }
    tabs.start(Details);
    leftShow(left, {-300, left->getPositionY()}, left->getPosition());
}

void CityInformation::menuCallback(Ref* tabButton) {
    const int tab = static_cast<Node*>(tabButton)->getTag();
    if (tab == tabs.chosen()) return;
    tabs.choose(tab);
    initUI(nullptr);
}

void CityInformation::initUI(Ref*) {
    rightHolder->removeAllChildren();
    if (details) details->removeFromParent();
    if (levelTable) levelTable->removeFromParent();
    setShown(this, "Text_Level", tabs.chosen() == Levels);
    switch (tabs.chosen()) {
        case Levels: return showTable({1184, 600}, 10);
        case Reputation: showTable({1184, 400}, 260); return showTeamSkills();
        default: return showDetails();
    }
}

void CityInformation::GoBackLayer(Ref*) {
    SceneManager::getInctanse()->RunScece(Stage::CityHub);
}

// --- What it is like

void CityInformation::showDetails() {
    Node* page = addLayout(this, "City_Details_Right.csb");
    details = page;
    constexpr std::pair<const char*, const char*> captions[] = {{"Text_YSSX", "key83"},
                                                                {"Text_JQ", "key84"},
                                                                {"Text_FWGH0", "key85"},
                                                                {"Text_NLGH0", "key86"},
                                                                {"Text_DBLY0", "key87"}};
    for (const auto& [widget, key] : captions) setText(page, widget, textOf(key));
    constexpr const char* messages[] = {"Text_FWGH1", "Text_NLGH1", "Text_DBLY1"};
    for (size_t i = 0; i < std::size(messages); ++i) {
        setText(page, messages[i], i < city->cityMessages.size() ? city->cityMessages[i] : "");
    }
    setText(page, "Text_CSMC", city->name);
    showCityKinds(page, "Image_YSZ", city->types);
    setPicture(page, "Image_TT", format("tuteng_%s.png", city->cityId));
    setPicture(page, "Image_JQ", format("tuteng_%s_qi.png", city->cityId));
    showCapital(page);
}

void CityInformation::showCapital(Node* page) {
    const std::string& capital = CGameData::getInstance()->capitalCity;
    const bool isCapital = capital == city->cityId;
    Widget* choose = keepSize(bindClick(page, "btn_KSZD", {this, &CityInformation::SetMainCity}));
    if (choose) choose->setTouchEnabled(!isCapital);
    setShown(page, "Image_DQZC", isCapital);
    for (const char* part : {"Image_XH", "Text_XH"}) setShown(page, part, !capital.empty() && !isCapital);
}

// Another capital costs diamonds, and the old one gives no more. While its guide runs the button only leads
// on; the end of the guide comes here again and asks the server.
void CityInformation::SetMainCity(Ref*) {
    if (isGuideWaiting("city") && CGameData::getInstance()->guideFlagName == "city")
        return MaskLayer::getInstance()->MaskCallbackTarget();
    auto* game = CGameData::getInstance();
    if (game->capitalCity.empty()) return moveCapital(nullptr);
    const auto* price = find<Text>(details.get(), "Text_XH");  // the layout says it
    CreateTIPLayer(format(textOf("key837"), city->name, std::atoi(price ? price->getString().c_str() : ""),
                          game->getTargetNameCurentCityData(game->capitalCity)),
                   {this, &CityInformation::moveCapital}, TIPLayer::CancelAndOk, nullptr);
}

void CityInformation::moveCapital(Ref*) {
    RequestData::getInstance()->send_SetMainCity(city->cityId);
}

// --- Levels and reputation

void CityInformation::showTable(Size size, float y) {
    auto* table = addList(this, this, {{150, y}, size}, ScrollDirection::Horizontal, tableZ);
    table->reloadData();
    levelTable = table;
}

int CityInformation::numberOfCellsInTableView(TableView*) {
    return tabs.chosen() == Levels ? levels : tabs.chosen() == Reputation ? ranks : 0;
}

Size CityInformation::cellSizeForTable(TableView*) {
    return cell;
}

TableViewCell* CityInformation::tableCellAtIndex(TableView* table, int index) {
    TableViewCell* row = emptyCell(table);
    row->addChild(tabs.chosen() == Levels ? createLevel(index) : createRank(index));
    tableViewCellShow(table, row, 340, true, true);
    return row;
}

Node* CityInformation::createLevel(int index) {
    Node* row = Layouts::load("City_Level_Right.csb");
    const bool isReached = index < city->level, isPresent = index + 1 == city->level;
    setText(row, "Text_JGL0", format("%d%%", index == 0 ? city->level + 5 : 1));
    setText(row, "Text_Lv", format("Lv.%d", index + 1));
    setShown(row, "Image_JLBG1", isPresent);
    for (const char* part : {"Image_HBKG", "Image_JSBK0", "Image_JSBK1"}) setShown(row, part, isReached);
    if (isPresent) setPicture(row, "Image_HBKG", "stretch_02.png");
    addBonuses(row, index);
    return row;
}

// Every second level strengthens a value of the cards, the others what is of one nature.
void CityInformation::addBonuses(Node* row, int index) {
    if (index == 0) return;
    if (index % 2 == 1) {
        const FightValue& bonus = city->fightValues[static_cast<size_t>((index + 1) / 2 - 1)];
        if (bonus.kind.empty()) return;
        auto* game = CGameData::getInstance();
        const itemMap item{bonus.kind, bonus.value, bonus.kind};
        addBonus(row, "FileNode_1", game->getImageFromName(item).name, game->getNameFromItemMap(item),
                 bonus.value);
        return;
    }
    const NatureValue& bonus = city->natureValues[static_cast<size_t>(index / 2 - 1)];
    if (bonus.natures.empty()) return;
    auto stone = [](int nature) { return format("stone_%d.png", nature); };
    const bool isForAll = bonus.natures.size() == 6;
    const std::string words = textOf("key88");
    addBonus(row, "FileNode_2", isForAll ? "stone_8.png" : stone(bonus.natures[0]), words, bonus.value);
    if (bonus.natures.size() == 2) addBonus(row, "FileNode_3", stone(bonus.natures[1]), words, bonus.value);
}

Node* CityInformation::createRank(int index) {
    Node* row = Layouts::load("City_Prestige_Up.csb");
    row->setPosition(0, 220);
    setText(row, "Text_JGL2", CGameData::getInstance()->getLanguageFromConfig("reputation_name", index, ""));
    setText(row, "Text_JGL0", format("Lv.%d", index + 1));
    setPicture(row, "Image_JQ", format("tuteng_%s_qi.png", city->cityId));
    for (const char* unused : {"Text_DB", "Image_DB"}) setShown(row, unused, false);
    for (const char* part : {"Image_HBKG", "Image_JLBG1"})
        setShown(row, part, index == city->reputationLevel);
    return row;
}

void CityInformation::showTeamSkills() {
    Node* page = addLayout(rightHolder, "City_Prestige_Right.csb");
    setPicture(page, "Image_JQ", format("tuteng_%s_qi.png", city->cityId));
    for (int rank = 0; rank < ranks; ++rank) {
        if (static_cast<size_t>(rank) < city->teamSkills.size()) {
            setText(page, format("Text_SWLVNR%d", rank),
                    CGameData::getInstance()->getSkillTextFromConfig(
                        city->teamSkills[static_cast<size_t>(rank)]));
        }
        const bool isReached = rank <= city->reputationLevel;
        setShown(page, format("Image_SW%d", rank), isReached);
        for (const char* text : {"Text_SWLV%d", "Text_SWLV_%d", "Text_SWLVNR%d"}) {
            if (Node* words = find(page, format(text, rank)))
                words->setColor(isReached ? reachedColour : lockedColour);
        }
    }
}
