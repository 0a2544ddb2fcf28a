#pragma once

#include <optional>

#include "UI/Hub/ButtonFlip.h"
#include "UI/Hub/HubChest.h"
#include "UI/Hub/HubRing.h"
#include "UI/UIBaseLayer.h"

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
    void updateSelf(float = 0);  // updates the button of the ladder chests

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

    void addHeader();

    WeakPtr<Node> panel;
    HubChest chest;
    ButtonFlip pressedButton;

    HubRing ring;
    enum class RingState {
        Locked,  // until the hub's opening animation is over
        AtRest,
        Moving,  // a finger is on the ring, or the ring is still gliding to its place
    };
    RingState ringState = RingState::Locked;

    bool isAnnouncing = false;     // a pop-up announces a new feature
    bool isGuidePointing = false;  // a guide's hand points at the ring, so a finger cannot turn it
    std::optional<int> newMode;    // a mode that has just been unlocked, and stays at the front of the ring

    bool isIgnoringClicks = false;
    WeakPtr<Text> staminaText;
    WeakPtr<Node> playerPopup;  // null while it is closing
};
