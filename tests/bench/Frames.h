#pragma once

// Lets so much time pass and draws what is there then, to its last pixel.
void drawFrame(float seconds = 1.0f / 60);

// What the frames took that were drawn since this was last asked.
struct DrawnFrames {
    int count = 0;
    double seconds = 0, longest = 0;
};
DrawnFrames takeDrawnFrames();

// Frames a second of a screen that only fills itself, six times over: what this machine can draw at all.
double plainFrames();

// Leaves the screen and all that was read for it, as when the game has just been started.
void forgetFiles();
