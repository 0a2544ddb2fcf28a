#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "Parse/GameRecords.h"
#include "UI/UIBaseLayer.h"

// The challenge rooms of a city. A floor has five rooms, each with its own rule, and a box that opens when
// the player has passed all of them.
//
// The screen draws the chosen floor again after every reply from the server. If something has just been
// unlocked or locked, an animation shows it first; until it has ended, only the back button works.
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
    enum BoxMotion { Burns, CoolsDown };

    static constexpr int perfectScore = 2;  // the highest score in a room
    static constexpr int boxZ = 1;
    static constexpr const char* floorLockImage = "Image_%d";
    static constexpr const char* roomFrame = "btn_TZGQ_0_%d";  // of the chosen room

    // --- The panels
    void addPanels();
    Node* addPart(const char* file, const char* place, int z);
    void addTopBar(Node* bar);
    void bindFloors();
    void bindRooms();
    void leave();

    // --- The player's progress. Rooms count from 0.
    static std::string keyOf(int floorOrRoom);
    const ChallengeUserData& floorState() const;
    ChallengeRoom roomState(int room) const;
    const ChallengeAttribute* definition(int room) const;  // null if the table does not contain the room

    // --- The floor
    static std::string ofFloor(const char* widget, int floor);
    static std::string ofRoom(const char* widget, int room);
    std::optional<int> roomToShow() const;
    void showFloor();
    void showFloorButtons();
    void showRoom(int room);

    // --- ChallengeDetails.cpp
    void fillPrices();
    void showPrices();
    void unlockForGold();
    void unlockForDiamonds();
    void unlockFloor(const char* currency);
    void fillDetails();
    void bindUnlessAnimating(Node* panel, const char* button, std::function<void()> action);
    void levelCallBack(int room);
    void showAward(const char* icon, const char* name, const char* amount, const ChallengeAward& award);
    void showConditions(const ChallengeAttribute& room);
    void showButton(RoomButton button);
    void reopenRoom();
    void refreshChallengeRoomCallback(Ref*);

    // --- ChallengeBox.cpp
    void fillBoxPanel();
    void showClaims();
    void updateSelf(float = 0);
    void BoxClick();
    void showChallengeBoxCallback(Ref*);

    // --- ChallengeEffects.cpp
    void customUnLockCallback(Ref*);
    void openFirstRoom();
    void endAnimation();
    void showUnlocked();
    void openChallengeBoxCallback(Ref*);
    void showBoxUnLock(Ref*);
    void lockRoomsDownFrom(int room);
    void playUnlocking(Node* lock, float scale, std::function<void()> then = {});
    Node* playOnce(const char* name, Node* place, float scale = 1, std::function<void()> then = {});
    void playBox(BoxMotion motion);
    Node* addFlames(const char* name, int z, BoxMotion motion);
    Node* floorLock() const;
    Node* roomLock(int room) const;

    std::map<std::string, ChallengeCustom> floors;  // from the table
    RefPtr<CurentCityData> city;
    WeakPtr<Node> root, floorPanel, roomPanel, boxPanel;
    WeakPtr<Node> details, prices;  // of a room and of the whole floor; only one of them is visible
    WeakPtr<Node> story, boxGlow;
    WeakPtr<Node> boxLights[2];
    int chosenFloor = 0, chosenRoom = 0;
    bool isAnimating = false;
};
