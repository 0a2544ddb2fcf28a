#pragma once

#include "UI/UIBaseLayer.h"

// The settings over a battle: four switches that take effect at once, the help, and the way out, which the
// opener handles. Whoever opens it keeps it in `SystemManager::settingsLayer`, so that only one is open.
class SystemSettiing : public UIBaseLayer {
public:
    static SystemSettiing* create();
    bool init() override;

private:
    void bindSwitch(const char* name, int tag, bool isOn);
    void CheckBoxCallback(Ref* sender);
    void menuCallback(Ref* sender);

    WeakPtr<Node> panel;
};
