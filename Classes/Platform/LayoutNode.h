#pragma once

#include "Prelude.h"
#include "engine/scene/Node.h"

// Returns to the login screen in the next frame. Doing so at once would delete the current screen while one
// of its functions may still be running.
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
