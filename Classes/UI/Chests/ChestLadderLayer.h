#pragma once

#include <array>
#include <string>
#include <vector>

#include "Parse/GameRecords.h"
#include "UI/UIBaseLayer.h"

class ChestDeblockLayer;

// The chests that the ladder gives: four places, of which one fills by itself. Time opens them, or diamonds.
class ChestLadderLayer : public UIBaseLayer {
public:
    static ChestLadderLayer* create();
    bool init() override;

private:
    static constexpr size_t placeCount = 4;
    struct Place {
        WeakPtr<Node> layout, clock;
        WeakPtr<Spine> glow;
        bool isDancing = false;  // it is ready
    };

    void addPlace(size_t index, Vec2 position);
    void updateSelf(float);
    void updateItem(size_t index, const ChestData& chest);
    void showFirst(const Place& place, const ChestData& chest);
    void showOther(const Place& place, const ChestData& chest);
    void dance(Place& place, bool on);
    void itemClickBack(int index);
    void openTimeCallback(Ref*);
    void openChest(const std::vector<itemMap>& content);
    void unlockTimeCallback(Ref*);
    void refused(Ref*);
    void refresh(Ref*);

    std::array<Place, placeCount> places;
    int touched = -1;
    std::string openedPicture;  // of the chest there
    bool isOpening = false;     // the server is asked
    bool standsOpen = false;
    WeakPtr<ChestDeblockLayer> dialog;
};
