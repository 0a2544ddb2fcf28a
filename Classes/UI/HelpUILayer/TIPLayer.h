#pragma once

#include <functional>
#include <string>

#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Layer.h"

// The message box. Its type chooses the layout and the buttons.
//
// Nothing below it is touched while it exists. A callback comes when the box has closed, 0.3 s after the
// click; with `OkThatStays` it has to take the box away itself.
class TIPLayer : public Layer {
public:
    enum Type { Tip, CancelAndOk, Ok, OkThatStays, BuyStamina, NoDiamonds, Update };  // a tip goes by itself

    static TIPLayer* create(const std::string& text, int type);
    using Layer::init;
    bool init(const std::string& text, int type);

    void ADDUITarget(Callback callback);
    void ADDUIQuitTarget(Callback callback);  // for cancel; nobody is called without an OK target
    void UICallbackTarget();
    void UICallQuitbackTarget();
    // Called when the box leaves the scene, whatever took it away.
    void onLeave(std::function<void()> handler) { left = std::move(handler); }

    void setTextInfo(float megabytes);  // the size of the update
    void menuCallback(Ref* sender);
    void onExit() override;

private:
    void showWords(const std::string& text);
    void showStaminaOffer();
    void layStripUnder(const std::string& text);
    void bindButton(const char* name, int tag, const char* titleKey);
    void close(std::function<void()> done);
    void fadeAway(float seconds);

    WeakPtr<Node> m_csbNode, m_dim;
    int m_tipType = Tip;
    bool m_isClosing = false;
    Callback m_okCallback, m_quitCallback;
    WeakPtr<Text> m_priceText;
    std::function<void()> left;
};
