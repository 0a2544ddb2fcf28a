#pragma once

#include <functional>
#include <string>
#include <vector>

#include "UI/UIBaseLayer.h"
#include "engine/scene/Node.h"

// The flags of the player's conquered cities in a row, one of which a team carries. A tap or an arrow chooses
// another one; a finger that stays on a flag reads what it gives.
//
// Choosing only asks: the owner confirms when the flag is really carried.
class FlagStrip : public Node {
public:
    using Choice = std::function<void(const std::string& cityId)>;

    // The bar is a layout with two arrows; `size` is that of the window onto the flags.
    static FlagStrip* create(Node* bar, Size size, const std::string& carried, Choice chosen);
    using Node::init;
    bool init(Node* bar, Size size, const std::string& carried, Choice chosen);
    void onExit() override;

    void confirm(const std::string& cityId);  // marks it; one that is not here marks none
    bool isEmpty() const { return flags.empty(); }

private:
    struct Flag {
        std::string cityId;
        WeakPtr<Button> button;
    };
    void addFlags(ScrollView* window);
    void addPlaceholder(ScrollView* window);
    void press(size_t flag);
    void letGo();
    void choose(size_t flag);
    void step(int way);
    void showArrows();
    void showDetails(float);
    int indexOf(const std::string& cityId) const;  // -1: not here
    void mark(int flag, int opacity);

    std::vector<Flag> flags;
    WeakPtr<Button> leftArrow, rightArrow;
    WeakPtr<Node> details;
    int carried = -1, selected = -1, held = -1;
    bool wasHeldLong = false;
    Choice chosen;
};
