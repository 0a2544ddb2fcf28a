/*
 * Gives a pop-up a message box and a child node that hears it close, then tells the opener,
 * removes the pop-up and runs the given end.
 */
#include "Pending/PlainPopup.h"

#include "UI/HelpUILayer/TIPLayer.h"

namespace {

// Hears the box of a plain pop-up, which is its parent.
class Ending : public Node {
public:
    void done(Ref*) {
        auto* popup = dynamic_cast<UIBaseLayer*>(getParent());
        if (!popup) return;
        // Without this hold, the removal could free the pop-up, and with it this child, before
        // `then` runs.
        const RefPtr<UIBaseLayer> held = popup;
        popup->UICallbackTarget();
        popup->removeFromParent();
        if (then) then();
    }

    std::function<void()> then;
};

}  // namespace

void showPlainly(UIBaseLayer* popup, const std::string& name, std::function<void()> end) {
    auto* ending = make<Ending>();
    ending->then = std::move(end);
    popup->addChild(ending);
    popup->CreateTIPLayer(name, {ending, &Ending::done}, TIPLayer::Ok, nullptr);
}
