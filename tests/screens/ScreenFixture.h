#pragma once

#include "Pack.h"
#include "SilentLog.h"
#include "SimulatedUser.h"
#include "StateFixture.h"
#include "UI/ScreenTools.h"
#include "UI/UIBaseLayer.h"

// An empty screen of the game, with the real resource pack. There is no server, so requests fail. Faults of
// the resources, such as missing pictures, make the test fail.
class ScreenTest : public StateTest, protected SimulatedUser {
protected:
    ScreenTest();
    ~ScreenTest() override;

    // Counts the calls of its two callbacks.
    struct Listener : Ref {
        void yes(Ref* sender) { ++yesses, last = sender; }
        void no(Ref* sender) { ++noes, last = sender; }
        int yesses = 0, noes = 0;
        WeakPtr<Ref> last;
    };

private:
    void openEmptyScreen();

    const SilentLog log;
    const Pack pack;

protected:
    RefPtr<Scene> scene;
    WeakPtr<UIBaseLayer> screen;
    Listener listener;
};
