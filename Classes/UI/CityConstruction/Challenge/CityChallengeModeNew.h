#pragma once

#include <functional>
#include <optional>

#include "UI/CityConstruction/Challenge/ChallengeBox.h"
#include "UI/CityConstruction/Challenge/ChallengeFloors.h"
#include "UI/UIBaseLayer.h"

// The challenge rooms of a city. A floor has five rooms, each with its own rule, and a box that opens when
// the player has passed all of them.
//
// The screen draws the chosen floor again after every reply from the server. If the player has unlocked the
// floor or emptied its box, an animation of the locks comes first. Until it has ended, the floors, the rooms
// and the buttons below them ignore taps.
class CityChallengeModeNew : public UIBaseLayer {
public:
    static CityChallengeModeNew* create();
    bool init() override;

    void switchOneCustom();         // draws the floor again and chooses its last open room
    void chooseOneLevel(int room);  // shows the details of a room
    void startGame();

private:
    // The button below the details of a room.
    enum RoomButton { None, Fight, Reopen };

    static constexpr int perfectScore = 2;  // the highest score in a room

    // --- The panels
    void addPanels();
    Node* addPart(const char* file, const char* place, int z);
    void addTopBar(Node* bar);
    void bindFloors();
    void bindRooms();
    // Returns a click handler that does nothing while `isAnimating` is true.
    std::function<void(Ref*)> unlessAnimating(std::function<void()> action);
    void leave();

    // --- The floor
    void showFloor();
    void showFloorButtons();
    void showRoom(int room);
    void frameRoom(std::optional<int> chosen);  // without a room, removes the frame
    Node* floorLock(int floor) const;
    Node* roomLock(int room) const;

    // --- The box of the floor
    void updateSelf(float = 0);
    void BoxClick();
    void showChallengeBoxCallback(Ref*);

    // --- ChallengeDetails.cpp
    void fillPrices();
    void showPrices();
    void unlockForGold();
    void unlockForDiamonds();
    void unlockFloor(const char* currency);
    void fillDetails();
    void levelCallBack(int room);
    void showAward(const char* icon, const char* name, const char* amount, const ChallengeAward& award);
    void showConditions(const ChallengeAttribute& room);
    void showButton(RoomButton button);
    void reopenRoom();
    void refreshChallengeRoomCallback(Ref*);

    // --- ChallengeEffects.cpp
    void customUnLockCallback(Ref*);  // the player has paid for the floor
    void openFirstRoom();
    void endAnimation();
    void showOpened();
    void openChallengeBoxCallback(Ref*);
    void showBoxUnLock(Ref*);  // the player has emptied the box
    void lockRoomsDownFrom(int room);

    RefPtr<CurentCityData> city;
    ChallengeFloors floors;
    WeakPtr<Node> root, floorPanel, roomPanel;
    WeakPtr<Node> details, prices;  // a room's details or the floor's price; only one is visible
    WeakPtr<Node> story;
    ChallengeBox box;
    int chosenFloor = 0, chosenRoom = 0;
    bool isAnimating = false;  // from `customUnLockCallback` or `showBoxUnLock` until `endAnimation`
};
