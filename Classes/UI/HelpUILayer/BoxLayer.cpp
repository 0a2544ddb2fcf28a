// The base class of message boxes: darkens the screen, opens a layout with buttons, and runs a callback when
// the player has chosen one of them.

#include "UI/HelpUILayer/BoxLayer.h"

#include <utility>

#include "UI/ScreenTools.h"
#include "engine/draw/ColorLayer.h"
#include "engine/scene/Actions.h"
#include "engine/ui/Button.h"

// Darkens the screen and adds the layout. Returns the listener that stops touches from reaching anything
// behind the box, so that a derived class can change how it reacts.
TouchListener* BoxLayer::openLayout(const std::string& file) {
    constexpr Vec2 centre{667, 375};
    constexpr int dimness = 100;
    auto* dim = ColorLayer::create({0, 0, 0, 0});
    dim->runAction(fadeTo(0.15f, dimness));
    addChild(dim);
    m_dim = dim;

    m_csbNode = addLayout(this, file);
    m_csbNode->setAnchorPoint({0.5f, 0.5f});
    m_csbNode->setPosition(centre);
    return swallowTouches(this);
}

Button* BoxLayer::bindButton(const std::string& name, int tag) {
    auto* button = dynamic_cast<Button*>(bindClick(m_csbNode, name, {this, &BoxLayer::menuCallback}, tag));
    if (button) button->setPressedActionEnabled(true);
    return button;
}

// --- The callbacks. A callback that has been set can be replaced, but not removed.

void BoxLayer::ADDUITarget(Callback callback) {
    if (callback) m_okCallback = callback;
}

void BoxLayer::ADDUIQuitTarget(Callback callback) {
    if (callback) m_quitCallback = callback;
}

void BoxLayer::UICallbackTarget() {
    m_okCallback(this);
}

void BoxLayer::UICallQuitbackTarget() {
    // A box without an "OK" callback only shows a message, so its "cancel" callback does not run.
    if (m_okCallback) m_quitCallback(this);
}

// --- Closing

void BoxLayer::menuCallback(Ref* button) {
    switch (static_cast<Node*>(button)->getTag()) {
        case Cancel: return cancel();
        case Confirm:
            return close([this] {
                UICallbackTarget();
                removeFromParent();
            });
        case ConfirmInApps:
        case ConfirmWithoutRemoving:
            return close([this] { UICallbackTarget(); });  // the callback removes the box
        default: return;
    }
}

void BoxLayer::cancel() {
    close([this] {
        UICallQuitbackTarget();
        removeFromParent();
    });
}

// Plays the closing animation and then calls `done`. Until then, further clicks are ignored.
void BoxLayer::close(std::function<void()> done) {
    if (m_isClosing) return;
    m_isClosing = true;
    m_dim->runAction(sequence(wait(0.2f), fadeOut(0.1f)));
    closeBox(m_csbNode, [this, done = std::move(done)] {
        RefPtr<BoxLayer> alive(this);  // the callback may remove the box
        done();
    });
}

// Fades out a box that closes without an answer. The caller has to remove it afterwards.
void BoxLayer::fadeAway(float seconds) {
    m_dim->runAction(fadeOut(seconds));
    for (Node* child : m_csbNode->getChildren()) child->runAction(fadeOut(seconds));
}

void BoxLayer::onExit() {
    Layer::onExit();
    const auto handler = std::exchange(m_onLeave, nullptr);
    if (handler) handler();
}
