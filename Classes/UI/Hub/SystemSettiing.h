#pragma once

#include "UI/UIBaseLayer.h"

// The settings: four switches that take effect at once. In the hub they also lead to the news and back to the
// login; in a battle to the help and out of it, which the opener handles.
//
// Whoever opens it keeps it in `SystemManager::settingsLayer`, so that only one is open.
class SystemSettiing : public UIBaseLayer {
public:
    static SystemSettiing* create();
    bool init() override;

private:
    void bindSwitch(const char* name, int tag, bool isOn);
    void CheckBoxCallback(Ref* sender);
    void menuCallback(Ref* sender);
    void DleteNoticeUI(Ref*);
    void toLogin();

    WeakPtr<Node> panel;
    WeakPtr<UIBaseLayer> news;
};
