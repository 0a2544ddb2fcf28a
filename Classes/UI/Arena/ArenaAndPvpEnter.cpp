// The entrance of the two arenas: two gates that swap places. A tap on the gate in front opens its arena.
//
// The two arenas have several names:
// - the arena: `normal`, `ArenaOpponent::Computer`, "pve", "JingJ"
// - the Elite Arena: `elite`, `ArenaOpponent::Player`, "pvp", "TianT"

#include "UI/Arena/ArenaAndPvpEnter.h"

#include <cmath>
#include <utility>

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
constexpr Color3B closedColour{96, 106, 140};

constexpr bool isElite(int arena) {
    return arena == ArenaOpponent::Player;
}

// Returns the rotation at which the arrow points at the small gate: to the left while the Elite Arena is in
// front, otherwise to the right. Without rotation, the arrow points down.
constexpr float arrowRotation(int arenaInFront) {
    return isElite(arenaInFront) ? 90 : -90;
}

// Stores which arena is in front. The entrance opens with it next time (`arenaEntranceTab`), and the screens
// of a run use it as the current arena (`arenaSubMode`).
void rememberArena(int arena) {
    auto* game = CGameData::getInstance();
    game->arenaEntranceTab = arena;
    game->arenaSubMode = arena;
}

// Returns the arena that is in front when the screen opens.
int firstArenaInFront(bool isEliteOpen) {
    if (!isEliteOpen) return ArenaOpponent::Computer;
    if (isGuideUnfinished("arena_pvp")) return ArenaOpponent::Player;  // the guide points at this gate
    return CGameData::getInstance()->arenaEntranceTab;                 // as on the last visit
}

Rect areaAt(Vec2 lowerLeftCorner, const Node* picture, float scale) {
    if (!picture) return {};
    const Size size = picture->getContentSize();
    return {lowerLeftCorner, {size.width * scale, size.height * scale}};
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
    addGround();
    addGates();
    Node* bar = addLayout(this, "JingJS.csb");
    bindClick(bar, "btn_FH", {this, &ArenaAndPvpEnter::menuCallback});
    dropTopBar(bar);
}

// The animation of the background has an opening, which plays once, and a loop.
void ArenaAndPvpEnter::addGround() {
    Node* ground = addLayout(this, groundFile);
    frontPlace = markedPosition(ground, "ProjectNode_1");
    arrow = find(find(ground, "Panel_tujian"), "Image_22");
    Timeline* motion = Layouts::timeline(groundFile);
    ground->runAction(motion);
    motion->play(0, lastOpeningFrame, false);
    constexpr float framesPerSecond = 60;
    ground->callAfter(lastOpeningFrame / framesPerSecond, [held = WeakPtr<Timeline>(motion)] {
        if (held) held->play(lastOpeningFrame, lastFrame, true);
    });
}

void ArenaAndPvpEnter::addGates() {
    isEliteOpen = !CGameData::getInstance()->isThisFlagClose("arena_pvp");
    const Gate elite = addGate(ArenaOpponent::Player, "TianT.csb", "ProjectNode_4");
    const Gate normal = addGate(ArenaOpponent::Computer, "JingJ.csb", "ProjectNode_2");
    describeGates(normal, elite);
    const bool isEliteInFront = isElite(firstArenaInFront(isEliteOpen));
    front = isEliteInFront ? elite : normal;
    side = isEliteInFront ? normal : elite;
    rememberArena(front.arena);
    placeGates();
}

void ArenaAndPvpEnter::describeGates(const Gate& normal, const Gate& elite) {
    setText(normal.panel, "Text_MS1", textOf("key805"));  // "Choose four cards and defeat as many teams ..."
    hide(normal.panel, "Image_S");

    setText(elite.panel, "Text_MS", textOf("key804"));   // "Finish a run in the Arena first."
    setText(elite.panel, "Text_MS1", textOf("key803"));  // "Choose four cards and duel other players."
    setShown(elite.panel, "Text_MS1", isEliteOpen);
    for (const char* part : {"Image_S", "Text_MS"}) setShown(elite.panel, part, !isEliteOpen);
    if (!isEliteOpen && elite.picture) elite.picture->setColor(closedColour);
}

void ArenaAndPvpEnter::placeGates() {
    if (arrow) arrow->setRotation(arrowRotation(front.arena));
    front.panel->setPosition(frontPlace);
    side.panel->setPosition(side.sidePlace);
    side.panel->setScale(smallScale);
}

ArenaAndPvpEnter::Gate ArenaAndPvpEnter::addGate(int arena, const char* file, const char* sidePlace) {
    Node* panel = addLayout(this, file);
    return {arena, panel, find(panel, "Image_DWBG"), markedPosition(this, sidePlace)};
}

void ArenaAndPvpEnter::onEnterTransitionDidFinish() {
    UIBaseLayer::onEnterTransitionDidFinish();
    TouchListener* listener = swallowTouches(this);
    listener->onTouchBegan = [this](Touch* touch, Event*) {
        touchStart = touch->getLocation();
        isSwipe = false;
        return true;
    };
    listener->onTouchMoved = [this](Touch* touch, Event*) { touchMoved(touch->getLocation()); };
    listener->onTouchEnded = [this](Touch* touch, Event*) { touchEnded(touch->getLocation()); };
}

void ArenaAndPvpEnter::AcceptGuider(FunctionGuide* guider) {
    if (guider) guider->Init(this);
}

// --- Swapping the gates

bool ArenaAndPvpEnter::isSwapping() const {
    return front.panel->isBusy();
}

// Brings the gate at the side to the front, unless its arena is closed.
void ArenaAndPvpEnter::swapGates() {
    const bool isSideClosed = isElite(side.arena) && !isEliteOpen;
    if (isSideClosed) return;
    std::swap(front, side);
    rememberArena(front.arena);
    if (arrow) arrow->runAction(turnTo(swapSeconds, arrowRotation(front.arena)));
    front.panel->runAction(moveTo(swapSeconds, frontPlace));
    front.panel->runAction(scaleTo(swapSeconds, 1));
    side.panel->runAction(moveTo(swapSeconds, side.sidePlace));
    side.panel->runAction(scaleTo(swapSeconds, smallScale));
}

// --- Touches

void ArenaAndPvpEnter::touchMoved(Vec2 place) {
    // The guides to the arenas point at the gate in front, so swipes must not swap the gates.
    const bool canSwipe = !isCurrentGuide("arena_pve") && !isCurrentGuide("arena_pvp");
    if (canSwipe && std::abs(place.x - touchStart.x) > swipeDistance) isSwipe = true;
}

void ArenaAndPvpEnter::touchEnded(Vec2 place) {
    if (isSwapping() || m_isExiting) return;
    if (!isSwipe) return tap(place);
    // The gates follow the finger, so a swipe to the left can only bring a gate from the right to the front.
    const bool isSideGateOnTheRight = isElite(side.arena);
    const bool isToTheLeft = place.x < touchStart.x;
    if (isToTheLeft == isSideGateOnTheRight) swapGates();
}

void ArenaAndPvpEnter::tap(Vec2 place) {
    if (areaAt(frontPlace, front.picture, 1).contains(place)) {
        exitLayer({this, &ArenaAndPvpEnter::openArena});
    } else if (areaAt(side.sidePlace, side.picture, smallScale).contains(place)) {
        swapGates();
    }
}

// --- Leaving

void ArenaAndPvpEnter::menuCallback(Ref*) {
    exitLayer({this, &ArenaAndPvpEnter::exitCb});
}

void ArenaAndPvpEnter::exitCb(Ref*) {
    SceneManager::getInctanse()->RunScece(Stage::Hub);
}

// Asks the server for the player's run. The reply opens the next screen of the run.
void ArenaAndPvpEnter::openArena(Ref*) {
    const bool hasGuide = isCurrentGuide(isElite(front.arena) ? "arena_pvp" : "arena_pve");
    if (hasGuide) MaskLayer::getInstance()->MaskCallbackTarget();  // starts the guide's next step
    RequestData::getInstance()->send_checkArena(ArenaOpponent::arenaKind(front.arena));
}
