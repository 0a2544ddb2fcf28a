#pragma once

#include "UI/UIBaseLayer.h"

// What a scripted battle has taught, over its victory. A touch ends the lesson.
class NewBieTeachLayer : public UIBaseLayer {
public:
    static NewBieTeachLayer* create();
    bool init() override;

private:
    bool touched = false;
};
