#include "host/players/Monkey.h"

#include <utility>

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

constexpr const char* backButton = "_FH";
constexpr float boredAfter = 40;
constexpr float hastyRest = 0.1f;  // and up to five times as long, before a second tap
constexpr float shortestRest = 0.05f, longestRest = 1.2f;  // seconds

int chance(int count) {
    return static_cast<int>(Random::arc4random() % static_cast<unsigned>(count));
}

Vec2 anywhere() {
    const Size size = Director::getInstance()->getVisibleSize();
    return {static_cast<float>(chance(static_cast<int>(size.width))),
            static_cast<float>(chance(static_cast<int>(size.height)))};
}

void collect(Node* node, std::vector<Widget*>& found) {
    if (!node || !node->isVisible()) return;
    auto* widget = dynamic_cast<Widget*>(node);
    if (widget && widget->isTouchEnabled() && widget->isEnabled()) found.push_back(widget);
    for (Node* child : node->getChildren()) collect(child, found);
}

}  // namespace

void Monkey::act(float seconds) {
    auto* battle = dynamic_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
    const bool isGuided = MaskLayer::getInstance()->maskRoot.get();
    if (battle && !isGuided) fighter.act(*battle, seconds);
    const int now = SceneManager::getInctanse()->m_curStage;
    onScreen = std::exchange(screen, now) == now ? onScreen + seconds : 0;
    rest -= seconds;
    if (rest > 0) return;
    if (const auto place = std::exchange(again, std::nullopt)) return tap(*place);
    const float hurry = static_cast<float>(chance(100)) / 100;
    rest = (shortestRest + (longestRest - shortestRest) * hurry * hurry) * (battle && !isGuided ? 20 : 1);
    if (engine::Input::hasTextReader() && chance(3) > 0) return write();
    if (isGuided && !isAsked() && chance(3) > 0) return followGuide();
    const int wish = chance(40);
    if (wish < 1) return takeCall();
    if (wish < 3) return goBack();
    if (wish < 7) return moveFinger(chance(static_cast<int>(std::size(fingers))));
    if (wish < 15) return tap(anywhere());
    touchAnything();
}

bool Monkey::isAsked() {
    const WaittingLayer* cover = SystemManager::getInstance()->waitOverlay.get();
    return cover && cover->isAsking();
}

void Monkey::goBack() {
    deed = "back";
    Input::key(KeyListener::backKey);
}

void Monkey::touchAnything() {
    std::vector<Widget*> widgets;
    Node* root = Director::getInstance()->getRunningScene();
    // In the end he sees what lies before all else.
    if (isBored() && chance(2) == 0 && !root->getChildren().empty()) root = root->getChildren().back();
    collect(root, widgets);
    if (isBored() && chance(3) == 0)
        std::erase_if(widgets, [](const Widget* one) { return !one->getName().ends_with(backButton); });
    if (widgets.empty()) return tap(anywhere());
    const Widget* one = widgets[static_cast<size_t>(chance(static_cast<int>(widgets.size())))];
    const std::string name = one->getName();
    tap(middleOf(one));
    deed = name + " " + deed;
}

bool Monkey::isBored() const {
    return onScreen > boredAfter;
}

void Monkey::followGuide() {
    const auto touch = Pupil::next();
    if (!touch) return;
    Finger::flick(*touch);
    deed = format("as the guide says, at %.0f %.0f", touch->from.x, touch->from.y);
}

void Monkey::write() {
    constexpr const char* texts[] = {"Mara", "élan vital", "\xf0\x9f\x90\x89", "<b>%s</b>", "\b\b",
                                     "   ",  "\n"};
    deed = texts[chance(std::size(texts))];
    Input::text(deed);
}

void Monkey::takeCall() {
    deed = "takes a call";
    for (bool& one : isDown) one = false;
    Game::sleep();
    Game::wake();
}

void Monkey::moveFinger(int finger) {
    const bool lifts = isDown[finger] && chance(2) == 0;
    const TouchPhase phase = lifts            ? TouchPhase::Ended
                             : isDown[finger] ? TouchPhase::Moved
                                              : TouchPhase::Began;
    fingers[finger] = anywhere();
    isDown[finger] = !lifts;
    Input::touch(finger, phase, fingers[finger]);
    deed = format("finger %d at %.0f %.0f", finger, fingers[finger].x, fingers[finger].y);
}

void Monkey::tap(Vec2 place) {
    if (isDown[0]) Input::touch(0, TouchPhase::Ended, fingers[0]);
    isDown[0] = false;
    Finger::flick({place, place});
    deed = format("at %.0f %.0f", place.x, place.y);
    if (chance(8) > 0) return;
    again = place;
    rest = hastyRest * static_cast<float>(1 + chance(5));
}
