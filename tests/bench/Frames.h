#pragma once

// Runs one frame of the game and waits until the graphics card has drawn it completely.
void drawFrame(float seconds = 1.0f / 60);

// The frames that were drawn since the last call of `takeDrawnFrames`, and how long that took.
struct DrawnFrames {
    int count = 0;
    double seconds = 0, longestSeconds = 0;
};
DrawnFrames takeDrawnFrames();

// Measures how fast this machine can draw at all: the frames per second of a screen that is filled six times.
double plainFramesPerSecond();

// Closes the screen and deletes all loaded files from memory, as if the game had just been started.
void unloadFiles();
