#pragma once

#include "Prelude.h"
#include "engine/scene/Layer.h"

// Tells the player that he needs a newer version of the app; its one button leads to where that is. It stays:
// there is nothing else to do in this app.
class NovatioNecessariaLayer : public Layer {
public:
    static NovatioNecessariaLayer* create(Callback callback);
    using Layer::init;
    bool init(Callback callback);
    void clickMenu(Ref* sender);

private:
    Callback m_callback;
};
