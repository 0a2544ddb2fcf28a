#pragma once

#include <utility>
#include <vector>

#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"

namespace engine {

// A listener and its node. Both are kept alive.
template <class Listener>
struct Attached {
    RefPtr<Node> node;
    RefPtr<Listener> listener;

    bool isStillAttached() const { return node->getListeners().contains(listener); }
    bool isActive() const { return node->isRunning() && !node->isPaused() && isStillAttached(); }
    Event* createEvent() const { return autoreleased(new Event(node)); }
};

using AttachedTouchListener = Attached<TouchListener>;
using TouchListeners = std::vector<AttachedTouchListener>;  // starts with the node that is drawn on top

// Whether a tap at this position would do something. Without `isTappedAt`, a listener reacts to every tap.
inline bool reactsAt(const AttachedTouchListener& attached, Vec2 position) {
    return !attached.listener->isTappedAt || attached.listener->isTappedAt(position);
}

// Whether the listener stops taps at this position from reaching anything below it.
inline bool covers(const AttachedTouchListener& attached, Vec2 position) {
    return attached.listener->isSwallowTouches() && reactsAt(attached, position);
}

// Collects all listeners of a type in the running scene, starting with the node that is drawn on top.
template <class Listener>
class ListenerSearch {
public:
    static std::vector<Attached<Listener>> run() {
        ListenerSearch search;
        if (Node* scene = Director::getInstance()->getRunningScene()) search.visit(scene);
        return std::move(search.found);
    }

private:
    // Visits the nodes in reverse drawing order: first the children in front of the node, then the node
    // itself, then the children behind it.
    void visit(Node* node) {
        if (!node->isVisible()) return;
        const auto& children = node->getChildren();
        size_t i = children.size();
        addListenersOf(node, BeforeChildren);
        for (; i > 0 && children[i - 1]->getLocalZOrder() >= 0; --i) visit(children[i - 1]);
        addListenersOf(node, AfterChildren);
        for (; i > 0; --i) visit(children[i - 1]);
    }

    enum Order { BeforeChildren, AfterChildren };
    static Order orderOf(const TouchListener& listener) {
        return listener.comesBeforeChildren() ? BeforeChildren : AfterChildren;
    }
    static Order orderOf(const Ref&) { return AfterChildren; }

    void addListenersOf(Node* node, Order order) {
        for (Ref* entry : node->getListeners()) {
            auto* listener = dynamic_cast<Listener*>(entry);
            if (listener && orderOf(*listener) == order) found.push_back({node, listener});
        }
    }

    std::vector<Attached<Listener>> found;
};

}  // namespace engine
