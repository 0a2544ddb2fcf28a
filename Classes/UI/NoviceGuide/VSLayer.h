#pragma once

#include "Prelude.h"
#include "engine/scene/Layer.h"

// The player's hero faces the enemy of a scripted battle for a moment; then the battle is loaded.
class VSLayer : public Layer {
public:
    static VSLayer* create();
    bool init() override;
};
