#pragma once

#include <functional>
#include <string>

#include "StateFixture.h"
#include "UI/ScreenTools.h"
#include "UI/UIBaseLayer.h"

// An empty screen of the game, with the real resource pack. There is no server.
class ScreenTest : public StateTest {
protected:
    ScreenTest();
    ~ScreenTest() override;

    // --- Looking
    // Returns the visible node with this name or text, or null.
    Node* shown(const std::string& nameOrText) const;

    // --- Waiting. Only game time passes, so the tests do not depend on the speed of the machine.
    static void wait(double seconds);
    static void waitOneFrame();
    // These fail after ten seconds.
    static void waitUntil(const std::function<bool()>& condition);
    void awaitShown(const std::string& nameOrText);
    void awaitHidden(const std::string& nameOrText);
    static void waitForAnimation();  // until a box or a screen has opened or closed

    // --- Touching. Each tap takes one frame.
    // Fails if no visible node has this name or text.
    void tap(const std::string& nameOrText);
    static void tap(Vec2 place);
    void tapAndWait(const std::string& nameOrText);  // also waits for the animation

    // Counts the calls of its two callbacks.
    struct Listener : Ref {
        void yes(Ref* sender) { ++yesses, last = sender; }
        void no(Ref* sender) { ++noes, last = sender; }
        int yesses = 0, noes = 0;
        WeakPtr<Ref> last;
    };

    RefPtr<Scene> scene;
    WeakPtr<UIBaseLayer> screen;
    Listener listener;

private:
    static void loadGame();
    void openEmptyScreen();
};
