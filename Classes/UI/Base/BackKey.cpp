// The part of `UIBaseLayer` for the back key of phones, which asks whether the player wants to quit the game.

#include "Parse/CGameData.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/ScreenTools.h"
#include "UI/UIBaseLayer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"

void UIBaseLayer::addKeyboard() {
    auto* listener = KeyListener::create();
    listener->onKeyReleased = [this](int keyCode, Event* event) { onKeyReleased(keyCode, event); };
    addListener(listener);
}

void UIBaseLayer::onKeyReleased(int keyCode, Event*) {
    // Escape closes the open message box, as usual on computers, but the back key does not.
    if (keyCode == KeyListener::escapeKey && m_leaveBox) return m_leaveBox->cancel();
    const bool isBack = keyCode == KeyListener::backKey || keyCode == KeyListener::escapeKey;
    if (isBack && !CGameData::getInstance()->exitDialogShown) askToQuit();
}

void UIBaseLayer::askToQuit() {
    auto* box = TIPLayer::create(textOf("key636"), TIPLayer::CancelAndOk);  // "Do you want to leave the ..."
    box->ADDUITarget({this, &UIBaseLayer::exitGame});
    box->ADDUIQuitTarget({this, &UIBaseLayer::quitExitGame});
    // The scene is the parent, so that the box also covers rewards and the overlay that waits for a reply.
    Director::getInstance()->getRunningScene()->addChild(box, messageBoxZ);
    m_leaveBox = box;

    CGameData::getInstance()->exitDialogShown = true;
    // If the screen changes, the box disappears without an answer. The back key must work again then.
    box->onLeave([] { CGameData::getInstance()->exitDialogShown = false; });
}

void UIBaseLayer::exitGame(Ref*) {
    Director::getInstance()->end();
}

void UIBaseLayer::quitExitGame(Ref*) {
    CGameData::getInstance()->exitDialogShown = false;
}
