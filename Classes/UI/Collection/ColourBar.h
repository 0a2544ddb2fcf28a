#pragma once

#include <functional>
#include <string>

#include "Forward.h"
#include "Numbers.h"
#include "Prelude.h"
#include "engine/draw/ClippingNode.h"

// A bar with a stone for each colour, from which the player chooses the colour of the cards in the handbook.
// It slides in from the left. After a choice or a tap outside, it slides out again and is removed.
class ColourBar : public ClippingNode {
public:
    static constexpr int allColours = GemColour::energies;  // a choice in addition to the six colours
    static std::string stoneOf(int colour);                 // a picture

    using Choice = std::function<void(int colour)>;
    static ColourBar* create(int currentColour, Choice onChoice);
    using ClippingNode::init;
    bool init(int currentColour, Choice callback);
    bool isOpen() const { return !isClosing; }

private:
    void addStones(int currentColour);
    void closeByTapOutside();
    void choose(int colour);
    void close();

    Choice onChoice;
    WeakPtr<Node> bar;  // slides in, while this node clips the part outside the screen
    bool isClosing = false;
};
