#pragma once

#include <functional>
#include <map>
#include <string>

#include "Parse/GameRecords.h"
#include "UI/UIBaseLayer.h"

// The challenge rooms of a city: floors of five rooms, each with a rule of its own, and a box behind the last
// one.
//
// The server says how far the player is; after each of its replies the floor is drawn anew. What has just
// opened or closed is shown by motion first; meanwhile nothing can be touched but the way out.
class CityChallengeModeNew : public UIBaseLayer {
public:
    static CityChallengeModeNew* create();
    bool init() override;

    void switchOneCustom();          // the shown floor, anew
    void chooseOneLevel(int index);  // a room's details
    void startGame();

private:
    // How far he is in a room, or on a floor.
    enum Buttons { None, Fight, Refresh };

    void addPanels();
    void addTopBar(Node* panel);
    void addBoxButton();
    Node* addPart(const char* file, const char* place, int z);

    const ChallengeUserData& floorState() const;
    ChallengeRoom roomState(int index) const;
    const ChallengeAttribute* room(int index) const;  // null: the tables know none
    Node* roomLock(int index) const;

    void showFloors();
    void showRoom(int index);
    void showPrices();
    void showAward(const char* icon, const char* name, const char* amount, const ChallengeAward& award);
    void showTerms(const ChallengeAttribute& room);
    void showButtons(Buttons buttons);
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
    void showWhatWasWon();
    void openRoom(int index, std::function<void()> then);
    void closeRoom(int index);
    Node* burst(const char* name, Node* place, float scale, std::function<void()> then);
    void playBox(const char* motion, bool loops);

    std::map<std::string, ChallengeCustom> floors;
    RefPtr<CurentCityData> city;
    WeakPtr<Node> root, floorPanel, roomPanel, details, prices, boxPanel;
    WeakPtr<Node> story, boxGlow;
    WeakPtr<Node> boxLights[2];
    std::string floorKey = "1", roomKey = "1";
    bool isAnimating = false;
};
