#pragma once

#include <functional>
#include <map>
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

    void switchOneCustom();          // draws the chosen floor again
    void chooseOneLevel(int index);  // shows the details of a room
    void startGame();

private:
    // The button below the details of a room.
    enum RoomButton { None, Fight, Refresh };
    enum BoxMotion { Burns, CoolsDown };

    void addPanels();
    void addTopBar(Node* panel);
    void addBoxButton();
    Node* addPart(const char* file, const char* place, int z);

    const ChallengeUserData& floorState() const;
    ChallengeRoom roomState(int index) const;
    const ChallengeAttribute* room(int index) const;  // null if the table does not define it
    Node* roomLock(int index) const;

    void showFloors();
    void showRoom(int index);
    void showPrices();
    void showAward(const char* icon, const char* name, const char* amount, const ChallengeAward& award);
    void showTerms(const ChallengeAttribute& room);
    void showButton(RoomButton button);
    void showClaims();
    void updateSelf(float);

    void levelCallBack(int index);
    void unlock(const char* currency);
    void leave();

    // --- ChallengeEffects.cpp
    void BoxClick();
    void customUnLockCallback(Ref*);
    void showChallengeBoxCallback(Ref*);
    void refreshChallengeRoomCallback(Ref*);
    void openChallengeBoxCallback(Ref*);
    void showBoxUnLock(Ref*);
    void showUnlocked();
    void openRoom(int index, std::function<void()> then);
    void closeRoom(int index);
    Node* burst(const char* name, Node* place, float scale, std::function<void()> then);
    void playBox(BoxMotion motion);

    std::map<std::string, ChallengeCustom> floors;
    RefPtr<CurentCityData> city;
    WeakPtr<Node> root, floorPanel, roomPanel, details, prices, boxPanel;
    WeakPtr<Node> story, boxGlow;
    WeakPtr<Node> boxLights[2];
    std::string floorKey = "1", roomKey = "1";
    bool isAnimating = false;
};
