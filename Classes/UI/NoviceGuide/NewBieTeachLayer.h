#pragma once

#include "UI/UIBaseLayer.h"

// The summary of what a scripted battle has taught. It appears after the victory, and a tap ends the lesson.
class NewBieTeachLayer : public UIBaseLayer {
public:
    static NewBieTeachLayer* create();
    bool init() override;

private:
    bool touched = false;
};
