#pragma once

#include <functional>

#include "Prelude.h"
#include "UI/Team/Standing.h"
#include "engine/scene/Node.h"

// The badge on the ladder panel of a result screen. It shows the player's standing and, after a duel, changes
// one star or grade per second until it shows the new standing. When the panel is removed, the animation ends
// with it.
class StandingChange : public Node {
public:
    static StandingChange* addTo(Node* panel, bool isVictory);
    void show(const Standing& standing);
    // `onLastStep` runs when the badge shows the standing `after`, while its last effect is still playing.
    void play(const Standing& before, const Standing& after, float delaySeconds,
              std::function<void()> onLastStep);

    bool areStarsMoving() const { return phase == Phase::Moving; }
    bool isOver() const { return phase == Phase::Over; }

private:
    enum class Phase {
        Moving,   // the badge is changing, or its last star is still flying
        Settled,  // the badge shows the new standing, but no pop-up may hide it yet
        Over      // or there is nothing to animate
    };
    void step(float);
    void replaceBadge(StarStep lastStep);
    void playStep(StarStep step, Node* changedStar);
    void flyInStar(Node* darkStar);

    bool isVictory = false;
    Phase phase = Phase::Over;
    Standing shown, target;
    std::function<void()> onLastStep;
    WeakPtr<Node> badge;
};
