#include "Platform/LayoutNode.h"

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "SystemManager.h"
#include "UI/NoviceGuide/MaskLayer.h"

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
    RequestData::getInstance()->isNoviceContinue = true;
    RequestData::getInstance()->isLoaded = false;
    SystemManager::getInstance()->clearSelf();
    SceneManager::getInctanse()->RunScece(Stage::Login2);
    closeLayout();
}

void LayoutNode::closeLayout() {
    unscheduleUpdate();
    armed = false;
    stage = 0;
    removeFromParent();
}
