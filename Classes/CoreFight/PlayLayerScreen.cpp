#include <cstdlib>
#include <map>
#include <numeric>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "Parse/CGameData.h"
#include "UI/ScreenTools.h"
#include "engine/base/Random.h"
#include "engine/draw/ClippingNode.h"
#include "engine/draw/ColorLayer.h"
#include "engine/render/FrameCache.h"
#include "engine/scene/Director.h"
#include "engine/scene/Physics.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"

// Builds the screen of a battle from its layouts.

namespace {

constexpr Vec2 screenCentre{667, 375};

// Heights on the screen, from back to front. The landscape and the board are both at `backZ`; the board is
// added later, so it is in front.
constexpr int backZ = 0, sceneryEffectsZ = 3, cardsZ = 4, effectsZ = 6, clockZ = 10;
constexpr int settingsZ = 100;  // in the card layer: above the cards, below the dark layer of a cast

// The city whose landscape is the background of the battle. Empty for the default picture of the layout.
std::string cityOfScenery() {
    const auto* game = CGameData::getInstance();
    switch (game->fightType) {
        case FightType::Conquest:
        case FightType::ChallengeRoom:
        case FightType::Replay: return game->currentCityId;
        case FightType::CityWar:
            return game->cityWarInfo && game->cityWarInfo->warMode == WarMode::Attack
                       ? game->cityWarInfo->opponent.capitalCity
                       : game->capitalCity;
        case FightType::Ladder:
        case FightType::Arena:
            if (game->cityNum < 1) return "0";
            // Any city. The two players of a duel can see different ones.
            return std::to_string(Random::arc4random() % static_cast<uint32_t>(game->cityNum));
        default: return "";
    }
}

void add(Node* parent, Node* child) {
    if (parent && child) parent->addChild(child);
}

}  // namespace

void PlayLayer::initLayer() {
    const auto addLayerAt = [this](int z) {
        Layer* layer = Layer::create();
        addChild(layer, z);
        return layer;
    };
    uiLayer = addLayerAt(backZ);            // the landscape and the frame of the board
    effectBottomLayer = addLayerAt(backZ);  // animations behind the cards
    cardLayer = addLayerAt(cardsZ);
    effectNode = addLayerAt(effectsZ);   // breaking gems, and the energy that flies to the cards
    effectLayer = addLayerAt(effectsZ);  // animations in front of the cards
    CGameData::getInstance()->battleEffectNode = effectLayer.get();
    ColorLayer* dim = ColorLayer::create({0, 0, 0, 255});
    dim->setVisible(false);
    cardLayer->addChild(dim);
    dimLayer = dim;
}

// Adds invisible walls: fragments bounce off the edges of the screen and off a floor just below it.
void PlayLayer::createPhysicsUI() {
    const PhysicsMaterial bouncing{0, 0.9f, 0};
    const Size screen = Director::getInstance()->getVisibleSize();
    Node* edge = Node::create();
    edge->setPhysicsBody(PhysicsBody::createEdgeBox(screen, bouncing, 0));
    edge->setPosition(screen.width / 2, screen.height / 2);
    edge->setVisible(false);
    addChild(edge);

    Node* ground = Node::create();
    constexpr float width = 2 * screenCentre.x, thickness = 100;
    PhysicsBody* floor =
        PhysicsBody::createBox({width, thickness}, bouncing, {screenCentre.x, -thickness / 2});
    floor->setDynamic(false);
    floor->setMass(100);
    ground->setPhysicsBody(floor);
    addChild(ground);
}

void PlayLayer::initSpriteSheet() {
    FrameCache::getInstance()->addSheet("sushi.plist");
}

void PlayLayer::createTableLayer() {
    Node* layout = Layouts::load("zhupan.csb");
    zhupanNode = layout;
    showScenery(find(layout, "Panel_zhupan"));
    addSettings(layout);
    if (isDuel()) addClocks(layout);

    Node* round = Layouts::load("HuiH.csb");
    roundLabel = find<BitmapText>(round, "fnt_HHS");
    if (roundLabel) roundLabel->setString("1");
    add(find(layout, "HuiH"), round);
    myTurnNode = find(layout, "MyTurn");
    uiLayer->addChild(layout);
    readSlots(layout);
    addBoard();
}

void PlayLayer::showScenery(Node* panel) {
    boardImage = find<ImageView>(panel, "Image_ZP");
    const std::string city = cityOfScenery();
    if (city.empty()) return;
    if (auto* far = find<ImageView>(panel, "Image_ZPBG")) far->setPicture("pic_bg" + city + "_1.jpg");
    if (auto* table = find<ImageView>(panel, "Image_ZPBG_0")) table->setPicture("pic_bg" + city + "_2.jpg");
    initBgEffect(city);
}

// Adds the settings button, with which the player can leave. Lessons have none.
void PlayLayer::addSettings(Node* layout) {
    if (!isDuel() && isNoviceBattle()) return;
    Node* corner = find(layout, "pvp_set");
    if (!corner) return;
    Node* settings = Layouts::load("Set.csb");
    settings->setPosition(corner->getPosition());
    cardLayer->addChild(settings, settingsZ);  // above the enemy's cards, which can grow into this corner
    settingButton = find<Button>(settings, "btn_SZ");
    if (!settingButton) return;
    settingButton->setTouchEnabled(true);
    settingButton->onClick({this, &PlayLayer::SettingLayerShow});
    settingButton->setPressedActionEnabled(true);
}

// Adds the clocks of a duel. They are in front of an open card panel, so that the player always sees the
// time.
void PlayLayer::addClocks(Node* layout) {
    auto addClock = [this](const Node* side, WeakPtr<Node>& clock, WeakPtr<Text>& text,
                           WeakPtr<Node>& holder) {
        Node* loaded = Layouts::load("Time.csb");
        clock = loaded;
        text = find<Text>(loaded, "Text_WF");
        holder = find(loaded, "effect_node");
        if (side) loaded->setPosition(side->getPosition());
        addChild(loaded, clockZ);
    };
    addClock(find(layout, "our"), myTimeNode, myTimeText, myTimeHolder);
    addClock(find(layout, "enemy"), enemyTimeNode, enemyTimeText, enemyTimeHolder);
    timerEffect();
}

void PlayLayer::readSlots(Node* layout) {
    for (size_t slot = 0; slot < slotPositions.size(); ++slot) {
        Node* place = find(layout, "ProjectNode_" + std::to_string(slot + 1));
        slotPositions[slot] = place ? place->getPosition() : Vec2();
    }
    const auto enemySlots = slotPositions.begin() + Army::slots;
    myArmyCentre = std::accumulate(slotPositions.begin(), enemySlots, Vec2()) / Army::slots;
    enemyArmyCentre = std::accumulate(enemySlots, slotPositions.end(), Vec2()) / Army::slots;
}

// Creates the layer of the gems. It is clipped, because new gems fall from above the board.
void PlayLayer::addBoard() {
    constexpr Vec2 boardCorner{340, 42};
    constexpr float boardEdge = 646;
    ColorLayer* area = ColorLayer::create({0, 0, 0, 0}, boardEdge, boardEdge);  // invisible, only a shape
    boardPanel = area;
    ClippingNode* clip = ClippingNode::create(area);
    clip->setPosition(boardCorner);
    addChild(clip, backZ);
    clip->addChild(area, 1);
    Layer* gems = Layer::create();
    boardNode = gems;
    clip->addChild(gems, 2);
    boardOffset = boardCorner;
    CGameData::getInstance()->effectOffset = &boardOffset;  // until `freeBoard`
}

// Adds the animations of the city's landscape.
void PlayLayer::initBgEffect(const std::string& cityId) {
    static const std::map<std::string, std::vector<const char*>> scenery{
        {"0", {"interface_yjc_01_1", "interface_yjc_02_1", "interface_yjc_03_0"}},
        {"1", {"interface_src_01_0", "interface_src_02_1", "interface_src_03_0"}},
        {"2", {"interface_foresttablecloth"}},
        {"3",
         {"interface_fldgb_01_1", "interface_fldgb_02_1", "interface_fldgb_03_1", "interface_fldgb_04_1"}},
        {"4",
         {"interface_slmd_01_0", "interface_slmd_02_1", "interface_slmd_03_1", "interface_slmd_04_1",
          "interface_slmd_05_1", "interface_slmd_06_1", "interface_slmd_07_1", "interface_slmd_08_1"}},
    };
    auto found = scenery.find(cityId);
    if (found == scenery.end()) return;
    for (const char* name : found->second) {
        if (Spine* spine = CREATE_CARD_SPINE(name, this)) {
            spine->setPosition(screenCentre);
            spine->setLocalZOrder(sceneryEffectsZ);
            spine->playForever("animation");
        }
    }
}
