#pragma once

#include <string>

#include "UI/UIBaseLayer.h"

// Stands in for a screen that is not built yet: its name, and a way to the hub.
//
// It is small and does what every screen does, so it is also the one to copy: UI/README.md names the steps.
class PlainScreen : public UIBaseLayer {
public:
    static PlainScreen* create(const std::string& name);
    using Layer::init;
    bool init(const std::string& name);
    void onExit() override;

private:
    void showCountdown(float);
    void leave(Ref*);
    void goOn(Ref*);
};
