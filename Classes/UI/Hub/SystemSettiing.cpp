#include "UI/Hub/SystemSettiing.h"

#include "NetWork/RequestData.h"
#include "SceneManager.h"
#include "SystemManager.h"
#include "Tools/AudioManager.h"
#include "UI/ActivityUI/NoticeUI.h"
#include "UI/HelpUILayer/ExplainLayer.h"
#include "UI/ScreenTools.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/ui/CheckBox.h"

namespace {

// The tags of the buttons and switches.
enum Control { Close, Music, Sound, Vibration, Tips, Leave, News, Gifts, ToLogin, Help };

}  // namespace

SystemSettiing* SystemSettiing::create() {
    return make<SystemSettiing>();
}

bool SystemSettiing::init() {
    if (!Layer::init()) return false;
    const bool isInHub = SceneManager::getInctanse()->m_curStage == Stage::Hub;
    panel = find(addLayout(this, isInHub ? "xitong.csb" : "zhandouxitong.csb"), "Panel_tujian");
    setText(panel, "Text_MC", textOf("key618"));    // "Settings"
    setText(panel, "Text_YY", textOf("key619"));    // "Music"
    setText(panel, "Text_YX", textOf("key620"));    // "Sound"
    setText(panel, "Text_ZD", textOf("key621"));    // "Screen shake"
    setText(panel, "Text_YY_0", textOf("key622"));  // "Show moves"

    auto* audio = AudioManager::getInstance();
    bindSwitch("CheckBox_YY", Music, audio->getAudioMusicState());
    bindSwitch("CheckBox_YX", Sound, audio->getAudioSoundState());
    bindSwitch("CheckBox_ZD", Vibration, audio->getAudioVibrateState());
    bindSwitch("CheckBox_LZ", Tips, audio->getAudioTipsState());
    auto bind = [this](const char* button, int tag) {
        bindClick(panel, button, {this, &SystemSettiing::menuCallback}, tag);
    };
    bind("btn_FH", Close);
    if (isInHub) {
        bind("btn_GGL", News);
        bind("btn_LBDH", Gifts);
        bind("btn_FHDL", ToLogin);
    } else {
        setText(panel, "btn_LBDH", textOf("key617"));  // "Give up"
        setText(panel, "btn_BZ", textOf("key651"));    // "Help"
        bind("btn_LBDH", Leave);                       // a battle uses the button for gifts to leave
        bind("btn_BZ", Help);
    }
    swallowTouches(this);
    return true;
}

void SystemSettiing::bindSwitch(const char* name, int tag, bool isOn) {
    auto* box = find<CheckBox>(panel, name);
    if (!box) return;
    box->setTag(tag);
    box->setSelected(isOn);
    box->onChange({this, &SystemSettiing::CheckBoxCallback});
}

void SystemSettiing::CheckBoxCallback(Ref* sender) {
    playClick();  // before the change, so that the click is silent when the player turns sounds on
    const auto* box = static_cast<CheckBox*>(sender);
    const bool isOn = box->isSelected();
    auto* audio = AudioManager::getInstance();
    switch (box->getTag()) {
        case Music:
            audio->setAudioMusicState(isOn);
            if (isOn) {
                audio->PlayBackgroundMusicSimple(audio->getAudioCurrentPath());
            } else {
                audio->StopAllAudio();
            }
            break;
        case Sound: audio->setAudioSoundState(isOn); break;
        case Vibration: audio->setAudioVibrateState(isOn); break;
        case Tips: audio->setAudioTipsState(isOn); break;
        default: break;
    }
}

void SystemSettiing::menuCallback(Ref* sender) {
    switch (static_cast<Node*>(sender)->getTag()) {
        case Close:
            closeBox(this, [this] {
                SystemManager::getInstance()->settingsLayer = nullptr;
                removeFromParent();
            });
            break;
        case Leave: UICallbackTarget(); break;  // the battle has registered what happens then
        case News:
            if (news) break;
            news = NoticeUI::create();
            news->ADDUITarget({this, &SystemSettiing::DleteNoticeUI});
            addChild(news, 100);
            break;
        case Gifts: CreateTIPLayer(translated("敬请期待！")); break;  // "Come back later!"
        case ToLogin: toLogin(); break;
        case Help:
            Director::getInstance()->getRunningScene()->addChild(ExplainLayer::create(ExplainLayer::Help),
                                                                 10000);
            break;
        default: break;
    }
}

// Runs when the player has closed the notices.
void SystemSettiing::DleteNoticeUI(Ref*) {
    if (news) news->removeFromParent();
}

void SystemSettiing::toLogin() {
    RequestData::getInstance()->isLoaded = false;
    SystemManager::getInstance()->settingsLayer = nullptr;
    SceneManager::getInctanse()->RunScece(Stage::Login2);
}
