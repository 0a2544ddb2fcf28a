// Returns to the login screen in the next frame.
#include "Platform/LayoutNode.h"

#include "Parse/CGameData.h"
#include "Platform/PlatformTools.h"
#include "SceneManager.h"
#include "SystemManager.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/scene/Director.h"

LayoutNode* LayoutNode::create() {
    return make<LayoutNode>();
}

void LayoutNode::buildLayout(int fromStage) {
    armed = true;
    stage = fromStage;
    scheduleUpdate();
}

void LayoutNode::update(float) {
    if (!armed) return;
    CGameData::getInstance()->isNewPlayer = true;
    MaskLayer::getInstance()->DetachMaskLayer();
    SystemManager::getInstance()->clearSelf();
    SceneManager::getInctanse()->RunScece(Stage::Login2);
    closeLayout();
}

// If another screen replaces this one in the same frame, returns to the login screen from the new screen.
void LayoutNode::onExit() {
    Node::onExit();
    if (!armed) return;
    Director::getInstance()->runOnMainThread([] { PlatformTools::getInstance()->compelToLoad(); });
}

void LayoutNode::closeLayout() {
    unscheduleUpdate();
    armed = false;
    stage = 0;
    removeFromParent();
}
