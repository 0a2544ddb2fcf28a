// Waiting, and actions without a duration.
#include "engine/scene/Actions.h"
#include "engine/scene/Node.h"

namespace engine {
namespace {

// Only the duration matters: `update` leaves the node alone, and the reverse is an equally long
// wait.
class Wait : public ActionInterval {
public:
    explicit Wait(float seconds) { initWithDuration(seconds); }
    Action* clone() const override { return autoreleased(new Wait(duration)); }
    Action* reverse() const override { return clone(); }
    void update(float) override {}
};

class Call : public ActionInstant {
public:
    explicit Call(std::function<void(Node*)> function) : function(std::move(function)) {}
    // The copy gets its own `std::function`: state captured by value is duplicated, while captured
    // pointers still lead to the same objects.
    Action* clone() const override { return autoreleased(new Call(function)); }
    Action* reverse() const override { return clone(); }  // a call cannot be undone, so it is repeated
    void update(float) override {
        if (function) function(getTarget());
    }

private:
    std::function<void(Node*)> function;
};

class SetVisible : public ActionInstant {
public:
    explicit SetVisible(bool visible) : visible(visible) {}
    Action* clone() const override { return autoreleased(new SetVisible(visible)); }
    // Flips the flag instead of restoring the earlier state: a node that was already visible
    // before `show` ends up hidden by the reverse.
    Action* reverse() const override { return autoreleased(new SetVisible(!visible)); }
    void update(float) override { getTarget()->setVisible(visible); }

private:
    bool visible;
};

}  // namespace

ActionInterval* wait(float seconds) {
    return autoreleased(new Wait(seconds));
}

ActionInstant* call(std::function<void()> function) {
    // This lambda makes the outer function non-empty even when the inner one is empty, so the
    // check in `Call::update` cannot catch that case and a second one is needed.
    return autoreleased(new Call([function = std::move(function)](Node*) {
        if (function) function();
    }));
}

ActionInstant* callWithNode(std::function<void(Node*)> function) {
    return autoreleased(new Call(std::move(function)));
}

ActionInstant* call(const Callback& callback) {
    // An empty callback does nothing, so no check is necessary.
    return autoreleased(new Call([callback](Node* node) { callback(node); }));
}

ActionInstant* show() {
    return autoreleased(new SetVisible(true));
}

ActionInstant* hide() {
    return autoreleased(new SetVisible(false));
}

ActionInstant* removeSelf() {
    // The reverse removes the node again and does not add it back, because `Call` repeats its
    // function.
    return autoreleased(new Call([](Node* node) { node->removeFromParent(); }));
}

}  // namespace engine
