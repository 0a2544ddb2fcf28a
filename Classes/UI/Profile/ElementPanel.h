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
    enum Mode { Normal, Distributing };  // adding single points, or distributing all of them again
    enum TitleChange { Silent, Celebrated };
    struct ElementView {
        WeakPtr<Text> title;
        WeakPtr<Node> gem, glow;
        WeakPtr<Node> detail, edit;  // the cells for the two modes
        int titlePoints = 0;         // the number of points that earned the title on display
    };
    // A button that the player is pressing, in the mode `Distributing`.
    struct HeldButton {
        int element;
        int step;                 // 1 if the button adds points, -1 if it takes them back
        bool hasStepped = false;  // the button has already changed the points
    };

    static constexpr float cellWidth = 234;
    static constexpr float detailX = 36, editX = 15 + cellWidth;  // of the two cells in the normal mode

    // --- ElementPanel.cpp
    void addElement(int element);
    void addGem(ElementView& view, int element);
    void addCells(ElementView& view, int element);
    void addBars();
    Node* addBar(const char* file);
    void refresh(TitleChange change);
    void showTitle(ElementView& view, int points, TitleChange change);
    void addHalo(Node* text);
    void shine(int element);
    int freePoints() const;
    void continueTutorial();
    void UpElementPoint(int element);
    void UpDateUserInfo(Ref*);

    // --- PointDistribution.cpp
    void startDistributing();
    void showMode(Mode newMode);
    void dropBar(Node* bar);
    void slideCells();
    void touchStepButton(int step, int element, TouchPhase phase);
    void repeatStep(float);
    void takeStep();
    void clearPoints();
    void confirm();
    void UpDateUILayer(Ref*);

    std::array<ElementView, elementCount> views;
    WeakPtr<Node> layout, normalBar, distributingBar;
    std::optional<int> raisedElement;  // the element whose new point the server has to confirm

    Mode mode = Normal;
    std::optional<HeldButton> held;
    std::array<int, elementCount> draft{};  // the new distribution; all 0 in the normal mode
    std::array<int, elementCount> sent{};   // the distribution that the server has to confirm
};
