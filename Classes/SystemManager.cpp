// Shows and removes the story dialogue and the overlays that all screens share. All of them belong to the
// running scene, which deletes them when the screen changes. The weak pointers here are null after that.
#include "SystemManager.h"

#include "CoreFight/Guanka/GuankaManager.h"
#include "NetWork/WaittingLayer.h"
#include "SceneManager.h"
#include "UI/HelpUILayer/DialogueLayer.h"
#include "UI/Hub/StartLoading.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

namespace {

constexpr int dialogueZ = 100, loadingZ = 1000;

template <class Overlay>
void remove(WeakPtr<Overlay>& overlay) {
    if (overlay) overlay->removeFromParent();
    overlay = nullptr;
}

}  // namespace

SystemManager* SystemManager::getInstance() {
    static auto* manager = new SystemManager;
    return manager;
}

// --- The story dialogue

void SystemManager::AttachDialogue() {
    Scene* scene = Director::getInstance()->getRunningScene();
    if (dialogue || !scene) return;
    dialogue = DialogueLayer::create();
    scene->addChild(dialogue, dialogueZ);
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
    Layer* screen = SceneManager::getInctanse()->m_curLayer;
    if (screen) screen->resume();  // `DialogueLayer` has paused it
    remove(dialogue);
}

// --- Overlays

// Shows the loading screen of the login above the current screen.
void SystemManager::UpDateLoadingUIShow() {
    Scene* scene = Director::getInstance()->getRunningScene();
    if (startLoading || !scene) return;
    startLoading = StartLoading::create();
    scene->addChild(startLoading, loadingZ);
}

// Removes the overlays before the return to the login screen. The dialogue is deleted with its scene.
void SystemManager::clearSelf() {
    remove(settingsLayer);
    remove(waitOverlay);
    remove(startLoading);
}
