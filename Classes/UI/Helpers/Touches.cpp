// Connects buttons to their handlers, and blocks touches below pop-ups. While a request is waiting for its
// reply, the buttons of the current screen do nothing.

#include "UI/Helpers/Touches.h"

#include <algorithm>
#include <vector>

#include "NetWork/WaittingLayer.h"
#include "SceneManager.h"
#include "SystemManager.h"
#include "UI/ScreenTools.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Button.h"

namespace {

std::vector<WeakPtr<Node>> blockers;  // the nodes that were passed to `swallowTouches`

// True while a request is waiting for its reply. An overlay then covers the current screen.
bool isRequestWaiting() {
    const Node* overlay = SystemManager::getInstance()->waitOverlay.get();
    return overlay && overlay->isVisible();
}

bool isOnCurrentScreen(const Node* button) {
    const Node* screen = SceneManager::getInctanse()->m_curLayer.get();
    const Node* ancestor = button;
    while (ancestor && ancestor != screen) ancestor = ancestor->getParent();
    return ancestor != nullptr;
}

// Wraps a click handler so that it does nothing below the overlay of a request. The overlay blocks new
// touches, but a second finger may already have been on another button.
std::function<void(Ref*)> unlessRequestWaits(std::function<void(Ref*)> handler) {
    return [handler = std::move(handler)](Ref* button) {
        const bool isBelowOverlay = isRequestWaiting() && isOnCurrentScreen(static_cast<Node*>(button));
        if (!isBelowOverlay) handler(button);
    };
}

}  // namespace

// --- Clicks

Widget* bindQuietClick(Node* root, const std::string& name, std::function<void(Ref*)> handler) {
    auto* widget = find<Widget>(root, name);
    if (!widget) return nullptr;
    widget->setTouchEnabled(true);
    widget->onClick(unlessRequestWaits(std::move(handler)));
    return widget;
}

Widget* bindClick(Node* root, const std::string& name, std::function<void(Ref*)> handler) {
    return bindQuietClick(root, name, [handler = std::move(handler)](Ref* sender) {
        playClick();
        handler(sender);
    });
}

Widget* bindClick(Node* root, const std::string& name, Callback handler, int tag) {
    Widget* widget = bindClick(root, name, [handler](Ref* sender) { handler(sender); });
    if (widget && tag != -1) widget->setTag(tag);
    return widget;
}

Widget* keepSize(Widget* button) {
    if (auto* growing = dynamic_cast<Button*>(button)) growing->setPressedActionEnabled(false);
    return button;
}

Button* addInvisibleButton(Node* parent, Rect area, std::function<void(Ref*)> handler, int z) {
    Button* button = Button::create("icon_jinbi_big.png");  // never visible, but a button needs a picture
    button->setOpacity(0);
    button->setContentSize(area.size);
    button->setPosition(area.origin + Vec2(area.size.width, area.size.height) / 2);
    button->onClick(unlessRequestWaits(std::move(handler)));
    parent->addChild(button, z);
    return button;
}

// --- Blocking touches

TouchListener* swallowTouches(Node* node) {
    Input::cancelTouches();  // a finger that is already down must not press a button below this node
    auto* listener = TouchListener::create();
    listener->setSwallowTouches(true);
    listener->onTouchBegan = [](Touch*, Event*) { return true; };
    node->addListener(listener);
    std::erase_if(blockers, [](const WeakPtr<Node>& blocker) { return !blocker; });
    blockers.emplace_back(node);
    return listener;
}

bool isUncovered(const Node* screen) {
    auto coversScreen = [screen](const WeakPtr<Node>& blocker) {
        return blocker && blocker.get() != screen && blocker->isRunning() && blocker->isShown();
    };
    return !isRequestWaiting() && std::ranges::none_of(blockers, coversScreen);
}
