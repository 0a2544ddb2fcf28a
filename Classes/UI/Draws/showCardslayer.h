#pragma once

#include <vector>

#include "UI/Draws/CardReveal.h"

// The cards out of a pack. They fly in with their backs up, and the player turns one after the other. Once
// all lie open he takes them, and the opener is called back.
class showCardslayer : public CardReveal {
public:
    static showCardslayer* create();
    bool init() override;

    void Cardscallback(Ref* back);
    void closelayer(Ref*);

private:
    void flash();
    void addBack(size_t card);
    void addConfirm();
    void showConfirm();
    void turnOver(Node* back, Node* face);
    void leave();

    std::vector<std::string> drawn;
    std::vector<WeakPtr<Node>> faces;  // in the order in which he turned them
    WeakPtr<Node> confirm;
    bool isReady = false;  // the cards lie in their places
    bool isClosing = false;
};
