#pragma once

#include "Prelude.h"
#include "UI/Team/ExpBar.h"
#include "engine/scene/Node.h"

// Shows on the player's panel of a result screen how their experience rises to the new total, one point at a
// time.
//
// Add this node to the panel, and then call `show` and `rise`. If a new panel replaces the old one, do the
// same again: the experience continues to rise from where it was.
class RisingExp : public Node {
public:
    static RisingExp* create(const ExpBar& bar);
    void show();
    void rise();

private:
    explicit RisingExp(const ExpBar& bar) : bar(bar) {}
    void addPoint(float);
    void pauseAtFullBar();

    ExpBar bar;
};
