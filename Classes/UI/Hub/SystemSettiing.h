#pragma once

#include "UI/UIBaseLayer.h"

// The settings: switches for music, sounds, screen shake and hints, which take effect immediately. In the
// hub, the player can also open the news or return to the login screen. In a battle, they can open the rules
// or give up; the battle handles giving up in its callback (`ADDUITarget`).
//
// `SystemManager::settingsLayer` points to the open settings. Check it before you open them.
class SystemSettiing : public UIBaseLayer {
public:
    static SystemSettiing* create();
    bool init() override;
    void onEnter() override;
    void onExit() override;

private:
    void addSwitches();
    void bindSwitch(const char* name, int tag, bool isOn);
    void CheckBoxCallback(Ref* sender);
    void bindHubButtons();
    void bindBattleButtons();
    void close();
    void openNews();
    void DleteNoticeUI(Ref*);
    static void openHelp();
    static void toLogin();

    WeakPtr<Node> panel;
    WeakPtr<UIBaseLayer> news;
};
