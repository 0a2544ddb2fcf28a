// The settings, in the hub and in battles. Four switches take effect immediately, and the buttons below them
// differ between the hub and a battle.
#include "UI/Hub/SystemSettiing.h"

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

// The tags of the switches.
enum Switch { Music = 1, Sound, ScreenShake, ShowMoves };

// Each value orders siblings under a different parent: the news is a child of this layer, the help
// a child of the running scene.
constexpr int newsZ = 100, helpZ = 10000;

// Music needs more than a stored state, because a track must start or stop at once. Switching it
// on plays the path that `AudioManager` reports as current, so no track is named here.
void turnMusic(bool isOn) {
    auto* audio = AudioManager::getInstance();
    audio->setAudioMusicState(isOn);
    if (isOn) {
        audio->PlayBackgroundMusicSimple(audio->getAudioCurrentPath());
    } else {
        audio->StopAllAudio();
    }
}

}  // namespace

SystemSettiing* SystemSettiing::create() {
    return make<SystemSettiing>();
}

bool SystemSettiing::init() {
    if (!Layer::init()) return false;
    // One flag picks both the layout and the handlers, which must match: `btn_LBDH` is the gift
    // code button in the hub but gives up in a battle. Any stage other than `Hub` counts as a
    // battle.
    const bool isInHub = SceneManager::getInctanse()->m_curStage == Stage::Hub;
    panel = find(addLayout(this, isInHub ? "xitong.csb" : "zhandouxitong.csb"), "Panel_tujian");
    setText(panel, "Text_MC", textOf("key618"));  // "Settings"
    addSwitches();
    bindClick(panel, "btn_FH", [this](Ref*) { close(); });
    if (isInHub) {
        bindHubButtons();
    } else {
        bindBattleButtons();
    }
    swallowTouches(this);
    return true;
}

// `mainlayer::openSettings` adds no second layer while this pointer is set. It has room for one
// instance, so two must not be in a scene together: the first to exit would clear it for both.
void SystemSettiing::onEnter() {
    UIBaseLayer::onEnter();
    SystemManager::getInstance()->settingsLayer = this;
}

void SystemSettiing::onExit() {
    UIBaseLayer::onExit();
    SystemManager::getInstance()->settingsLayer = nullptr;
}

// --- The switches

void SystemSettiing::addSwitches() {
    setText(panel, "Text_YY", textOf("key619"));    // "Music"
    setText(panel, "Text_YX", textOf("key620"));    // "Sound"
    setText(panel, "Text_ZD", textOf("key621"));    // "Screen shake"
    setText(panel, "Text_YY_0", textOf("key622"));  // "Show moves"
    auto* audio = AudioManager::getInstance();
    bindSwitch("CheckBox_YY", Music, audio->getAudioMusicState());
    bindSwitch("CheckBox_YX", Sound, audio->getAudioSoundState());
    bindSwitch("CheckBox_ZD", ScreenShake, audio->getAudioVibrateState());
    bindSwitch("CheckBox_LZ", ShowMoves, audio->getAudioTipsState());
}

// The tag tells the shared handler which switch changed. The handler is attached last, so setting
// the initial state cannot run it. If the layout has no such box, the switch is skipped.
void SystemSettiing::bindSwitch(const char* name, int tag, bool isOn) {
    auto* box = find<CheckBox>(panel, name);
    if (!box) return;
    box->setTag(tag);
    box->setSelected(isOn);
    box->onChange({this, &SystemSettiing::CheckBoxCallback});
}

void SystemSettiing::CheckBoxCallback(Ref* sender) {
    playClick();  // before the change, so that switching sounds off still makes a click
    const auto* box = static_cast<CheckBox*>(sender);
    const bool isOn = box->isSelected();
    auto* audio = AudioManager::getInstance();
    switch (box->getTag()) {
        case Music: return turnMusic(isOn);
        case Sound: return audio->setAudioSoundState(isOn);
        case ScreenShake: return audio->setAudioVibrateState(isOn);
        case ShowMoves: return audio->setAudioTipsState(isOn);
        default: return;
    }
}

// --- The buttons

void SystemSettiing::bindHubButtons() {
    bindClick(panel, "btn_GGL", [this](Ref*) { openNews(); });
    bindClick(panel, "btn_FHDL", [](Ref*) { toLogin(); });
    // Gift codes: "Come back later!"
    bindClick(panel, "btn_LBDH", [this](Ref*) { CreateTIPLayer(translated("敬请期待！")); });
}

void SystemSettiing::bindBattleButtons() {
    setText(panel, "btn_LBDH", textOf("key617"));  // "Give up"
    bindClick(panel, "btn_LBDH", [this](Ref*) { UICallbackTarget(); });
    setText(panel, "btn_BZ", textOf("key651"));  // "Help"
    bindClick(panel, "btn_BZ", [](Ref*) { openHelp(); });
}

// `onExit` clears `settingsLayer` when the removal runs, so the settings count as open until
// `closeBox` calls back.
void SystemSettiing::close() {
    closeBox(this, [this] { removeFromParent(); });
}

void SystemSettiing::openNews() {
    if (news) return;
    news = NoticeUI::create();
    news->ADDUITarget({this, &SystemSettiing::DleteNoticeUI});
    addChild(news, newsZ);
}

// Runs when the player has closed the news.
void SystemSettiing::DleteNoticeUI(Ref*) {
    if (news) news->removeFromParent();
    // A weak pointer turns null when its object is destroyed, which can be later than the removal.
    // Until then, `openNews` would refuse to open the news again.
    news = nullptr;
}

// Opens the help on top of the battle screen.
void SystemSettiing::openHelp() {
    // The scene is the parent, not this layer, so removing the settings leaves the help open.
    Director::getInstance()->getRunningScene()->addChild(ExplainLayer::create(ExplainLayer::Help), helpZ);
}

void SystemSettiing::toLogin() {
    SceneManager::getInctanse()->RunScece(Stage::Login2);
}
