#pragma once

#include "UI/UIBaseLayer.h"

// The celebration of a new level. A tap closes it after its animation has shown everything.
class LevelUpLayer : public UIBaseLayer {
public:
    static LevelUpLayer* create();
    bool init() override;
    void menuCallback(Ref*);

private:
    void initCsb();
    void close();
    static void showValues(Node* layout);
    void addLights(Node* layout);
    static void lightLevel(Node* layout);
    void lightBoxes(Node* layout);
    static void lightWings(Node* layout);

    bool canClose = false;
};
