#pragma once

// Runs one frame of the game and waits until the graphics card has drawn it completely.
void drawFrame(float gameSeconds = 1.0f / 60);

// The number of frames that `drawFrame` has drawn since the last call of `takeDrawnFrames`, and their
// duration.
struct DrawnFrames {
    int count = 0;
    double seconds = 0, longestSeconds = 0;
};
DrawnFrames takeDrawnFrames();

// Draws a simple screen to find out how many frames a second the game must reach: 60, or less on a slow
// machine.
double measureFrameRateGoal();

// Closes the screen and deletes all loaded files from memory, as if the game had just been started.
void unloadFiles();
