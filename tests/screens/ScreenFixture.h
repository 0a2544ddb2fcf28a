#pragma once

#include <string>

#include "StateFixture.h"
#include "UI/ScreenTools.h"
#include "UI/UIBaseLayer.h"

// A screen of the game in the running scene, with the real resources, and a finger. No server answers.
class ScreenTest : public StateTest {
protected:
    ScreenTest();
    ~ScreenTest() override;

    static void seconds(double length);
    // The visible node of this name or text; null when there is none.
    Node* shown(const std::string& nameOrText) const;
    // Both fail the test when nothing like that is visible.
    void tap(const std::string& nameOrText);
    static void tap(Vec2 place);

    // Hears what it is called with.
    struct Listener : Ref {
        void yes(Ref* sender) { ++yesses, last = sender; }
        void no(Ref* sender) { ++noes, last = sender; }
        int yesses = 0, noes = 0;
        WeakPtr<Ref> last;
    };

    RefPtr<Scene> scene;
    WeakPtr<UIBaseLayer> screen;
    Listener listener;
};
