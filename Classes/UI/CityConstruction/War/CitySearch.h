#pragma once

#include "UI/UIBaseLayer.h"

// The pop-up that searches for an opponent. It is visible for at least two seconds; then the city war opens
// again and shows the opponent.
class CitySearch : public UIBaseLayer {
public:
    static CitySearch* create();
    bool init() override;
    void onExit() override;

private:
    void addPictures();
    void updateSeach(float);
    void menuCallback(Ref*);  // the server has found an opponent
    void GoToLayer(Ref*);

    int secondsShown = 0;
    bool isFound = false;
};
