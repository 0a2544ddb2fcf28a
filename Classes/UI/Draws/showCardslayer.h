#pragma once

#include <vector>

#include "UI/Draws/CardReveal.h"

// Shows the cards from a pack. They fly in with their backs up, and the player turns them over one by one.
// After the last one a button appears; it closes this screen and runs the callback of the screen that opened
// it.
class showCardslayer : public CardReveal {
public:
    static showCardslayer* create();
    bool init() override;

    void Cardscallback(Ref* back);
    void closelayer(Ref*);

private:
    void flash();
    void addBack(size_t index);
    void addFace(Node* face, Vec2 place);
    void addConfirm();
    void turnOver(Node* back, Node* face);
    void leave();

    std::vector<std::string> drawn;    // the ids of the cards; the server draws up to three
    std::vector<WeakPtr<Node>> faces;  // the fronts of the cards turned over so far
    WeakPtr<Node> confirm;
    enum class Phase { FlyingIn, Turning, Closing };
    Phase phase = Phase::FlyingIn;  // the player can only turn and take the cards in the phase `Turning`
};
