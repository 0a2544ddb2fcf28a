#pragma once

// Lets so much time pass and draws what is there then, to its last pixel.
void drawFrame(float seconds = 1.0f / 60);

// Frames a second of a screen that only fills itself, six times over: what this machine can draw at all.
double plainFrames();
