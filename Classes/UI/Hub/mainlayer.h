#pragma once

#include "UI/Hub/HubRing.h"
#include "UI/UIBaseLayer.h"
#include "engine/scene/Touch.h"

struct ChestData;

// The tags of the hub's buttons.
struct HubTag {
    enum Value {
        Hero,
        Cards,
        Tasks,
        Packs,
        Coins = 6,
        Diamonds,
        Stamina,
        Chat,
        Shop,
        Settings = 13,
        Events,
        Friends,
        Chests = 17
    };
};

// The hub, from which the player opens all other parts of the game. The player's name, level and money are at
// the top, the game modes on a ring in the middle (`HubRing`), and buttons for everything else around it.
//
// If a new level has unlocked features, the hub first announces them in one pop-up after the other. Then the
// guides point at the features that the player has not used yet.
class mainlayer : public UIBaseLayer {
public:
    static mainlayer* create();
    bool init() override;
    void onEnterTransitionDidFinish() override;
    void AcceptGuider(FunctionGuide* guider) override;

    // --- mainlayer.cpp: the layout and the buttons
    void initcsb();
    void BtnCallBack(Ref* button);
    void clickMail(Ref*);

    // --- HubModes.cpp: the ring of game modes
    void judgeWhatFunc(int mode);  // opens a game mode of the ring; does nothing if it is -1

    // --- HubSigns.cpp: red dots, announcements and guides
    void judgeRedDot(Ref*);
    void judgeNewFuncOpen();
    void newFuncCallBack(Ref* feature);
    void initMidShow();
    void checkNewBie();
    void newGuides(Ref*);

    // --- HubChest.cpp: the button of the ladder chests
    void updateSelf(float = 0);

    // --- HubPlayer.cpp: the player's data
    void userInfoShow(Ref*);
    void userInfoBntShow(Ref*);     // closes the panel
    void updateStamina(float = 0);  // a timer calls this with the time since the last call

private:
    static constexpr int popupZ = 10000;

    void addButtons();
    void openSettings();
    void buyStamina();
    bool isTooLow(int openingLevel);  // if the player's level is too low, it also shows a message
    void ignoreClicksBriefly();       // so that a double click does not open two things
    void flip(Node* button, TouchPhase phase);
    void stopFlipping();

    void listenToRing();

    void showNextGuide();
    void pointAt(const char* picture, Vec2 place, Rect area);
    void pointAtFront();
    void pointAtPacks();
    void pulse(const char* button);

    void addChestClock();
    void showReadyChest(const ChestData& chest, bool isFirst);
    void showRunningChest(const ChestData& chest, bool isFirst);
    void showChestClock(bool isShown);

    void addHeader();
    void showName();
    void addExpRing();
    void showStaminaTimes();

    WeakPtr<Node> panel;

    HubRing ring;
    bool isRingReady = false;  // the hub's opening animation is over
    bool isRingHeld = false;   // a finger is turning the ring, or the ring is still moving to its place

    bool isAnnouncing = false;     // a pop-up announces a new feature
    bool isGuidePointing = false;  // a guide points at the front of the ring, so the ring must not turn
    int newMode = -1;  // a game mode that has just been unlocked; it stays in front of the ring for now

    bool isIgnoringClicks = false;
    WeakPtr<Node> flippingButton;
    Vec2 flippingButtonPlace;

    WeakPtr<Text> staminaText;
    WeakPtr<Node> playerPopup;
    WeakPtr<Spine> chestClock;
    bool isChestShining = false;
};
