#pragma once

#include <string>

#include "CoreFight/Cards/CardSprite.h"
#include "StateFixture.h"
#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"

// A running scene with a field on which cards can stand. Layouts and animations are the smallest that do:
// every animation lasts half a second.
class BattleTest : public StateTest {
protected:
    BattleTest();
    ~BattleTest() override;

    static void seconds(double length);

    // Armour 5 and 20 hit points unless it is told otherwise; on the field and at its place.
    CardSprite* card(int tagID = 0);

    void write(const std::string& name, const std::string& bytes);  // a file that the game finds

    RefPtr<Scene> scene;
    WeakPtr<Layer> field;
};
