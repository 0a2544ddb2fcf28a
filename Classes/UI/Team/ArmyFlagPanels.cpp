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
#include "engine/draw/Sprite.h"
#include "engine/io/KeyValueStore.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

namespace {

constexpr Vec2 middle{0.5f, 0.5f};
constexpr float outsideLeft = -900, outsideRight = 1334;
constexpr float highestTab = 537, tabStep = 80;

Vec2 placeOf(Node* backdrop, const char* name) {
    Node* place = find(backdrop, name);
    return place ? place->getPosition() : Vec2();
}

void addSpine(const char* name, Node* parent) {
    Spine* spine = parent ? CREATE_CARD_SPINE(name, parent, middle) : nullptr;
    if (spine) spine->setAnimation(0, "animation", true);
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
    Node* panel = addLayout(this, "youbiankuang_0.csb", 4);
    playLayout(panel, "youbiankuang_0.csb");
    slotPanel = panel;
    for (size_t slot = 0; slot < slotCount; ++slot) {
        hints[slot] = {setText(panel, format("Text_%d_0", 11 * (slot + 1)), textOf("key785")),
                       find(panel, format("plus_%d", slot))};
        frames[slot] = find(panel, format("Image_ZW%d", slot + 1));
        if (Node* place = find(panel, format("ProjectNode_%d", slot + 1)))
            places[slot] = place->getPosition();
    }
}

void armyflaglayer::initPveCsb() {
    Node* backdrop = bgActNodeCreate("junqi.csb", true);
    addChild(backdrop);
    slotPanel->setPosition(placeOf(backdrop, "FileNode_zhong"));
    createTopUI();
    createDownUI();
    const Vec2 left = placeOf(backdrop, "FileNode_zuo"), right = placeOf(backdrop, "FileNode_you");
    leftShow(createLeftUI(), {outsideLeft, left.y}, left);

    Node* panel = addLayout(this, "junyou.csb");
    rightShow(panel, {outsideRight, right.y}, right);
    startButton = bindQuietClick(panel, "btn_KSZD", [this](Ref* sender) { httpButtonClickCallback(sender); });
    addSpine("interface_zdan_1", startButton.get());
    setText(panel, "Text_ZD1", textOf("key47"));

    auto* game = CGameData::getInstance();
    const bool isWar = game->fightType == FightType::CityWar;
    const std::string& cityId = isWar ? game->capitalCity : game->currentCityId;
    setPicture(panel, "Image_TT", format("tuteng_%s.png", cityId));
    if (const CurentCityData* city = game->getTargetIndexCurentCityData(cityId)) {
        setText(panel, "Text_CSMC", city->name);
    }
    const bool strikesBack = game->cityWarInfo && game->cityWarInfo->warMode == WarMode::FightBack;
    switch (game->fightType) {
        case FightType::ChallengeRoom: staminaCost = game->challengeStamina; break;
        case FightType::CityWar:
            staminaCost = strikesBack ? game->invadeDefenseStamina : game->invadeFightStamina;
            break;
        default: staminaCost = game->getCurrentConquerStamina(game->currentCityId, game->currentStage); break;
    }
    setText(panel, "Text_ZD2", std::to_string(staminaCost));
}

// --- The ladder

void armyflaglayer::initPvpRealTimeCsb() {
    Node* backdrop = bgActNodeCreate("junqi.csb", true);
    addChild(backdrop);
    slotPanel->setPosition(placeOf(backdrop, "FileNode_zhong"));
    createTopUI();
    createDownUI();
    const Vec2 left = placeOf(backdrop, "FileNode_zuo"), right = placeOf(backdrop, "FileNode_TTyou");
    leftShow(createLeftUI(), {outsideLeft, left.y}, left);

    Node* panel = addLayout(this, "tiantiyou.csb");
    rightShow(panel, {outsideRight, right.y}, right);
    staminaCost = CGameData::getInstance()->pvpStamina;
    setText(panel, "Text_2", std::to_string(staminaCost));
    setText(panel, "Text_ZD1", textOf("key47"));
    addStanding(panel);
    startButton = bindQuietClick(panel, "btn_KSZD", [this](Ref* sender) { httpButtonClickCallback(sender); });
    addSpine("interface_zdan_1", startButton.get());
}

void armyflaglayer::addStanding(Node* panel) {
    const auto* game = CGameData::getInstance();
    const Standing standing{game->ladderGrade, game->ladderLightStar, game->ladderShadeStar};
    setText(panel, "Text_LV", std::to_string(standing.grade));
    Node* badge = addLadderBadge(panel, standing);
    for (int i = 0; i < standing.lit && !standing.hasNumberBadge(); ++i) {
        Node* place = find(badge, format("Image_XJ%d", i));
        if (!place) continue;
        Sprite* star = Sprite::create("icon_xing02_1.png");
        star->setPosition(place->getContentSize().width / 2, place->getContentSize().height / 2);
        place->addChild(star);
    }
    if (Spine* light =
            CREATE_COMMON_SPINE("interface_ladderbadge_01", find(panel, "Node_Down"), true, middle)) {
        light->setAnimation(0, "animation", true);
    }
    if (Spine* light =
            CREATE_COMMON_SPINE("interface_ladderbadge_02", find(panel, "Node_Num"), true, middle)) {
        light->setPositionY(light->getPositionY() + 15);
        light->setAnimation(0, "animation", true);
    }
}

// --- The arena

void armyflaglayer::initPvpNonRealTimeCsb() {
    auto* game = CGameData::getInstance();
    flagId = game->arenaTeamIndex;
    getPvpArenaArm();
    Node* backdrop = bgActNodeCreate("junqi.csb", true);
    addChild(backdrop);
    slotPanel->setPosition(placeOf(backdrop, "FileNode_JJzhong"));
    createTopUI();
    createDownUI();

    const Vec2 right = placeOf(backdrop, "FileNode_JJyou");
    Node* panel = addLayout(this, "JJCYB.csb");
    rightShow(panel, {outsideRight, right.y}, right);
    setText(panel, "Text_CS", std::to_string(game->arenaWin));
    setShown(panel, "Image_SSZG1", game->arenaLose >= 1);
    setShown(panel, "Image_SSZG2", game->arenaLose >= 2);
    const bool againstPlayer = game->arenaSubMode == ArenaOpponent::Player;
    staminaCost = againstPlayer ? 0 : game->arenaFightStamina;
    setText(panel, "Text_XHTL", std::to_string(staminaCost));
    setText(panel, "Text_SL", textOf("key47"));
    setText(panel, "Text_SL1", textOf("key47"));
    setText(panel, "Text_QD", textOf("key517"));

    setShown(panel, againstPlayer ? "btn_KSZD" : "btn_KSZD1", false);
    auto bind = [this, panel](const char* name, int tag) {
        Widget* button = bindQuietClick(panel, name, [this](Ref* sender) { arenaBtncallback(sender); });
        if (button) button->setTag(tag);
        return button;
    };
    Node* fight = bind(againstPlayer ? "btn_KSZD1" : "btn_KSZD", ArenaFight);
    fightButton = fight;
    addSpine("interface_zdan_1", fight);
    Node* claim = bind("btn_LQJL", ArenaClaim);
    claimButton = claim;
    if (claim) claim->setVisible(isArenaRunOver());
    if (fight) fight->setVisible(!isArenaRunOver());
    if (giveUpButton) giveUpButton->setVisible(!isArenaRunOver());
}

// --- The panels at the top, at the bottom and on the left

void armyflaglayer::createTopUI() {
    Node* bar = addLayout(this, "junshang.csb");
    topShow(bar, {0, 846}, {0, 750}, true);
    showConditions(bar);
    staminaText = find<Text>(bar, "Text_TL");
    UpdeStaminaText(nullptr);
    bindClick(bar, "btn_TL", {static_cast<UIBaseLayer*>(this), &UIBaseLayer::addBntCallback}, BuyStamina);

    const bool isArena = mode == ArmyMode::Arena;
    Widget* back = bindQuietClick(bar, "btn_FH", [this, isArena](Ref* sender) {
        if (isArena) {
            arenaBtncallback(sender);
        } else {
            httpButtonClickCallback(sender);
        }
    });
    if (back) back->setTag(isArena ? int{ArenaBack} : int{Leave});
    setShown(bar, "btn_FQ", isArena);
    setShown(bar, "btn_SM", isArena);
    setShown(bar, "btn_SM0", mode == ArmyMode::Ladder);
    if (isArena) {
        Widget* giveUp = bindQuietClick(bar, "btn_FQ", [this](Ref* sender) { arenaBtncallback(sender); });
        if (giveUp) giveUp->setTag(ArenaGiveUp);
        giveUpButton = giveUp;
    }
    addHelp(find(bar, isArena ? "btn_SM" : "btn_SM0"), isArena ? "arenaSM" : "pvpSM");
}

// Sets up the button that opens the rules. It is animated until the player has read them for the first time.
void armyflaglayer::addHelp(Node* node, const char* seenKey) {
    auto* button = dynamic_cast<Widget*>(node);
    if (!button || !button->isVisible()) return;
    if (!KeyValueStore::getInstance()->getBool(seenKey, false)) {
        addSpine("interface_shuomingtubiao_0", button);
    }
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
    downShow(bar, {0, -108}, {0, 0}, true);
    const Size window = isArena ? Size(1234, 120) : Size(1090, 120);
    FlagStrip* strip =
        FlagStrip::create(bar, window, flagId, [this](const std::string& id) { chooseFlag(id); });
    strip->setPosition(isArena ? 50.f : 180.f, 0);
    bar->addChild(strip);
    flags = strip;
    bar->setVisible(!strip->isEmpty());
}

Node* armyflaglayer::createLeftUI() {
    Node* root = addLayout(this, "junqizuo.csb");
    rankHolder = find(root, "FileNode_1");
    Lamp* light = Lamp::create(find(root, "Image_DL"));
    addChild(light, 1);
    lamp = light;
    addTabs(root);
    if (mode == ArmyMode::Ladder && rankHolder) {
        Node* ranking = addLayout(rankHolder, "tiantizuo.csb");
        rankButton =
            bindQuietClick(ranking, "btn_PHB", [this](Ref* sender) { httpButtonClickCallback(sender); });
    }
    return root;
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
