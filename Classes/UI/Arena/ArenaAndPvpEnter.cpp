#include "UI/Arena/ArenaAndPvpEnter.h"

#include <cmath>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Timeline.h"

namespace {

constexpr const char* groundFile = "JingJiJieM.csb";
constexpr float lastOpeningFrame = 55, lastFrame = 240;  // of the background's animation
constexpr float smallScale = 0.6f, swapSeconds = 0.5f, swipeDistance = 100;
constexpr int leave = 0;
constexpr Color3B closed{96, 106, 140};

// The arrow points down in the layout. This turns it towards the gate at the side.
constexpr float arrowRotation(int arenaInFront) {
    return arenaInFront == ArenaOpponent::Player ? 90 : -90;
}

Vec2 placeOf(Node* root, const char* anchor) {
    const Node* node = find(root, anchor);
    return node ? node->getPosition() : Vec2();
}

// Returns the area that a panel covers if its lower left corner is here.
Rect areaAt(Vec2 corner, const Node* ground, float scale) {
    if (!ground) return {};
    const Size size = ground->getContentSize();
    return {corner.x, corner.y, size.width * scale, size.height * scale};
}

}  // namespace

ArenaAndPvpEnter* ArenaAndPvpEnter::create() {
    return make<ArenaAndPvpEnter>();
}

bool ArenaAndPvpEnter::init() {
    if (!Layer::init()) return false;
    initCsb();
    return true;
}

void ArenaAndPvpEnter::initCsb() {
    Node* ground = addLayout(this, groundFile);
    centre = placeOf(ground, "ProjectNode_1");
    arrow = find(find(ground, "Panel_tujian"), "Image_22");
    Timeline* motion = Layouts::timeline(groundFile);
    ground->runAction(motion);
    motion->play(0, lastOpeningFrame, false);
    ground->runAction(sequence(wait(lastOpeningFrame / 60), call([held = WeakPtr<Timeline>(motion)] {
                                   if (held) held->play(lastOpeningFrame, lastFrame, true);
                               })));

    elite = addGate("TianT.csb", "ProjectNode_4");
    setText(elite.panel, "Text_MS", textOf("key804"));
    setText(elite.panel, "Text_MS1", textOf("key803"));
    normal = addGate("JingJ.csb", "ProjectNode_2");
    setText(normal.panel, "Text_MS1", textOf("key805"));
    setShown(normal.panel, "Image_S", false);

    auto* game = CGameData::getInstance();
    isEliteOpen = !game->isThisFlagClose("arena_pvp");
    if (isGuideWaiting("arena_pvp")) game->arenaEntranceTab = ArenaOpponent::Player;
    if (!isEliteOpen) game->arenaEntranceTab = ArenaOpponent::Computer;
    game->arenaSubMode = game->arenaEntranceTab;
    setShown(elite.panel, "Text_MS1", isEliteOpen);
    for (const char* part : {"Image_S", "Text_MS"}) setShown(elite.panel, part, !isEliteOpen);
    if (Node* view = isEliteOpen ? nullptr : find(elite.panel, "Image_DWBG")) view->setColor(closed);

    if (arrow) arrow->setRotation(arrowRotation(game->arenaSubMode));
    if (Node* front = gate(game->arenaSubMode).panel) front->setPosition(centre);
    if (Node* aside = gateAside().panel) {
        aside->setPosition(gateAside().aside);
        aside->setScale(smallScale);
    }

    Node* bar = addLayout(this, "JingJS.csb");
    bindClick(bar, "btn_FH", {this, &ArenaAndPvpEnter::menuCallback}, leave);
    topShow(bar, {0, 846}, {0, 750}, true);
}

ArenaAndPvpEnter::Gate ArenaAndPvpEnter::addGate(const char* file, const char* sidePlace) {
    Node* panel = addLayout(this, file);
    return {panel, find(panel, "Image_DWBG"), placeOf(this, sidePlace)};
}

void ArenaAndPvpEnter::onEnterTransitionDidFinish() {
    UIBaseLayer::onEnterTransitionDidFinish();
    listener = swallowTouches(this);
    listener->onTouchBegan = [this](Touch* touch, Event*) {
        touchStart = touch->getLocation();
        isSwipe = false;
        return true;
    };
    listener->onTouchMoved = [this](Touch* touch, Event*) { touchMoved(touch->getLocation()); };
    listener->onTouchEnded = [this](Touch* touch, Event*) { touchEnded(touch->getLocation()); };
}

void ArenaAndPvpEnter::onExit() {
    UIBaseLayer::onExit();
    removeListener(listener.get());
}

void ArenaAndPvpEnter::AcceptGuider(FunctionGuide* guider) {
    if (guider) guider->Init(this);
}

// --- The two gates

const ArenaAndPvpEnter::Gate& ArenaAndPvpEnter::gate(int arena) const {
    return arena == ArenaOpponent::Player ? elite : normal;
}

const ArenaAndPvpEnter::Gate& ArenaAndPvpEnter::gateAside() const {
    return CGameData::getInstance()->arenaEntranceTab == ArenaOpponent::Player ? normal : elite;
}

void ArenaAndPvpEnter::bringToFront(int arena) {
    auto* game = CGameData::getInstance();
    game->arenaEntranceTab = game->arenaSubMode = arena;
    if (arrow) arrow->runAction(turnTo(swapSeconds, arrowRotation(arena)));
    if (Node* front = gate(arena).panel) {
        front->runAction(moveTo(swapSeconds, centre));
        front->runAction(sequence(call([this] { isMoving = true; }), scaleTo(swapSeconds, 1),
                                  call([this] { isMoving = false; })));
    }
    if (Node* aside = gateAside().panel) {
        aside->runAction(moveTo(swapSeconds, gateAside().aside));
        aside->runAction(scaleTo(swapSeconds, smallScale));
    }
}

// --- Touches

void ArenaAndPvpEnter::touchMoved(Vec2 place) {
    if (std::abs(place.x - touchStart.x) > swipeDistance) isSwipe = true;
    if (isGuided("arena_pve") || isGuided("arena_pvp")) isSwipe = false;
}

void ArenaAndPvpEnter::touchEnded(Vec2 place) {
    if (isMoving || m_isExiting) return;
    if (isSwipe) return swipe(place.x < touchStart.x);
    tap(place);
}

void ArenaAndPvpEnter::swipe(bool toTheLeft) {
    const bool isEliteAside = gateAside().panel == elite.panel;
    if (isEliteAside && toTheLeft && isEliteOpen) bringToFront(ArenaOpponent::Player);
    if (!isEliteAside && !toTheLeft) bringToFront(ArenaOpponent::Computer);
}

void ArenaAndPvpEnter::tap(Vec2 place) {
    const bool isEliteAside = gateAside().panel == elite.panel;
    if (areaAt(centre, gateAside().ground, 1).contains(place)) {
        chosen = isEliteAside ? ArenaOpponent::Computer : ArenaOpponent::Player;
        exitLayer({this, &ArenaAndPvpEnter::exitCb});
    } else if (areaAt(gateAside().aside, gateAside().ground, smallScale).contains(place) &&
               (!isEliteAside || isEliteOpen)) {
        bringToFront(isEliteAside ? ArenaOpponent::Player : ArenaOpponent::Computer);
    }
}

// --- Leaving

void ArenaAndPvpEnter::menuCallback(Ref* sender) {
    chosen = static_cast<Node*>(sender)->getTag();
    if (chosen == leave) exitLayer({this, &ArenaAndPvpEnter::exitCb});
}

void ArenaAndPvpEnter::exitCb(Ref*) {
    if (chosen == leave) {
        SceneManager::getInctanse()->RunScece(Stage::Hub);
        return;
    }
    const bool isElite = chosen == ArenaOpponent::Player;
    if (isGuided(isElite ? "arena_pvp" : "arena_pve")) MaskLayer::getInstance()->MaskCallbackTarget();
    RequestData::getInstance()->send_checkArena(isElite ? "pvp" : "pve");
}
