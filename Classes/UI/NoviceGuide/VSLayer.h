#pragma once

#include "Prelude.h"
#include "engine/scene/Layer.h"

// The short scene before a scripted battle: the player's hero faces the enemy, and then the battle is loaded.
class VSLayer : public Layer {
public:
    static VSLayer* create();
    bool init() override;
};
