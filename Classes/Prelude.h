#pragma once

// Included by nearly every header of the game: the engine's names without their prefix, reference counting
// and geometry.

#include "engine/Forward.h"
#include "engine/base/Callback.h"
#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

using namespace engine;
