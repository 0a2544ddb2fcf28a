#pragma once

#include <array>

#include "NetWork/NetworkManager.h"

// A scratch screen for developers: four handles that bend a curve, eight buttons, the way into a duel and a
// login with any uid. Nothing leads here, and only a build with PELMIX_DEVELOPER has it.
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
    void initCSB();
    void setTouchListener();
    void initSpriteListener();
    void initDrawNode();
    void initObserver();
    void initTitle();
    void initField();

    void handleReleased(const Node* handle);
    void logInByHand();

    std::array<WeakPtr<Node>, 4> handles;  // of the curve, from its start to its end
    std::array<WeakPtr<Text>, 4> places;   // what stands where
    WeakPtr<Label> title;
    WeakPtr<EditBox> uidField;
    bool isFieldTouched = false;
    WeakPtr<DrawNode> curve;
};
