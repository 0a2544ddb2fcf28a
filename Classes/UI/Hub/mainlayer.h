#pragma once

#include "UI/Hub/HubRing.h"
#include "UI/UIBaseLayer.h"
#include "engine/scene/Touch.h"

struct ChestData;

// The hub: from here every part of the game opens. Who the player is stands above, his ways to fight turn on
// a ring in the middle, the rest is a row of buttons.
//
// What has just opened is announced first, one pop-up after the other, with the ring behind them; then guides
// point at what waits.
class mainlayer : public UIBaseLayer {
public:
    static mainlayer* create();
    bool init() override;
    void onEnterTransitionDidFinish() override;
    void AcceptGuider(FunctionGuide* guider) override;

    // --- mainlayer.cpp: buttons and the ring
    void initcsb();
    void BtnCallBack(Ref* button);
    void clickMail(Ref*);
    void judgeWhatFunc(int function);

    // --- HubSigns.cpp: red dots, announcements, countdowns
    void judgeRedDot(Ref*);
    void judgeNewFuncOpen();
    void newFuncCallBack(Ref* feature);
    void initMidShow();
    void checkNewBie();
    void newGuides(Ref*);
    void updateStamina(float);
    void updateSelf(float);

    // --- HubPlayer.cpp: who the player is
    void userInfoShow(Ref*);
    void userInfoBntShow(Ref*);

private:
    static constexpr int popupZ = 10000;

    void addHeader();
    void addButtons();
    void listenToRing();
    bool isTooLow(int openingLevel);  // and tells him
    void buyStamina();
    void flip(Node* button, TouchPhase phase);
    void stopFlipping();

    void pointAt(const char* picture, Vec2 place, Rect area);
    void pointAtFront();
    void pointAtPacks();
    void pulse(const char* button);
    void showReadyChest(const ChestData& chest, bool isFirst);
    void showRunningChest(const ChestData& chest, bool isFirst);
    void showStaminaTimes();

    WeakPtr<Node> panel;
    HubRing ring;
    bool isRingReady = false, isRingHeld = false;
    bool isAnnouncing = false;
    bool isPointing = false;  // a guide does, or soon will, at the front of the ring: it stands still
    int announced = -1;       // of the ring: it has just opened, and stands in front for this visit
    bool isBusy = false;      // a button did something a moment ago
    WeakPtr<Node> flipping;
    Vec2 flippingHome;
    WeakPtr<Text> staminaText;
    WeakPtr<Node> playerPanel;
    WeakPtr<Spine> chestClock;
    bool isChestShining = false;
};
