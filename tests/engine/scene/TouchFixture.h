#pragma once

#include <cmath>

#include "SceneFixture.h"

namespace engine {

// Touches a scene and records which listeners are called.
class TouchTest : public SceneTest {
protected:
    enum TouchesBelow { Swallowed, LetThrough };

    // Adds a listener that claims all touches and records its events: "name began", "name ended".
    TouchListener* listen(Node* node, const std::string& name, TouchesBelow below = Swallowed) {
        auto* listener = TouchListener::create();
        const auto recorder = [this, name](const char* what) {
            return [this, name, what](Touch*, Event*) { events.push_back(name + what); };
        };
        listener->onTouchBegan = [this, name](Touch*, Event*) {
            events.push_back(name + " began");
            return true;
        };
        listener->onTouchMoved = recorder(" moved");
        listener->onTouchEnded = recorder(" ended");
        listener->onTouchCancelled = recorder(" cancelled");
        listener->setSwallowTouches(below == Swallowed);
        node->setName(name);
        node->addListener(listener);
        return listener;
    }

    void press(int finger = 0, Vec2 position = {}) {
        Input::touch(finger, TouchPhase::Began, position);
        frames(1);
    }
    void release(int finger = 0, Vec2 position = {}) {
        Input::touch(finger, TouchPhase::Ended, position);
        frames(1);
    }
    void tap(Vec2 position = {}) {
        press(0, position);
        release(0, position);
    }

    static void letPass(float seconds) { frames(static_cast<int>(std::lround(seconds * 60))); }
    // Prepares the next case of a table: empties the scene and waits, so that the next tap does not count as
    // a double tap.
    void startAgain() {
        scene->removeAllChildren();
        constexpr float longerThanADoubleTap = 0.7f;  // seconds
        letPass(longerThanADoubleTap);
        takeEvents();
    }
};

}  // namespace engine
