#pragma once

#include <string>

#include "StateFixture.h"
#include "UI/ScreenTools.h"
#include "UI/UIBaseLayer.h"

// An empty screen of the game, with the real resource pack. There is no server.
class ScreenTest : public StateTest {
protected:
    ScreenTest();
    ~ScreenTest() override;

    static void wait(double seconds);  // lets game time pass
    // Returns the visible node with this name or text, or null.
    Node* shown(const std::string& nameOrText) const;
    // The test fails if no visible node has this name or text.
    void tap(const std::string& nameOrText);
    static void tap(Vec2 place);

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
