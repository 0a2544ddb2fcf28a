#pragma once

#include <functional>
#include <string>

#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Layer.h"

// The message box. Its type chooses the layout: 0 a tip that goes by itself, 1 cancel and OK, 2 OK, 3 an OK
// that leaves the box open, 4 buying stamina, 5 too few diamonds, 6 the offer of an update.
//
// Nothing below it is touched while it exists. A callback comes when the box has closed, 0.3 s after the
// click.
class TIPLayer : public Layer {
public:
    static TIPLayer* create(const std::string& text, int type);
    using Layer::init;
    bool init(const std::string& text, int type);

    void ADDUITarget(Callback callback);
    void ADDUIQuitTarget(Callback callback);
    void UICallbackTarget();
    void UICallQuitbackTarget();
    // Called when the box leaves the scene, whatever took it away.
    void onLeave(std::function<void()> handler) { left = std::move(handler); }

    void setTextInfo(float megabytes);  // the price line of type 6
    void menuCallback(Ref* sender);
    void onExit() override;

private:
    void bindButton(const char* name, int tag, const char* titleKey);
    void showStaminaOffer();
    void closeItself(const std::string& text);
    void close(std::function<void()> done);

    WeakPtr<Node> m_csbNode;
    int m_tipType = 0;
    bool m_isClosing = false;
    Callback m_okCallback, m_quitCallback;
    WeakPtr<Text> m_priceText;
    std::function<void()> left;
};
