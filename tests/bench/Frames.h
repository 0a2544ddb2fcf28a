#pragma once

// Draws a sixtieth of a second, to its last pixel.
void drawFrame();

// Frames a second of a screen that only fills itself, six times over: what this machine can draw at all.
double plainFrames();
