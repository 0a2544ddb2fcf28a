// A test screen for developers, with three independent parts: a curve that can be bent, a login with any uid,
// and buttons that select a screen. Two handles of the curve also work as buttons: releasing the first one
// connects to the duel server, and releasing the last one logs in.
#include "NetWork/TestLayer.h"

#include <memory>

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/IMGManager.h"
#include "NetWork/HelperPVP.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "Tools/AudioManager.h"
#include "Tools/ParseData.h"
#include "Tools/SaveLoadData.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/NotificationCenter.h"
#include "engine/draw/DrawNode.h"
#include "engine/draw/Label.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Button.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/Text.h"

TestLayer* TestLayer::create() {
    return make<TestLayer>();
}

Scene* TestLayer::createScene() {
    Scene* scene = Scene::create();
    scene->addChild(create());
    return scene;
}

TestLayer::~TestLayer() {
    NotificationCenter::getInstance()->removeAllObservers(this);
}

bool TestLayer::init() {
    if (!Layer::init()) return false;
    IMGManager::getInstance()->LoadRes_CoreFight();
    Node* layout = addLayout(this, "Demo.csb");
    initCurve(layout);
    initLogin();
    initButtons(layout);
    initTitle();
    return true;
}

// --- The curve

namespace {

constexpr size_t duelHandle = 0, loginHandle = 3;

}  // namespace

void TestLayer::initCurve(Node* layout) {
    for (size_t i = 0; i < handles.size(); ++i) {
        handles[i] = find(layout, format("SP%d", i + 1));
        places[i] = find<Text>(layout, format("Text_%d", i + 1));
    }
    addHandleListeners();
    auto* node = DrawNode::create();
    addChild(node);
    curve = node;
    scheduleUpdate();
}

void TestLayer::addHandleListeners() {
    auto* listener = TouchListener::create();
    listener->setSwallowTouches(true);
    listener->onTouchBegan = [](Touch* touch, Event* event) {
        Node* handle = event->getCurrentTarget();
        Vec2 place = handle->convertToNodeSpace(touch->getLocation());
        if (!Rect({0, 0}, handle->getContentSize()).contains(place)) return false;
        log("sprite began... x = %f, y = %f", place.x, place.y);
        return true;
    };
    listener->onTouchMoved = [](Touch* touch, Event* event) {
        Node* handle = event->getCurrentTarget();
        handle->setPosition(handle->getPosition() + touch->getDelta());
    };
    listener->onTouchEnded = [this](Touch*, Event* event) { handleReleased(event->getCurrentTarget()); };
    for (Node* handle : handles) {
        if (handle) handle->addListener(listener->clone());
    }
}

// Shows the positions of the handles and draws the curve between them. Without a layout, there are no
// handles.
void TestLayer::update(float) {
    for (size_t i = 0; i < handles.size(); ++i) {
        if (!handles[i]) return;
        Vec2 place = handles[i]->getPosition();
        if (places[i]) places[i]->setString(format("%0.2f,%0.2f", place.x, place.y));
    }
    curve->clear();
    curve->drawCubicBezier(handles[0]->getPosition(), handles[1]->getPosition(), handles[2]->getPosition(),
                           handles[3]->getPosition(), {255, 0, 0, 255});
}

void TestLayer::handleReleased(const Node* handle) {
    if (handle == handles[duelHandle]) HelperPVP::getInstance()->connect();
    if (handle == handles[loginHandle]) logInByHand();
}

// --- The login

void TestLayer::initLogin() {
    auto* listener = TouchListener::create();
    listener->onTouchBegan = [this](Touch* touch, Event* event) { return onTouchBegan(touch, event); };
    addListener(listener);

    Size screen = Director::getInstance()->getVisibleSize();
    auto* field = EditBox::create({600, 40});
    field->setName("uid");
    field->setPlaceHolder("UID输入");
    field->setFont("Thonburi", 30);
    field->setFontColor({255, 255, 255, 255});
    field->setPosition(screen.width / 2, screen.height * 0.75f);
    field->setTouchEnabled(false);  // `onTouchBegan` opens and closes the keyboard
    constexpr int fieldZ = 1000;
    addChild(field, fieldZ);
    uidField = field;
}

bool TestLayer::onTouchBegan(Touch* touch, Event*) {
    if (uidField->getBoundingBox().contains(touch->getLocation())) {
        uidField->openKeyboard();
        usesTypedUid = true;
    } else {
        uidField->closeKeyboard();
    }
    return true;
}

// Logs in the last player. After a tap on the field, logs in with the uid in the field instead. If the field
// is empty, the server creates a new player.
void TestLayer::logInByHand() {
    const std::string stored = SaveLoadData::getInstance()->GetUIDData();
    CGameData::getInstance()->myMaster->uid = usesTypedUid ? uidField->getText() : stored;
    RequestData::getInstance()->send_getConfig();  // the request for the configuration is also the login
    const bool isFirstLogin = stored.empty();
    if (isFirstLogin) AudioManager::getInstance()->switchAllSettingsOn();
}

// --- The selection of a screen

namespace {

// The layout has eight buttons. The first four select these screens, the others do nothing. The selected
// screen is stored as the last open screen (`SceneManager::m_lastStage`), so that you can test the code that
// reads it.
constexpr int buttons = 8, usedButtons = 4;
struct Choice {
    const char* name;
    enum_LyaerStage stage;
};
constexpr Choice choices[usedButtons] = {{"战斗界面", Stage::BattleLoading},  // battle
                                         {"主角信息", Stage::Profile},        // profile
                                         {"图鉴", Stage::Handbook},           // handbook
                                         {"城市", Stage::WorldMapOld}};       // cities

}  // namespace

void TestLayer::initButtons(Node* layout) {
    for (int i = 0; i < buttons; ++i) {
        auto* button = dynamic_cast<Button*>(
            bindClick(layout, format("btn_%d", i + 1), {this, &TestLayer::EnteWhichLayer}, /*tag=*/i));
        if (!button) continue;
        button->setPressedActionEnabled(true);
        button->setTitleColor({255, 255, 255});
        if (i < usedButtons) button->setTitleText(choices[i].name);
    }
}

// The title shows the name of the selected screen.
void TestLayer::initTitle() {
    std::string selected;
    for (const Choice& choice : choices) {
        if (SceneManager::getInctanse()->m_lastStage == choice.stage) selected = choice.name;
    }
    auto* label = Label::create(selected, "MicrosoftYaHeiGB.ttf", 24);
    label->setPosition(667, 475);
    constexpr int titleTag = 888;
    label->setTag(titleTag);
    addChild(label);
    title = label;
    NotificationCenter::getInstance()->addObserver(this, &TestLayer::updateTTF, "cmd_testrefresh");
}

// Despite its name, only selects a screen, and does not open it.
void TestLayer::EnteWhichLayer(Ref* button) {
    const int tag = static_cast<Node*>(button)->getTag();
    if (tag < 0 || tag >= usedButtons) return;
    const auto& [name, stage] = choices[tag];
    if (stage == Stage::BattleLoading) CGameData::getInstance()->loadingToBattle = true;
    SceneManager::getInctanse()->m_lastStage = stage;
    title->setString(name);
}

// Shows a text from the card table as the title. Post "cmd_testrefresh" from the code that you test to call
// this.
void TestLayer::updateTTF(Ref*) {
    std::unique_ptr<CardBase> definition(ParseData::getInstance()->getTarget("1_card"));
    if (!definition) return;
    CardData data(definition.get());
    CardSprite* card = CardSprite::create("1_card", true);
    card->setCardBase(&data);  // copies it
    title->setString(card->words_1);
    log("overlook__________%s", card->words_1.c_str());
}
