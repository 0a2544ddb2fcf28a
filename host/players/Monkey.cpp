// A simulated player for stress tests. It acts at random, and looks for a way out if it is stuck on a screen.
#include "host/players/Monkey.h"

#include <iterator>

#include "CoreFight/PlayLayer.h"
#include "NetWork/WaittingLayer.h"
#include "SceneManager.h"
#include "SystemManager.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/base/Format.h"
#include "engine/base/Random.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Widget.h"
#include "host/Finger.h"
#include "host/Game.h"
#include "host/players/Pupil.h"

namespace {

constexpr const char* backButtonEnding = "_FH";              // the name of every back button ends with this
constexpr float longestOnScreen = 40;                        // seconds after which the player counts as stuck
constexpr float shortestPause = 0.05f, longestPause = 1.2f;  // seconds between two actions
constexpr int pauseFactorInBattles = 20;  // so that `CarelessPlayer` makes most touches in battles

int randomBelow(int count) {
    return static_cast<int>(Random::arc4random() % static_cast<unsigned>(count));
}

template <class List>
const auto& anyOf(const List& list) {
    return list[static_cast<size_t>(randomBelow(static_cast<int>(std::size(list))))];
}

// Returns true with a probability of 1 / n.
bool oneIn(int n) {
    return randomBelow(n) == 0;
}

// The seconds until the next action.
float randomPause() {
    const float share = static_cast<float>(randomBelow(100)) / 100;
    // The square makes short pauses more frequent than long ones.
    return shortestPause + (longestPause - shortestPause) * share * share;
}

float randomPauseBeforeSecondTap() {
    return 0.1f * static_cast<float>(1 + randomBelow(5));
}

Vec2 randomPosition() {
    const Size size = Director::getInstance()->getVisibleSize();
    return {static_cast<float>(randomBelow(static_cast<int>(size.width))),
            static_cast<float>(randomBelow(static_cast<int>(size.height)))};
}

void collectTouchable(Node* node, std::vector<Widget*>& found) {
    if (!node || !node->isVisible()) return;
    auto* widget = dynamic_cast<Widget*>(node);
    if (widget && widget->isTouchEnabled() && widget->isEnabled()) found.push_back(widget);
    for (Node* child : node->getChildren()) collectTouchable(child, found);
}

}  // namespace

void Monkey::act(float seconds) {
    auto* battle = dynamic_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
    const bool isGuided = MaskLayer::getInstance()->maskRoot.get();
    const bool isFighting = battle && !isGuided;
    if (isFighting) fighter.act(*battle, seconds);

    const int currentScreen = SceneManager::getInctanse()->m_curStage;
    secondsOnScreen = currentScreen == screen ? secondsOnScreen + seconds : 0;
    screen = currentScreen;

    secondsToNextAction -= seconds;
    if (secondsToNextAction > 0) return;
    const float pause = randomPause() * (isFighting ? pauseFactorInBattles : 1);
    chooseAction(isGuided);
    secondsToNextAction = secondTap ? randomPauseBeforeSecondTap() : pause;
}

void Monkey::chooseAction(bool isGuided) {
    if (secondTap) {
        const Vec2 position = *secondTap;
        secondTap.reset();
        return tap(position);
    }
    if (engine::Input::hasTextReader() && !oneIn(3)) return typeText();
    if (isGuided && !isErrorShown() && !oneIn(3)) return followGuide();
    // Of 40 actions, 1 is a phone call, 2 go back, 4 move a finger, 8 tap anywhere, and 25 tap a widget.
    const int choice = randomBelow(40);
    if (choice < 1) return receiveCall();
    if (choice < 3) return goBack();
    if (choice < 7) return moveFinger(randomBelow(static_cast<int>(std::size(fingers))));
    if (choice < 15) return tap(randomPosition());
    touchAnything();
}

bool Monkey::isErrorShown() {
    const WaittingLayer* overlay = SystemManager::getInstance()->waitOverlay.get();
    return overlay && overlay->isAsking();
}

void Monkey::goBack() {
    lastAction = "back";
    Input::key(KeyListener::backKey);
}

void Monkey::touchAnything() {
    Node* root = Director::getInstance()->getRunningScene();
    // Something on top of the screen may be blocking everything else, so sometimes only touch that. The last
    // child is on top.
    if (isStuck() && oneIn(2) && !root->getChildren().empty()) root = root->getChildren().back();
    std::vector<Widget*> widgets;
    collectTouchable(root, widgets);
    const bool wantsBackButton = isStuck() && oneIn(3);
    if (wantsBackButton) {
        std::erase_if(widgets,
                      [](const Widget* widget) { return !widget->getName().ends_with(backButtonEnding); });
    }
    if (widgets.empty()) return tap(randomPosition());
    const Widget* widget = anyOf(widgets);
    tap(middleOf(widget), widget->getName());
}

bool Monkey::isStuck() const {
    return secondsOnScreen > longestOnScreen;
}

void Monkey::followGuide() {
    const auto touch = Pupil::next();
    if (!touch) return;
    Finger::flick(*touch);
    lastAction = format("as the guide says, at %.0f %.0f", touch->from.x, touch->from.y);
}

void Monkey::typeText() {
    // A name, accents, an emoji, markup with a placeholder, two backspaces, spaces and the return key.
    constexpr const char* texts[] = {"Mara", "élan vital", "\xf0\x9f\x90\x89", "<b>%s</b>", "\b\b",
                                     "   ",  "\n"};
    const char* text = anyOf(texts);
    Input::text(text);
    lastAction = text;
}

void Monkey::receiveCall() {
    lastAction = "takes a call";
    Game::sleep();  // cancels all touches
    for (auto& finger : fingers) finger.isDown = false;
    Game::wake();
}

void Monkey::moveFinger(int index) {
    auto& finger = fingers[index];
    TouchPhase phase = TouchPhase::Began;
    if (finger.isDown) phase = oneIn(2) ? TouchPhase::Ended : TouchPhase::Moved;
    finger.position = randomPosition();
    finger.isDown = phase != TouchPhase::Ended;
    Input::touch(index, phase, finger.position);
    lastAction = format("finger %d at %.0f %.0f", index, finger.position.x, finger.position.y);
}

// `name` is the name of the button at this position.
void Monkey::tap(Vec2 position, const std::string& name) {
    const std::string place = format("at %.0f %.0f", position.x, position.y);
    lastAction = name.empty() ? place : name + " " + place;
    auto& firstFinger = fingers[0];  // `Finger` uses finger 0, too
    if (firstFinger.isDown) Input::touch(0, TouchPhase::Ended, firstFinger.position);
    firstFinger.isDown = false;
    Finger::flick({position, position});
    const bool tapsAgain = oneIn(8);
    if (tapsAgain) secondTap = position;
}
