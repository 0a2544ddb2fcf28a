#pragma once

#include <functional>
#include <string>
#include <vector>

#include "SessionTest.h"

// Finds every button on a screen and in the boxes that these buttons open, and taps them. Each attempt uses a
// new player in the same state and with the same random numbers, so two attempts only differ in what the test
// does.
class ScreenExplorer : public SessionTest {
protected:
    // The buttons to tap one after the other. Each is an index into the list of all touchable nodes.
    using Taps = std::vector<size_t>;

    struct Snapshot {
        int stage;
        std::string player;   // as stored by the server
        std::string buttons;  // the names of everything that can be touched
        bool hasSentRequest;  // since the last button was reached
        Belongings owned;
    };

    // Calls `check` for every button, with the taps that lead to it and the state after tapping it once.
    void forEachButton(const std::function<void(const Taps& taps, const Snapshot& afterOneTap)>& check);

    // Starts over, taps all buttons except the last one, and returns the place of the last one.
    engine::Vec2 reachLastButton(const Taps& taps);
    Snapshot takeSnapshot();
    void expectState(const Snapshot& expected);

    static std::string touchableNames();
    static bool isFree(engine::Vec2 place);  // nothing reacts to a tap there
    // Return the first difference between two texts with some context, or "" if they are equal.
    static std::string difference(const std::string& one, const std::string& other);

    // These run fewer frames than `play`, because the tests wait several thousand times.
    static void wait(float seconds);
    static void waitWithoutReplies(float seconds);
    static constexpr float reactionSeconds = 2.6f;  // until everything that a tap causes has happened

    virtual int screen() const = 0;  // the screen to explore (`Stage`)

private:
    void startOver();
    std::vector<std::string> buttonsAfter(const Taps& opening);
    std::string recordOf(const std::string& uid);
};
