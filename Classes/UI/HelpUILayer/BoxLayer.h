#pragma once

#include <functional>
#include <string>

#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Layer.h"

// The base class of message boxes: a layout with buttons above the darkened screen. The box blocks all
// touches below it. After a click on a button, the box first closes and then calls the button's callback.
class BoxLayer : public Layer {
public:
    // `ConfirmWithoutRemoving` only hides the box. The invisible box still blocks touches until the callback
    // removes it. `ConfirmInApps` does the same, for apps that use the game as a library.
    enum ButtonTag { Cancel = 0, Confirm = 1, ConfirmInApps = 2, ConfirmWithoutRemoving = 3 };

    void ADDUITarget(Callback callback);      // sets the callback for "OK"
    void ADDUIQuitTarget(Callback callback);  // sets the "cancel" callback; ignored without an "OK" callback
    void UICallbackTarget();                  // calls the "OK" callback
    void UICallQuitbackTarget();              // calls the "cancel" callback
    // Sets a function that is called when the box leaves the scene for any reason.
    void onLeave(std::function<void()> handler) { m_onLeave = std::move(handler); }

    void menuCallback(Ref* button);  // handles a click on a button according to its `ButtonTag`
    void cancel();                   // does the same as a click on "cancel"
    void onExit() override;

protected:
    TouchListener* openLayout(const std::string& file);  // returns the listener that blocks touches
    Button* bindButton(const std::string& name, int tag);
    void fadeAway(float seconds);

    WeakPtr<Node> m_csbNode;  // the layout; its anchor is in the middle of the screen
    WeakPtr<Node> m_dim;

private:
    void close(std::function<void()> done);

    Callback m_okCallback, m_quitCallback;
    std::function<void()> m_onLeave;  // see `onLeave`
    bool m_isClosing = false;
};
