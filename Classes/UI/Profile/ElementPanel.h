#pragma once

#include <array>

#include "UI/UIBaseLayer.h"
#include "engine/scene/Touch.h"

// The player's mastery of the six elements. He raises one point by point, or takes all points back and
// spreads them anew, which costs a powder.
//
// Nothing counts before the server has confirmed it: while he spreads them, the points are the panel's own.
class ElementPanel : public UIBaseLayer {
public:
    static constexpr int count = 6;

    static ElementPanel* create();
    bool init() override;

private:
    struct Element {
        WeakPtr<Text> title;
        WeakPtr<Node> gem, glow;
        WeakPtr<Node> detail, edit;  // one of them is in the window
        int titled = 0;              // the points that the title tells of
    };

    void addElement(int element);
    void addGem(Element& shown, int element);
    void addCells(Element& shown, int element);
    void addBars();
    Node* addBar(const char* file);

    void refresh(bool celebrates);
    void showTitle(Element& shown, int points, bool celebrates);
    int freePoints() const;

    void UpElementPoint(int element);
    void hold(int step, int element, TouchPhase phase);
    void repeatStep(float);
    void takeStep();

    void startSpreading();
    void spreadAnew();
    void confirm();
    void showMode(bool spreads);

    void UpDateUserInfo(Ref*);
    void UpDateUILayer(Ref*);
    void shine(int element);

    std::array<Element, count> elements;
    std::array<int, count> points{}, sent{};  // while he spreads them, and as he confirmed them
    WeakPtr<Node> layout, normalBar, spreadBar;
    bool isSpreading = false;
    int raised = -1;  // the element that waits for the server
    int heldStep = 0, heldElement = -1;
    bool hasStepped = false;  // the held button did something already
};
