#pragma once

#include "Parse/GameRecords.h"
#include "UI/UIBaseLayer.h"

// What is in a chest, and what can be done about it: start its time, or open it at once for diamonds.
class ChestDeblockLayer : public UIBaseLayer {
public:
    enum Form { Start, Countdown, OnlyOpen };

    static ChestDeblockLayer* create(int form, int position, const ChestData& chest);
    using Layer::init;
    bool init(int form, int position, const ChestData& chest);

private:
    void showForm();
    void initUIData();  // what is in it
    void updateSelf(float);
    long secondsLeft() const;
    void openNow();
    void leave(Ref*);
    void close();

    int form = Start, position = -1;
    ChestData chest;
    WeakPtr<Node> layout;
    bool isClosing = false;
};
