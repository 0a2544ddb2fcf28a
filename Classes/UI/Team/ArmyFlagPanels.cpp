// The panels of the team screen around the slots: the bars at the top and the bottom, the tabs on the left,
// and the panel with the start button on the right.
#include "CoreFight/Cards/Army.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/HelpUILayer/ExplainLayer.h"
#include "UI/Lamp.h"
#include "UI/ScreenTools.h"
#include "UI/Team/LadderBadge.h"
#include "UI/Team/armyflaglayer.h"
#include "engine/base/Format.h"
#include "engine/io/KeyValueStore.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

namespace {

constexpr float outsideLeft = -900, outsideRight = 1334;
constexpr int slotsZ = 4;
constexpr float highestTab = 537, tabStep = 80;

Vec2 placeOf(Node* backdrop, const char* name) {
    Node* place = find(backdrop, name);
    return place ? place->getPosition() : Vec2();
}

// Adds the panel with the start button, which slides in from the right.
Node* addRightPanel(UIBaseLayer* screen, const char* layout, Vec2 place) {
    Node* panel = addLayout(screen, layout);
    screen->rightShow(panel, {outsideRight, place.y}, place);
    return panel;
}

// Shows the conditions for the bonus of a challenge room instead of the title.
void showConditions(Node* bar) {
    const auto* game = CGameData::getInstance();
    std::string lines;
    if (game->fightType == FightType::ChallengeRoom) {
        for (const std::string& line : game->roomConditions) lines += (lines.empty() ? "" : "\n") + line;
    }
    setText(bar, "roomRule", format(translated("Bonus: %s"), lines));
    setShown(bar, "roomRule", !lines.empty());
    setShown(bar, "yourTeam", lines.empty());
}

}  // namespace

void armyflaglayer::initHeroCsb() {
    Node* panel = addMovingLayout(this, "youbiankuang_0.csb", slotsZ);
    slotPanel = panel;
    for (size_t slot = 0; slot < slotCount; ++slot) {
        const std::string hint = format("Text_%d%d_0", slot + 1, slot + 1);  // "Text_11_0", "Text_22_0" ...
        // "Tap to add a card"
        hints[slot] = {setText(panel, hint, textOf("key785")), find(panel, format("plus_%d", slot))};
        frames[slot] = find(panel, format("Image_ZW%d", slot + 1));
        if (Node* place = find(panel, format("ProjectNode_%d", slot + 1)))
            places[slot] = place->getPosition();
    }
}

// Adds the background and the bars, which all kinds of battles share. Returns the background, which marks the
// positions of the panels. `initHeroCsb` must have added the slots.
Node* armyflaglayer::addFrame(const char* slotsPlace) {
    Node* backdrop = addBackground("junqi.csb");
    slotPanel->setPosition(placeOf(backdrop, slotsPlace));
    createTopUI();
    createDownUI();
    return backdrop;
}

Widget* armyflaglayer::bindAction(Node* root, const char* name, Action action) {
    Widget* button = bindQuietClick(root, name, [this](Ref* sender) {
        if (mode == ArmyMode::Arena) {
            arenaBtncallback(sender);
        } else {
            httpButtonClickCallback(sender);
        }
    });
    if (button) button->setTag(action);
    return button;
}

Widget* armyflaglayer::addStartButton(Node* panel, const char* name, Action action) {
    Widget* button = bindAction(panel, name, action);
    playSpine("interface_zdan_1", button, {.isLight = true, .loops = true});
    return button;
}

// --- Conquest, challenge rooms and city war

void armyflaglayer::initPveCsb() {
    Node* backdrop = addFrame("FileNode_zhong");
    createLeftUI(placeOf(backdrop, "FileNode_zuo"));
    Node* panel = addRightPanel(this, "junyou.csb", placeOf(backdrop, "FileNode_you"));
    startButton = addStartButton(panel, "btn_KSZD", Start);
    setText(panel, "Text_ZD1", textOf("key47"));  // "Fight!"
    staminaCost = staminaForFight();
    setText(panel, "Text_ZD2", std::to_string(staminaCost));

    auto* game = CGameData::getInstance();
    const bool isWar = game->fightType == FightType::CityWar;
    const std::string& cityId = isWar ? game->capitalCity : game->currentCityId;
    setPicture(panel, "Image_TT", format("tuteng_%s.png", cityId));
    if (const CurentCityData* city = game->getTargetIndexCurentCityData(cityId)) {
        setText(panel, "Text_CSMC", city->name);
    }
}

int armyflaglayer::staminaForFight() const {
    auto* game = CGameData::getInstance();
    const bool strikesBack = game->cityWarInfo && game->cityWarInfo->warMode == WarMode::FightBack;
    switch (game->fightType) {
        case FightType::ChallengeRoom: return game->challengeStamina;
        case FightType::CityWar: return strikesBack ? game->invadeDefenseStamina : game->invadeFightStamina;
        default: return game->getCurrentConquerStamina(game->currentCityId, game->currentStage);
    }
}

// --- The ladder

void armyflaglayer::initPvpRealTimeCsb() {
    Node* backdrop = addFrame("FileNode_zhong");
    createLeftUI(placeOf(backdrop, "FileNode_zuo"));
    Node* panel = addRightPanel(this, "tiantiyou.csb", placeOf(backdrop, "FileNode_TTyou"));
    startButton = addStartButton(panel, "btn_KSZD", Start);
    setText(panel, "Text_ZD1", textOf("key47"));  // "Fight!"
    staminaCost = CGameData::getInstance()->pvpStamina;
    setText(panel, "Text_2", std::to_string(staminaCost));
    addStanding(panel);
}

void armyflaglayer::addStanding(Node* panel) {
    const auto* game = CGameData::getInstance();
    const Standing standing{game->ladderGrade, game->ladderLightStar, game->ladderShadeStar};
    setText(panel, "Text_LV", std::to_string(standing.grade));
    lightStars(addLadderBadge(panel, standing), standing.lit);
    playSpine("interface_ladderbadge_01", find(panel, "Node_Down"), {.isLight = true, .loops = true});
    Spine* gleam =
        playSpine("interface_ladderbadge_02", find(panel, "Node_Num"), {.isLight = true, .loops = true});
    if (gleam) gleam->setPositionY(gleam->getPositionY() + 15);
}

// --- The arena

void armyflaglayer::initPvpNonRealTimeCsb() {
    auto* game = CGameData::getInstance();
    flagId = game->arenaTeamIndex;  // despite its name, the city whose flag the team carries
    getPvpArenaArm();               // creates the drafted team and shows it in the slots
    Node* backdrop = addFrame("FileNode_JJzhong");
    Node* panel = addRightPanel(this, "JJCYB.csb", placeOf(backdrop, "FileNode_JJyou"));
    setText(panel, "Text_CS", std::to_string(game->arenaWin));
    setShown(panel, "Image_SSZG1", game->arenaLose >= 1);  // a mark for each defeat
    setShown(panel, "Image_SSZG2", game->arenaLose >= 2);
    setText(panel, "Text_SL", textOf("key47"));   // "Fight!"
    setText(panel, "Text_SL1", textOf("key47"));  // "Fight!"
    setText(panel, "Text_QD", textOf("key517"));  // "Claim"

    // Duels are free, so their button does not show a price.
    const bool againstPlayer = game->arenaSubMode == ArenaOpponent::Player;
    const char *buttonWithPrice = "btn_KSZD", *freeButton = "btn_KSZD1";
    setShown(panel, againstPlayer ? buttonWithPrice : freeButton, false);
    fightButton = addStartButton(panel, againstPlayer ? freeButton : buttonWithPrice, ArenaFight);
    staminaCost = againstPlayer ? 0 : game->arenaFightStamina;
    setText(panel, "Text_XHTL", std::to_string(staminaCost));
    claimButton = bindAction(panel, "btn_LQJL", ArenaClaim);
    showArenaButtons();
}

void armyflaglayer::showArenaButtons() {
    const bool isOver = isArenaRunOver();
    if (claimButton) claimButton->setVisible(isOver);
    if (fightButton) fightButton->setVisible(!isOver);
    if (giveUpButton) giveUpButton->setVisible(!isOver);
}

// --- The panels at the top, at the bottom and on the left

void armyflaglayer::createTopUI() {
    Node* bar = addLayout(this, "junshang.csb");
    dropTopBar(bar);
    showConditions(bar);
    staminaText = find<Text>(bar, "Text_TL");
    showStamina(0);  // the argument is unused; a timer needs it
    bindClick(bar, "btn_TL", {static_cast<UIBaseLayer*>(this), &UIBaseLayer::addBntCallback}, BuyStamina);

    const bool isArena = mode == ArmyMode::Arena, isLadder = mode == ArmyMode::Ladder;
    bindAction(bar, "btn_FH", isArena ? ArenaBack : Leave);
    if (isArena) giveUpButton = bindAction(bar, "btn_FQ", ArenaGiveUp);
    if (isArena) addHelp(find(bar, "btn_SM"), "arenaSM");
    if (isLadder) addHelp(find(bar, "btn_SM0"), "pvpSM");
    for (const char* arenaButton : {"btn_FQ", "btn_SM"}) setShown(bar, arenaButton, isArena);
    setShown(bar, "btn_SM0", isLadder);
}

// Sets up the button that opens the rules of the arena or the ladder. It is animated until the player has
// read them for the first time.
void armyflaglayer::addHelp(Node* node, const char* seenKey) {
    auto* button = dynamic_cast<Widget*>(node);
    if (!button) return;
    const bool hasReadRules = KeyValueStore::getInstance()->getBool(seenKey, false);
    if (!hasReadRules) playSpine("interface_shuomingtubiao_0", button, {.loops = true});
    const int page = mode == ArmyMode::Arena ? ExplainLayer::Arena : ExplainLayer::Ladder;
    button->onClick([this, seenKey, page](Ref* sender) {
        playClick();
        KeyValueStore::getInstance()->setBool(seenKey, true);
        static_cast<Node*>(sender)->removeAllChildren();
        openRules(page);
    });
}

void armyflaglayer::createDownUI() {
    const bool isArena = mode == ArmyMode::Arena;
    Node* bar = addLayout(this, isArena ? "BianDui_Down.csb" : "junxia.csb");
    downShow(bar, {0, -108}, {0, 0});
    const Size window = isArena ? Size(1234, 120) : Size(1090, 120);
    FlagStrip* strip =
        FlagStrip::create(bar, window, flagId, [this](const std::string& id) { chooseFlag(id); });
    strip->setPosition(isArena ? 50.f : 180.f, 0);
    bar->addChild(strip);
    flags = strip;
    bar->setVisible(!strip->isEmpty());
}

void armyflaglayer::createLeftUI(Vec2 place) {
    Node* root = addLayout(this, "junqizuo.csb");
    leftShow(root, {outsideLeft, place.y}, place);
    Lamp* light = Lamp::create(find(root, "Image_DL"));
    addChild(light, 1);
    lamp = light;
    addTabs(root);
    Node* rankPlace = find(root, "FileNode_1");
    if (mode == ArmyMode::Ladder && rankPlace) {
        rankButton = bindAction(addLayout(rankPlace, "tiantizuo.csb"), "btn_PHB", ShowRanking);
    }
}

void armyflaglayer::addTabs(Node* root) {
    for (size_t slot = 0; slot < slotCount; ++slot) {
        if (isSlotLocked(slot)) return;  // the player cannot replace a team that the room prescribes
    }
    auto* game = CGameData::getInstance();
    const auto& levels = game->getTeamLv;
    for (int number = 0; number < static_cast<int>(levels.size()); ++number) {
        const int level = levels[static_cast<size_t>(number)];
        const bool isOpen = game->myMaster->lv >= level;
        Node* tab = addLayout(root, "biandui.csb");
        tab->setPosition(0, highestTab - tabStep * static_cast<float>(number));
        setText(tab, "Text_YY", format(textOf("key515"), number + 1, number + 1));  // "Team %d"
        setText(tab, "Text_JS", format(textOf("key516"), level, level));            // "Opens at Lv. %d"
        setShown(tab, "Text_YY", isOpen);
        setShown(tab, "Text_JS", !isOpen);
        setShown(tab, "Image_JS", !isOpen);
        Widget* button = bindQuietClick(tab, "btn_YY", [this](Ref* sender) { chooseTeamcallback(sender); });
        if (button) {
            button->setTag(number);
            button->setTouchEnabled(isOpen);
        }
        tabs.add(find(tab, "Image_YYY"), find(tab, "Text_YY"));
    }
    tabs.start(teamIndex);
}
