// Shows and removes the story dialogue and the overlays that all screens share.
#include "SystemManager.h"

#include "CoreFight/Guanka/GuankaManager.h"
#include "NetWork/WaittingLayer.h"
#include "SceneManager.h"
#include "UI/HelpUILayer/DialogueLayer.h"
#include "UI/Hub/StartLoading.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

SystemManager* SystemManager::getInstance() {
    static auto* manager = new SystemManager;
    return manager;
}

void SystemManager::AttachDialogue() {
    Scene* scene = Director::getInstance()->getRunningScene();
    if (dialogue || !scene) return;
    dialogue = DialogueLayer::create();
    scene->addChild(dialogue, 100);
}

void SystemManager::setTalkLayerListener(GuankaBase* script) {
    if (dialogue) dialogue->listener = script;
}

void SystemManager::SetDialogueVec(Vec2 position) {
    if (dialogue && dialogue->root) dialogue->root->setPosition(position);
}

void SystemManager::SetDialogueContent(TalkDialogue* row) {
    if (dialogue && row) dialogue->SetDialogueContent(row->text, row->cardId, row->side);
}

void SystemManager::DetachDialogue() {
    if (!dialogue) return;
    if (Layer* screen = SceneManager::getInctanse()->m_curLayer) screen->resume();
    dialogue->removeFromParent();
    dialogue = nullptr;
}

void SystemManager::UpDateLoadingUIShow() {
    Scene* scene = Director::getInstance()->getRunningScene();
    if (startLoading || !scene) return;
    startLoading = StartLoading::create();
    scene->addChild(startLoading, 1000);
}

void SystemManager::clearSelf() {
    auto remove = [](Node* overlay) {
        if (overlay) overlay->removeFromParent();
    };
    remove(settingsLayer);
    remove(waitOverlay);
    remove(startLoading);
    settingsLayer = nullptr;
    waitOverlay = nullptr;
    startLoading = nullptr;
}
