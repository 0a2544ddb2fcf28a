#pragma once

// Drops frames while showing them would block the game. On some desktops, showing a frame takes about a
// second if the window is on another workspace, which would make a duel lag. While frames are dropped, one is
// shown every ten seconds to test whether it still blocks. All frames are shown again as soon as the player
// returns to the window.
//
// All times are in milliseconds.
class FrameDropper {
public:
    bool mayShow(bool hasFocus, unsigned now) const { return hasFocus || now >= dropUntil; }
    // Must be called after a frame has been shown.
    void noteShown(unsigned start, unsigned end) {
        constexpr unsigned longestCall = 250, testInterval = 10000;
        dropUntil = end - start > longestCall ? end + testInterval : 0;
    }

private:
    unsigned dropUntil = 0;
};
