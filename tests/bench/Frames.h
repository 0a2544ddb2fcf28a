#pragma once

// Runs one frame of the game and waits until the graphics card has drawn it completely.
void drawFrame(float gameSeconds = 1.0f / 60);

// The frames that `drawFrame` has drawn since the last call of `takeDrawnFrames`, and how long that took.
struct DrawnFrames {
    int count = 0;
    double seconds = 0, longestSeconds = 0;
};
DrawnFrames takeDrawnFrames();

// Returns how many frames a second a screen must reach: 60, or less on a machine that is slow even with a
// simple screen.
double frameRateGoal();

// Closes the screen and deletes all loaded files from memory, as if the game had just been started.
void unloadFiles();
