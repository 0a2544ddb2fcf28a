#pragma once

#include <optional>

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
    void playOpening(Node* root);
    void addScenery();
    void BtnCallBack(Ref* button);
    void clickMail(Ref*);

    // --- HubModes.cpp: the ring of game modes
    void judgeWhatFunc(int mode);  // opens this game mode; does nothing if it is -1

    // --- HubSigns.cpp: red dots, and announcements of new features
    void judgeRedDot(Ref*);
    void initMidShow();
    void judgeNewFuncOpen();
    void newFuncCallBack(Ref* feature);

    // --- HubGuides.cpp: guides that point at features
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
    bool tellIfTooLow(int openingLevel);  // returns true if the player's level is too low
    void ignoreClicksBriefly();           // so that a double click does not open two things
    void flip(Node* button, TouchPhase phase);
    void stopFlipping();

    void listenToRing();
    void openLadder();
    static void openConquest();
    void openCityWar();
    void openArena();

    void showNextGuide();
    void pointAt(const char* brightShape, Vec2 place, Rect area);
    void pointAtFront();
    void pointAtPacks();
    void pulseGuidedButtons();
    void pulse(const char* button);

    void addChestClock();
    Button* showChest(const ChestData& chest);
    void showReadyChest(const ChestData& chest);
    void showRunningChest(const ChestData& chest);
    void showChestClock(bool isShown);

    void addHeader();
    void showName();
    void addExpRing();
    void fillPlayerPopup(Node* page);
    void showStaminaTimes();

    WeakPtr<Node> panel;

    HubRing ring;
    bool isRingReady = false;  // the hub's opening animation is over
    bool isRingBusy = false;   // a finger is turning the ring, or the ring is still moving to its place

    bool isAnnouncing = false;     // a pop-up announces a new feature
    bool isGuidePointing = false;  // until the hub closes; the ring must not turn away from the guide's hand
    std::optional<int> newMode;    // a mode that has just been unlocked, and stays at the front of the ring

    bool isIgnoringClicks = false;
    WeakPtr<Node> flippingButton;
    Vec2 flippingButtonPlace;

    WeakPtr<Text> staminaText;
    WeakPtr<Node> playerPopup;
    WeakPtr<Spine> chestClock;
    bool isChestShining = false;
};
