#include "ScreenFixture.h"

#include "NetWork/NetworkManager.h"
#include "Pack.h"
#include "SceneManager.h"
#include "Tools/LocalMultiLanguage.h"
#include "Tools/MultiLanguageTools.h"
#include "Tools/Settings.h"
#include "engine/base/Faults.h"
#include "engine/base/Log.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"
#include "host/Finger.h"
#include "host/Headless.h"
#include "host/NodeTree.h"

ScreenTest::ScreenTest() {
    setLogSink([](const std::string&) {});
    openPack();
    Faults::clear();
    MultiLanguageTools::getInstance()->readFromFile();
    LocalMultiLanguage::getInstance()->readFromFile();
    Settings::current().gameServer = "http://127.0.0.1:1/";
    Director::getInstance()->setRenderer(makeBlankRenderer());
    SceneManager::getInctanse();  // runs a scene of its own when it is created
    scene = Scene::create();
    Director::getInstance()->replaceScene(scene);
    seconds(0.02);
    auto* layer = make<UIBaseLayer>();
    layer->addKeyboard();
    scene->addChild(layer);
    screen = layer;
    SceneManager::getInctanse()->m_curLayer = layer;
}

ScreenTest::~ScreenTest() {
    NetworkManager::getInstance()->forgetRequests();
    Headless::settle();
    scene = nullptr;
    Director::getInstance()->reset();
    Director::getInstance()->setRenderer(nullptr);
    for (const auto& fault : Faults::list()) ADD_FAILURE() << fault.kind << " " << fault.name << fault.where;
    Layouts::forget();
    Spine::forget();
    Faults::clear();
    setLogSink(nullptr);
}

void ScreenTest::seconds(double length) {
    for (int frame = 0; frame < length * 60 - 0.01; ++frame) Director::getInstance()->step(1.f / 60);
}

Node* ScreenTest::shown(const std::string& nameOrText) const {
    return findShown(Director::getInstance()->getRunningScene(), nameOrText);
}

void ScreenTest::tap(const std::string& nameOrText) {
    Node* node = shown(nameOrText);
    ASSERT_TRUE(node) << nameOrText;
    tap(middleOf(node));
}

void ScreenTest::tap(Vec2 place) {
    Finger::flick({place, place});
    seconds(1.0 / 60);
}
