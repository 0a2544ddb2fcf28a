// Calls to the app's Java part, which logs in with Facebook and opens the browser. Without a Java part, they
// do nothing. Also returns the player to the login screen after a change of the language.
#include "Platform/PlatformTools.h"

#include "Platform/JavaSide.h"
#include "Platform/LayoutNode.h"
#include "SceneManager.h"
#include "Updater/InstalledResources.h"
#include "engine/base/Log.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

PlatformTools* PlatformTools::getInstance() {
    static PlatformTools tools;
    return &tools;
}

// --- Facebook, for players who use it to log in

void PlatformTools::initSDK() {
    if (platform == "facebook") java::call(java::facebook, "initSDK", {platform});
}

void PlatformTools::loginSDK() {
    if (platform == "facebook") java::call(java::facebook, "LoginSdk");
}

void PlatformTools::logOutSDK() {
    if (platform == "facebook") java::call(java::facebook, "ExitSdk");
}

// --- Web pages

void PlatformTools::jumpBrowser(const std::string& url) {
    if (!java::hasMethod(java::activity, "jumpBrower", 1)) return;
    log("call static method");
    java::call(java::activity, "jumpBrower", {url});
}

// Does nothing, because the server only asks for this on iOS ("open_iTunes").
void PlatformTools::jumpAppStore(const std::string&) {}

// --- The return to the login screen

// The updater then downloads the texts in the new language.
void PlatformTools::changeLanguage(const std::string& language) {
    InstalledResources::chooseLanguage(language);
    compelToLoad();
}

// Adds a `LayoutNode` to the current scene, which opens the login screen in the next frame.
void PlatformTools::compelToLoad() {
    Scene* scene = Director::getInstance()->getRunningScene();
    if (!scene) return;
    auto* node = dynamic_cast<LayoutNode*>(scene->getChildByTag(LayoutNode::reloginTag));
    if (!node) {
        node = LayoutNode::create();
        scene->addChild(node, 0, LayoutNode::reloginTag);
    }
    node->buildLayout(SceneManager::getInctanse()->m_lastStage);
}
