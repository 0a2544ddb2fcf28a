#pragma once

#include <functional>
#include <string>

#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Layer.h"

// What boxes with buttons share: a layout over the darkened screen, whom the buttons call, and how the box
// closes.
//
// Nothing below it is touched while it exists. A callback comes when the box has closed, 0.3 s after the
// click.
class BoxLayer : public Layer {
public:
    enum ButtonTag { Cancel = 0, Confirm = 1, ConfirmThatStays = 3 };

    void ADDUITarget(Callback callback);
    void ADDUIQuitTarget(Callback callback);  // for cancel; nobody is called without an OK target
    void UICallbackTarget();
    void UICallQuitbackTarget();
    // Called when the box leaves the scene, whatever took it away.
    void onLeave(std::function<void()> handler) { left = std::move(handler); }

    void menuCallback(Ref* sender);  // does what the button's tag says
    void cancel();                   // as its button does
    void onExit() override;

protected:
    TouchListener* openLayout(const std::string& file);  // who keeps touches from what lies below
    Button* bindButton(const std::string& name, int tag);
    void fadeAway(float seconds);

    WeakPtr<Node> m_csbNode;  // the layout, about the middle of the screen
    WeakPtr<Node> m_dim;

private:
    void close(std::function<void()> done);

    Callback m_okCallback, m_quitCallback;
    std::function<void()> left;
    bool m_isClosing = false;
};
