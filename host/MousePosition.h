#pragma once

#include <SDL.h>

#include "engine/base/Geometry.h"

// SDL measures the positions of the mouse and of text fields from the upper left corner of the window. On
// some displays, its unit is larger than a pixel. These functions convert such a position to a point on the
// game's screen, and back.
engine::Vec2 pointAt(SDL_Point mousePosition, SDL_Window* window);
SDL_Point mousePositionAt(engine::Vec2 point, SDL_Window* window);
