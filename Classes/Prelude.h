#pragma once

// What nearly every header of the game needs: the engine's names, counted references and small values.

#include "engine/Forward.h"
#include "engine/base/Callback.h"
#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

using namespace engine;
