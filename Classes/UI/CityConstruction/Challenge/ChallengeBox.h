#pragma once

#include "Parse/GameRecords.h"
#include "Prelude.h"
#include "engine/scene/Node.h"

// The panel with the box of a challenge floor, which the texts call a chest. When the player has passed all
// rooms, they can open the box once; then they have to pass the rooms again. Each opening costs a claim. The
// player has a few claims and gets a new one every few hours.
class ChallengeBox {
public:
    enum Flames { Burn, DieDown };

    void start(Node* boxPanel);
    void show(const ChallengeUserData& floor);  // the claims, and a glow if the player can open the box
    void playFlames(Flames flames);             // around the box

private:
    Spine* addFlames(const char* name, int z, Flames flames);

    WeakPtr<Node> panel;
    WeakPtr<Node> glow, embers, rays;
};

// Adds the claims that have become available since the last reply, because the server sends no message about
// them.
void addNewClaims(ChallengeUserData& floor);
