#pragma once

#include "UI/UIBaseLayer.h"

// The player's profile, with their name, portrait, level and experience on the left, and their elements on
// the right.
class UserDataShowLayer : public UIBaseLayer {
public:
    static UserDataShowLayer* create();
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;

    void GoBackLayer(Ref*);

private:
    void addBackBar(Node* parent);
    void addPlayer(Node* ground, Vec2 place);
    void addElements(Node* ground, Vec2 place);
    void showHelp();

    WeakPtr<Node> helpHint;  // the animation on the help button, until the player has read the help
};
