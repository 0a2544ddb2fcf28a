#pragma once

#include "Prelude.h"
#include "engine/scene/Node.h"

// Returns to the login screen in the next frame, not at once. This deletes the current screen, and the caller
// may be one of its functions, which has to finish first.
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
