#pragma once

#include "Prelude.h"
#include "engine/scene/Node.h"

// Returns to the login screen in the next frame. The current screen is deleted then, so the function that
// asked for the return, which may belong to this screen, can finish first.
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
