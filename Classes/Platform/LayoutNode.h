#pragma once

#include "Prelude.h"
#include "engine/scene/Node.h"

// Brings the player back to the login screen in the next frame, not inside whatever call asked for it.
class LayoutNode : public Node {
public:
    static constexpr int reloginTag = 99999;

    static LayoutNode* create();
    void buildLayout(int fromStage);
    void update(float) override;
    void onExit() override;
    void closeLayout();

private:
    bool armed = false;
    int stage = 0;
};
