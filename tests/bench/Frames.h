#pragma once

#include <functional>

// Runs one frame of the game and waits until the graphics card has drawn it completely.
void drawFrame(float gameSeconds = 1.0f / 60);

// Measures the frames that `drawFrame` draws while `work` runs.
struct DrawnFrames {
    int count = 0;
    double seconds = 0, longestSeconds = 0;
};
DrawnFrames measureFrames(const std::function<void()>& work);

// Draws a simple screen to find out how many frames a second the game must reach: 60, or less on a slow
// machine.
double measureFrameRateGoal();

// Closes the screen and deletes all loaded files from memory, as if the game had just been started.
void unloadFiles();
