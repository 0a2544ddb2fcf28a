#include "Platform/PlatformTools.h"

#include "Platform/JavaSide.h"
#include "Platform/LayoutNode.h"
#include "SceneManager.h"
#include "engine/base/Log.h"
#include "engine/io/KeyValueStore.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

PlatformTools* PlatformTools::getInstance() {
    static PlatformTools tools;
    return &tools;
}

void PlatformTools::initSDK() {
    if (platform == "facebook") java::call(java::facebook, "initSDK", "(Ljava/lang/String;)V", {"facebook"});
}

void PlatformTools::loginSDK() {
    if (platform == "facebook") java::call(java::facebook, "LoginSdk", "()V");
}

void PlatformTools::logOutSDK() {
    if (platform == "facebook") java::call(java::facebook, "ExitSdk", "()V");
}

void PlatformTools::jumpBrowser(const std::string& url) {
    JavaMethod open;
    if (!open.find(java::activity, "jumpBrower", "(Ljava/lang/String;)V")) return;
    log("call static method");
    open.call({url});
}

void PlatformTools::jumpAppStore(const std::string&) {}

void PlatformTools::changeLanguage(const std::string& language) {
    KeyValueStore::getInstance()->setString("language", language);
    KeyValueStore::getInstance()->setBool("isdown", false);
    compelToLoad();
}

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
