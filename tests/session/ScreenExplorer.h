#pragma once

#include <functional>
#include <string>
#include <vector>

#include "SessionTest.h"

// Finds every button on a screen and in the boxes that these buttons open, and taps them.
//
// Before each attempt, the server and the game start over: a new player has the same belongings and gets the
// same random numbers. So two attempts only differ in what the test does.
class ScreenExplorer : public SessionTest {
protected:
    // The way to a button: the taps that open its box, and then the button itself. Each tap is an index into
    // the list of everything that can be touched at this moment.
    using Taps = std::vector<size_t>;

    struct Snapshot {
        int stage;
        std::string player;   // as stored by the server
        std::string buttons;  // the names of everything that can be touched
        bool hasSentRequest;  // since `tapAllButLast`
        Belongings owned;
    };

    // Calls `check` for every button, with the taps that lead to it and the state after tapping it once.
    void forEachButton(const std::function<void(const Taps& taps, const Snapshot& afterOneTap)>& check);

    // Starts over and taps all buttons except the last one. Returns the place of the last one.
    engine::Vec2 tapAllButLast(const Taps& taps);
    Snapshot takeSnapshot();
    // Ignores the buttons, because an error message can close a box.
    void expectSameStageAndPlayer(const Snapshot& expected);

    static std::string touchableNames();
    static bool isFree(engine::Vec2 place);  // nothing reacts to a tap there
    // Returns the first difference between two texts with some context, or "" if they are equal.
    static std::string difference(const std::string& one, const std::string& other);

    // Like `play` and `playWithoutReplies`, but with fewer frames for each second, because these tests wait
    // several thousand times.
    static void wait(float seconds);
    static void waitWithoutReplies(float seconds);
    static constexpr float entrySeconds = 1.5f;     // until everything on a new screen can be touched
    static constexpr float reactionSeconds = 2.6f;  // the longest effect of a tap

    virtual int screen() const = 0;  // the screen to explore (`Stage`)

private:
    void startOver();
    std::vector<std::string> buttonsAfter(const Taps& taps);  // starts over
    void tapAll(const Taps& taps);
    std::string comparableRecord();
};
