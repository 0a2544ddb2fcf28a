// The list of attacks on the player's city. After a lost defence, the player can fight back.
#include "UI/CityConstruction/War/CityDefeneLog.h"

#include <utility>

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/CityConstruction/War/WarTime.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"

namespace {

constexpr float nameWidth = 290;
constexpr Size listSize{1334, 660}, cellSize{340, 655};
constexpr Vec2 listPlace{10, 0}, placeInCell{170, 360};
constexpr int defenceLost = 0;  // a status of `DefendHistory`
constexpr int listZ = 10;

// The parts of a row.
constexpr const char* defeatBanner[] = {"Image_FSSB", "Text_MC1"};
constexpr const char* fightBackButton[] = {"btn_FS", "Text_QD"};
constexpr const char* victoryBannerAndTokens[] = {"Image_FSSL", "Text_MC", "Image_DB", "Image_JL", "Text_DB"};

std::string protectionWords(long seconds) {
    const long hours = (seconds + 3599) / 3600;  // rounded up
    if (hours == 1) return translated("This city is protected for another hour.");
    return format(translated("This city is protected for another %d hours."), hours);
}

}  // namespace

CityDefeneLog* CityDefeneLog::create() {
    return make<CityDefeneLog>();
}

bool CityDefeneLog::init() {
    if (!Layer::init()) return false;
    swallowTouches(this);
    if (const auto* war = CGameData::getInstance()->cityWarInfo.get()) attacks = war->defenceLog;
    Node* root = addLayout(this, "fangshourizhi.csb");
    setText(root, "Text_1", textOf("key73"));  // "All quiet at the gates. No attacks to report."
    setShown(root, "Text_1", attacks.empty());
    Node* bar = addLayout(find(root, "ProjectNode_1"), "Log_Up.csb");
    dropTopBar(bar, {0, 0});
    setText(bar, "Text_MS", textOf("key74"));  // "Defence log"
    keepSize(bindQuietClick(bar, "bnt_FH", [this](Ref*) { exitLayer({this, &CityDefeneLog::GoToLayer}); }));

    addList(this, this, {listPlace, listSize}, ScrollDirection::Horizontal, listZ);
    return true;
}

void CityDefeneLog::GoToLayer(Ref*) {
    SceneManager::getInctanse()->RunScece(Stage::CityWar);
}

int CityDefeneLog::numberOfCellsInTableView(TableView*) {
    return static_cast<int>(attacks.size());
}

Size CityDefeneLog::cellSizeForTable(TableView*) {
    return cellSize;
}

TableViewCell* CityDefeneLog::tableCellAtIndex(TableView* table, int index) {
    TableViewCell* cell = emptyCell(table);
    const DefendHistory& attack = attacks[static_cast<size_t>(index)];
    Node* row = addLayout(cell, "Log_Middle.csb");
    row->setPosition(placeInCell);
    constexpr std::pair<const char*, const char*> captions[] = {
        {"Text_LV", "key705"},   // "Lv."
        {"Text_MBXX", "key75"},  // "Attacker"
        {"Text_MC1", "key76"},   // "Defence lost: 2% of your gold, 500 at most"
        {"Text_MC", "key80"}};   // "Your defence held!"
    for (const auto& [widget, key] : captions) setText(row, widget, textOf(key));
    fitText(setText(row, "Text_WJMC", attack.name), nameWidth);
    setText(row, "Text_LV2", std::to_string(attack.lv));
    setText(row, "Text_JBIC", std::to_string(attack.cup));  // the attacker's trophies
    const long secondsAgo = CGameData::getInstance()->getTimeStampStr() - attack.time;
    setText(row, "Text_SJ", timeAgo(secondsAgo));
    showOutcome(row, attack);
    for (const char* unused : {"Image_SS", "Image_1"}) hide(row, unused);
    bindClick(row, "btn_FS", [this, attack](Ref*) { fightBack(attack); });
    slideInColumn(table, cell, cellSize.width);
    return cell;
}

// If the defence was lost, shows the button "Fight back", otherwise the tokens that the player has won. Apps
// that use the game as a library can also show the two hidden texts: the gold that the player has lost, and
// the word "Held".
void CityDefeneLog::showOutcome(Node* row, const DefendHistory& attack) {
    const bool wasLost = attack.status == defenceLost;
    for (const char* part : defeatBanner) setShown(row, part, wasLost);
    for (const char* part : fightBackButton) setShown(row, part, wasLost && !attack.isAnswered);
    for (const char* part : victoryBannerAndTokens) setShown(row, part, !wasLost);
    setText(row, "Text_DB", std::to_string(wasLost ? attack.loseCoin : attack.winInvadeJeton));
    if (!wasLost) setText(row, "Text_QD", textOf("key79"));  // "Held"
}

void CityDefeneLog::fightBack(const DefendHistory& attack) {
    const long protectedSeconds = secondsUntil(attack.shieldTime);
    if (protectedSeconds > 0) return CreateTIPLayer(protectionWords(protectedSeconds));
    auto* game = CGameData::getInstance();
    game->fightType = FightType::CityWar;
    game->cityWarInfo->historyIndex = attack.index;
    game->cityWarInfo->warMode = WarMode::FightBack;
    exitLayer({this, &CityDefeneLog::DefendFight});
}

void CityDefeneLog::DefendFight(Ref*) {
    openTeamScreen();
}
