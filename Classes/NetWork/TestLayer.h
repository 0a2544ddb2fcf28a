#pragma once

#include <array>

#include "NetWork/NetworkManager.h"

// A test screen for developers. It has four handles that bend a curve, buttons that select a screen, and a
// field for a login with any uid. Releasing the first handle connects to the duel server, releasing the last
// one logs in.
//
// No other screen opens it, and only builds with PELMIX_DEVELOPER contain it.
class TestLayer : public NetworkManager {
public:
    static TestLayer* create();
    static Scene* createScene();

    ~TestLayer() override;
    bool init() override;
    void update(float) override;
    virtual bool onTouchBegan(Touch*, Event*);
    virtual void onTouchMoved(Touch*, Event*) {}
    virtual void onTouchEnded(Touch*, Event*) {}

    void EnteWhichLayer(Ref* button);
    void updateTTF(Ref*);

private:
    // --- The curve
    void initCurve(Node* layout);
    void addHandleListeners();
    void handleReleased(const Node* handle);
    std::array<WeakPtr<Node>, 4> handles;  // the points of the curve, from its start to its end
    std::array<WeakPtr<Text>, 4> places;   // show the handles' positions
    WeakPtr<DrawNode> curve;

    // --- The login
    void initLogin();
    void logInByHand();
    WeakPtr<EditBox> uidField;
    bool usesTypedUid = false;  // true after a tap on the field

    // --- The selection of a screen
    void initButtons(Node* layout);
    void initTitle();
    WeakPtr<Label> title;  // the name of the selected screen
};
