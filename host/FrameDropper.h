#pragma once

// Decides which frames the window shows. Normally, showing a frame waits for the next refresh of the display.
// On some desktops, it blocks for about a second if the window is on another workspace, which would make a
// duel lag. After such a call, frames are dropped. Every ten seconds, one frame is shown to test whether the
// call still blocks. As soon as the player returns to the window, all frames are shown again.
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
