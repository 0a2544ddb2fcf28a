#pragma once

#include <string>

#include "CoreFight/Cards/CardSprite.h"
#include "StateFixture.h"
#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"

// A running scene with a field for cards. It uses tiny layouts, and every animation lasts half a second.
class BattleTest : public StateTest {
protected:
    BattleTest();
    ~BattleTest() override;

    static void playFor(double seconds);  // at 60 frames per second

    // Adds a blue card with 7 attack, 5 armour and 20 hit points to the field. Places 0 to 3 are the
    // player's, 4 to 7 the enemy's.
    CardSprite* addCard(int place = 0);
    static void giveStatus(CardSprite* card, int status);  // a `Status`, which takes effect at once

    void write(const std::string& name, const std::string& bytes);  // creates a file that the game finds

    RefPtr<Scene> scene;
    WeakPtr<Layer> field;
};
