#pragma once

#include <functional>
#include <vector>

#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Node.h"

// The row of cities below the handbook's cards, with an arrow at each end. It only displays the cities and
// reports taps. The handbook decides which city is marked.
class CityRow : public Node {
public:
    struct City {
        int id;
        int newCards;  // a badge shows this number, unless it is 0
    };
    struct Handlers {
        std::function<void(int index)> chooseCity;
        std::function<void(int direction)> step;  // -1 for the left arrow, 1 for the right one
    };
    static CityRow* create(Handlers handlers);
    using Node::init;
    bool init(Handlers callbacks);

    void fill(const std::vector<City>& cities);
    void mark(int index);  // call this after `fill`, which resets the frame and the arrows

private:
    Button* addArrow(Node* layout, const char* name, int direction);
    Button* addCity(int index, const City& city);

    Handlers handlers;
    WeakPtr<ScrollView> strip;
    WeakPtr<Node> frame;  // around the marked city
    std::vector<WeakPtr<Button>> buttons;
    WeakPtr<Button> leftArrow, rightArrow;
};
