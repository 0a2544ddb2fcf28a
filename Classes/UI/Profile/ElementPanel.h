#pragma once

#include <array>

#include "UI/UIBaseLayer.h"
#include "engine/scene/Touch.h"

// The panel with the points that the player has given to the six elements. They can add single points, or
// take back all points and distribute them again, which costs an item.
//
// The server has to confirm every change. Until the player sends the new distribution, only this panel knows
// it.
class ElementPanel : public UIBaseLayer {
public:
    static constexpr int count = 6;

    static ElementPanel* create();
    bool init() override;

private:
    struct Element {
        WeakPtr<Text> title;
        WeakPtr<Node> gem, glow;
        WeakPtr<Node> detail, edit;  // the cells for the two modes
        int titled = 0;              // the points that determine the shown title
    };

    void addElement(int element);
    void addGem(Element& shown, int element);
    void addCells(Element& shown, int element);
    void addBars();
    Node* addBar(const char* file);

    enum TitleChange { Silent, Celebrated };
    void refresh(TitleChange change);
    void showTitle(Element& shown, int points, TitleChange change);
    int freePoints() const;

    void UpElementPoint(int element);
    void hold(int step, int element, TouchPhase phase);
    void repeatStep(float);
    void takeStep();

    void startDistributing();
    void clearPoints();
    void confirm();
    enum Mode { Normal, Distributing };
    void showMode(Mode mode);

    void UpDateUserInfo(Ref*);
    void UpDateUILayer(Ref*);
    void shine(int element);

    std::array<Element, count> elements;
    std::array<int, count> points{};  // the new distribution
    std::array<int, count> sent{};    // the distribution that the server has to confirm
    WeakPtr<Node> layout, normalBar, distributingBar;
    bool isDistributing = false;
    int raised = -1;  // the element to which the player has added a point
    int heldStep = 0, heldElement = -1;
    bool hasStepped = false;  // the held button has already changed a point
};
