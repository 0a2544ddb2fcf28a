// The fixture for tests of single screens.
#include "ScreenFixture.h"

#include "NetWork/NetworkManager.h"
#include "SceneManager.h"
#include "Tools/LocalMultiLanguage.h"
#include "Tools/MultiLanguageTools.h"
#include "Tools/Settings.h"
#include "engine/scene/Scene.h"

ScreenTest::ScreenTest() {
    MultiLanguageTools::getInstance()->readFromFile();
    LocalMultiLanguage::getInstance()->readFromFile();
    Settings::current().gameServer = "http://127.0.0.1:1/";  // no server listens on this port
    openEmptyScreen();
}

void ScreenTest::openEmptyScreen() {
    SceneManager::getInctanse();  // creating it runs a scene of its own
    scene = Scene::create();
    Director::getInstance()->replaceScene(scene);
    playFrame();  // the scene is replaced in the next frame
    auto* layer = make<UIBaseLayer>();
    layer->addKeyboard();
    scene->addChild(layer);
    screen = layer;
    SceneManager::getInctanse()->m_curLayer = layer;
}

ScreenTest::~ScreenTest() {
    NetworkManager::getInstance()->forgetRequests();
    settle();
    // Deleting the screen can cause more faults, so the check comes last.
    scene = nullptr;
    Director::getInstance()->reset();
    for (const auto& fault : Faults::list())
        ADD_FAILURE() << fault.kind << " " << fault.name << ", " << fault.where;
}
