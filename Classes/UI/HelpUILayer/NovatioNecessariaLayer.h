#pragma once

#include "Prelude.h"
#include "engine/scene/Layer.h"

// The message that the player needs a newer version of the app. Its only button opens the download. The
// message cannot be closed, because this version of the app does not work any more.
class NovatioNecessariaLayer : public Layer {
public:
    static NovatioNecessariaLayer* create(Callback callback);
    using Layer::init;
    bool init(Callback callback);
    void clickMenu(Ref* sender);

private:
    Callback m_callback;
};
