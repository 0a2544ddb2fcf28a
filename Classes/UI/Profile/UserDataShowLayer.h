#pragma once

#include "UI/UIBaseLayer.h"

// Who the player is: name, portrait, level and experience at the left, his mastery of the elements at the
// right.
class UserDataShowLayer : public UIBaseLayer {
public:
    static UserDataShowLayer* create();
    bool init() override;
    void AcceptGuider(FunctionGuide* guider) override;

    void GoBackLayer(Ref*);

private:
    void addBackBar(Node* place);
    void addPlayer(Node* ground, Vec2 place);
    void showHelp();

    WeakPtr<Node> helpButton;
};
