// The panels of the team screen: the slots in the middle, the bars at the top and the bottom, the tabs on the
// left, and the panel with the start button on the right.
//
// `initHeroCsb` adds the slots first. Then one function per mode adds everything else:
// - `initPveCsb` for `ArmyMode::Normal`: conquest, challenge rooms and city war
// - `initPvpRealTimeCsb` for `ArmyMode::Ladder`
// - `initPvpNonRealTimeCsb` for `ArmyMode::Arena` (ArmyFlagArena.cpp)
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
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

namespace {

constexpr float outsideLeft = -900, outsideRight = 1334;
constexpr int rulesZ = 100000;
constexpr float highestTab = 537, tabStep = 80;
constexpr float gleamLift = 15;  // moves the gleam of the badge up from its node in the layout

// The bar with the flags. `x` and `width` describe the row of flags.
struct FlagBarLook {
    const char* layout;
    float x, width;
};
constexpr FlagBarLook arenaFlagBar{"BianDui_Down.csb", 50, 1234}, normalFlagBar{"junxia.csb", 180, 1090};

// Replaces the title "Your team" with the conditions for the bonus of a challenge room, if there are any.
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

int staminaForWar(const CGameData& game) {
    const bool strikesBack = game.cityWarInfo && game.cityWarInfo->warMode == WarMode::FightBack;
    return strikesBack ? game.invadeDefenseStamina : game.invadeFightStamina;
}

int staminaForFight() {
    auto* game = CGameData::getInstance();
    switch (game->fightType) {
        case FightType::ChallengeRoom: return game->challengeStamina;
        case FightType::CityWar: return staminaForWar(*game);
        default: return game->getCurrentConquerStamina(game->currentCityId, game->currentStage);
    }
}

// Adds the badge that shows the player's standing.
void addStanding(Node* panel) {
    const auto* game = CGameData::getInstance();
    const Standing standing{game->ladderGrade, game->ladderLightStar, game->ladderShadeStar};
    setText(panel, "Text_LV", std::to_string(standing.grade));
    lightStars(addLadderBadge(panel, standing), standing.lit);
    playSpine("interface_ladderbadge_01", find(panel, "Node_Down"), {.isLight = true, .loops = true});
    Spine* gleam =
        playSpine("interface_ladderbadge_02", find(panel, "Node_Num"), {.isLight = true, .loops = true});
    if (gleam) gleam->setPositionY(gleam->getPositionY() + gleamLift);
}

}  // namespace

void armyflaglayer::initHeroCsb() {
    slots.addTo(this);
    if (mode == ArmyMode::Arena) slots.removeHints();  // the player cannot add cards there
}

// Adds the background and the bars, which all modes share, and moves the slots to their place. Returns the
// background, which marks the positions of all panels.
Node* armyflaglayer::addFrame(const char* slotsMarker) {
    Node* backdrop = addBackground("junqi.csb");
    slots.getPanel()->setPosition(markedPosition(backdrop, slotsMarker));
    createTopUI();
    createDownUI();
    return backdrop;
}

// Adds the frame and the tabs of the player's teams, which all modes except the arena have.
Node* armyflaglayer::addFrameWithTabs() {
    Node* backdrop = addFrame("FileNode_zhong");
    const Vec2 home = markedPosition(backdrop, "FileNode_zuo");
    leftShow(createLeftUI(), {outsideLeft, home.y}, home);
    return backdrop;
}

// Adds a panel that slides in from the right.
Node* armyflaglayer::addRightPanel(Node* backdrop, const char* marker, const char* layout) {
    const Vec2 home = markedPosition(backdrop, marker);
    Node* panel = addLayout(this, layout);
    rightShow(panel, {outsideRight, home.y}, home);
    return panel;
}

// Adds the panel with the start button, except in the arena.
Node* armyflaglayer::addStartPanel(Node* backdrop, const char* marker, const char* layout) {
    Node* panel = addRightPanel(backdrop, marker, layout);
    startButton = addStartButton(panel, "btn_KSZD", Start);
    setText(panel, "Text_ZD1", textOf("key47"));  // "Fight!"
    return panel;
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

// Switches the lights of the start button off for a while.
void armyflaglayer::dimStartButton(float seconds) {
    auto light = [this](bool isLit) {
        if (!startButton) return;
        startButton->setBright(isLit);
        for (Node* glow : startButton->getChildren()) glow->setVisible(isLit);
    };
    light(false);
    callAfter(seconds, [light] { light(true); });
}

// --- Conquest, challenge rooms and city war

void armyflaglayer::initPveCsb() {
    Node* backdrop = addFrameWithTabs();
    Node* panel = addStartPanel(backdrop, "FileNode_you", "junyou.csb");
    staminaCost = staminaForFight();
    setText(panel, "Text_ZD2", std::to_string(staminaCost));

    auto* game = CGameData::getInstance();
    const bool isWar = game->fightType == FightType::CityWar;
    const std::string& cityId = isWar ? game->capitalCity : game->currentCityId;
    setPicture(panel, "Image_TT", format("tuteng_%s.png", cityId));  // the city's emblem
    if (const CurentCityData* city = game->getTargetIndexCurentCityData(cityId)) {
        setText(panel, "Text_CSMC", city->name);
    }
}

// --- The ladder

void armyflaglayer::initPvpRealTimeCsb() {
    Node* backdrop = addFrameWithTabs();
    Node* panel = addStartPanel(backdrop, "FileNode_TTyou", "tiantiyou.csb");
    staminaCost = CGameData::getInstance()->pvpStamina;
    setText(panel, "Text_2", std::to_string(staminaCost));
    addStanding(panel);
}

// --- The panels at the top, at the bottom and on the left

void armyflaglayer::createTopUI() {
    Node* bar = addLayout(this, "junshang.csb");
    dropTopBar(bar);
    showConditions(bar);
    staminaText = find<Text>(bar, "Text_TL");
    showStamina();
    bindClick(bar, "btn_TL", {static_cast<UIBaseLayer*>(this), &UIBaseLayer::addBntCallback}, BuyStamina);

    const char *giveUpButton = "btn_FQ", *arenaHelp = "btn_SM", *ladderHelp = "btn_SM0";
    for (const char* button : {giveUpButton, arenaHelp, ladderHelp}) hide(bar, button);
    bindAction(bar, "btn_FH", mode == ArmyMode::Arena ? ArenaBack : Leave);
    if (mode == ArmyMode::Arena) {
        arenaGiveUpButton = bindAction(bar, giveUpButton, ArenaGiveUp);  // `showArenaButtons` shows it
        addHelp(bar, arenaHelp, "arenaSM", ExplainLayer::Arena);
    }
    if (mode == ArmyMode::Ladder) addHelp(bar, ladderHelp, "pvpSM", ExplainLayer::Ladder);
}

// Shows a button that opens this page of the rules. The button is animated until its first tap, which is
// stored under the key `seenKey`.
void armyflaglayer::addHelp(Node* bar, const char* name, const char* seenKey, int page) {
    auto* button = find<Widget>(bar, name);
    if (!button) return;
    button->setVisible(true);
    const bool hasReadRules = KeyValueStore::getInstance()->getBool(seenKey, false);
    if (!hasReadRules) playSpine("interface_shuomingtubiao_0", button, {.loops = true});
    button->onClick([this, seenKey, page](Ref* sender) {
        playClick();
        KeyValueStore::getInstance()->setBool(seenKey, true);
        static_cast<Node*>(sender)->removeAllChildren();  // the animation
        addChild(ExplainLayer::create(page), rulesZ);
    });
}

void armyflaglayer::createDownUI() {
    const FlagBarLook& look = mode == ArmyMode::Arena ? arenaFlagBar : normalFlagBar;
    Node* bar = addLayout(this, look.layout);
    downShow(bar, {0, -108}, {0, 0});
    FlagStrip* strip =
        FlagStrip::create(bar, {look.width, 120}, flagId, [this](const std::string& id) { chooseFlag(id); });
    strip->setPosition(look.x, 0);
    bar->addChild(strip);
    flags = strip;
    bar->setVisible(!strip->isEmpty());
}

Node* armyflaglayer::createLeftUI() {
    Node* root = addLayout(this, "junqizuo.csb");
    Lamp* light = Lamp::create(find(root, "Image_DL"));
    addChild(light, 1);
    lamp = light;
    addTabs(root);
    Node* rankPlace = find(root, "FileNode_1");
    if (mode == ArmyMode::Ladder && rankPlace) {
        rankButton = bindAction(addLayout(rankPlace, "tiantizuo.csb"), "btn_PHB", ShowRanking);
    }
    return root;
}

// Adds the tabs of the player's teams. There are none if a challenge room prescribes cards.
void armyflaglayer::addTabs(Node* root) {
    auto* game = CGameData::getInstance();
    for (size_t slot = 0; slot < TeamSlots::count; ++slot) {
        if (isSlotLocked(slot)) return;
    }
    const auto& levels = game->getTeamLv;  // the level at which each team opens
    for (int number = 0; number < static_cast<int>(levels.size()); ++number) {
        const int level = levels[static_cast<size_t>(number)];
        const bool isOpen = game->myMaster->lv >= level;
        Node* tab = addLayout(root, "biandui.csb");
        tab->setPosition(0, highestTab - tabStep * static_cast<float>(number));
        // "Team %d" and "Opens at Lv. %d". Translations may repeat the number, so it is passed twice.
        setText(tab, "Text_YY", format(textOf("key515"), number + 1, number + 1));
        setText(tab, "Text_JS", format(textOf("key516"), level, level));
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
