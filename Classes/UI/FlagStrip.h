#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "UI/UIBaseLayer.h"
#include "engine/scene/Node.h"

// A row with the flags of all cities that the player has conquered. A team carries one of them.
//
// A tap on a flag or an arrow selects another flag and calls `Choice`. The screen then assigns the flag to
// the team, which may require a server request, and calls `confirm`. A long press on a flag shows its
// bonuses.
class FlagStrip : public Node {
public:
    using Choice = std::function<void(const std::string& cityId)>;

    // `bar` is the layout with the two arrows, and `size` is the visible size of the row.
    static FlagStrip* create(Node* bar, Size size, const std::string& carried, Choice onChoice);
    using Node::init;
    bool init(Node* bar, Size size, const std::string& carriedCity, Choice callback);
    void onExit() override;

    // Marks the flag that the team carries and cancels any other selection. If the strip does not contain
    // this flag, nothing is marked.
    void confirm(const std::string& cityId);
    bool isEmpty() const { return flags.empty(); }

private:
    struct Flag {
        std::string cityId;
        WeakPtr<Button> button;
    };
    void addFlags(ScrollView* window);
    void addPlaceholder(ScrollView* window);
    void press(size_t flag);
    void endPress();
    void choose(size_t flag);
    void step(int direction);  // -1: to the left, 1: to the right
    void showDetails(float);
    std::optional<size_t> indexOf(const std::string& cityId) const;
    void showSelection();
    int opacityOf(size_t flag) const;

    std::vector<Flag> flags;
    WeakPtr<Button> leftArrow, rightArrow;
    std::optional<size_t> carried;   // the flag of the team
    std::optional<size_t> selected;  // the team's flag, or another one that is not confirmed yet
    struct Press {
        size_t flag;
        bool isLong = false;
    };
    std::optional<Press> held;  // while a finger is on a flag
    WeakPtr<Node> details;      // the board with the bonuses, during a long press
    Choice onChoice;
};
