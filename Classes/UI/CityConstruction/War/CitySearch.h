#pragma once

#include "UI/UIBaseLayer.h"

// Looks for an opponent, for two seconds at least, and leads back to the war's screen with him.
class CitySearch : public UIBaseLayer {
public:
    static CitySearch* create();
    bool init() override;
    void onExit() override;

private:
    void updateSeach(float);
    void menuCallback(Ref*);  // the reply is here
    void GoToLayer(Ref*);

    int ticks = 0;
    bool isFound = false;
};
