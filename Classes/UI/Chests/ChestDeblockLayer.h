#pragma once

#include "Parse/GameRecords.h"
#include "UI/UIBaseLayer.h"

// The pop-up for a chest that is not ready yet. It lists the contents, and the player can start the chest's
// countdown or open the chest at once for diamonds.
class ChestDeblockLayer : public UIBaseLayer {
public:
    // The actions that the pop-up offers.
    enum Form {
        Start,     // start its countdown
        Counting,  // open it for diamonds before its countdown ends
        OnlyOpen,  // open it for diamonds; its countdown cannot start while another chest counts down
    };

    static ChestDeblockLayer* create(int form, int index, const ChestData& chest);
    using Layer::init;
    bool init(int form, int index, const ChestData& chest);

private:
    void createPanel();
    void showForm();
    void initUIData();
    void showGold(int amount);
    void showCards(const itemMap& item);
    void updateSelf(float = 0);
    long secondsLeft() const;
    void openNow();
    void leave(Ref*);
    void close();

    int form = Start;
    int index = -1;  // in `chestList`
    ChestData chest;
    WeakPtr<Node> layout;
    bool isClosing = false;
};
