#pragma once

#include <array>
#include <optional>

#include "UI/UIBaseLayer.h"
#include "engine/scene/Touch.h"

// The panel that shows how many points each of the six elements has. The player can add single points, or
// take back all points and distribute them again, which costs an item.
//
// The server has to confirm every change. While the player is distributing the points, only this panel knows
// the new distribution (`draft`).
class ElementPanel : public UIBaseLayer {
public:
    static constexpr int elementCount = 6;

    static ElementPanel* create();
    bool init() override;

private:
    struct Element {
        WeakPtr<Text> title;
        WeakPtr<Node> gem, glow;
        WeakPtr<Node> detail, edit;  // the cells for the two modes
        int titlePoints = 0;         // the number of points that earned the title on display
    };

    static constexpr float cellWidth = 234;
    static constexpr float detailX = 36, editX = 15 + cellWidth;  // of the two cells in the normal mode

    void addElement(int element);
    void addGem(Element& shown, int element);
    void addCells(Element& shown, int element);
    void addBars();
    Node* addBar(const char* file);

    enum TitleChange { Silent, Celebrated };
    void refresh(TitleChange change);
    void showTitle(Element& shown, int points, TitleChange change);
    void addHalo(Node* text);
    int freePoints() const;
    void continueTutorial();

    void UpElementPoint(int element);
    // --- PointDistribution.cpp
    void startDistributing();
    void clearPoints();
    void confirm();
    enum Mode { Normal, Distributing };
    void showMode(Mode mode);
    void dropBar(Node* bar);
    void slideCells();
    void touchStepButton(int step, int element, TouchPhase phase);
    void repeatStep(float);
    void takeStep();

    void UpDateUserInfo(Ref*);
    void UpDateUILayer(Ref*);  // in PointDistribution.cpp
    void shine(int element);

    std::array<Element, elementCount> elements;
    std::array<int, elementCount> draft{};  // the new distribution
    std::array<int, elementCount> sent{};   // the distribution that the server has to confirm
    WeakPtr<Node> layout, normalBar, distributingBar;
    bool isDistributing = false;
    std::optional<int> raisedElement;  // gets a point as soon as the server has confirmed the change
    std::optional<int> heldElement;    // one of its buttons is being pressed
    int heldStep = 0;                  // 1 if this button adds points, -1 if it takes them back
    bool hasStepped = false;           // the held button has already added or taken back a point
};
