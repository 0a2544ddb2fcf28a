#pragma once

#include "SceneManager.h"
#include "SessionTest.h"

// The hub's ring with four types of fights. At first, the ladder is in front, the conquest on the left, the
// city war behind and the arena on the right.
namespace ring {
inline constexpr engine::Vec2 front{667, 390}, left{330, 395}, behind{667, 620}, right{1004, 395};
}

class HubFixture : public SessionTest {
protected:
    HubFixture() { startAs(); }
    // Logs in a new player and opens the hub. `patch` changes the player's record first.
    void startAs(const std::string& patch = "{}") {
        logInAs({guidesSeen(), R"({"lv":20,"stamina":30,"diamond":500,"capital_city":"0","nature_remain":0})",
                 withCity("0", CityStatus::Conquered), patch});
        game->hubPageIndex = 0;
        openHub();
    }
    static void openHub() {
        constexpr float secondsUntilRingTurns = 1.2f;
        // Leaves the hub first, because it cannot be opened twice in a row.
        SceneManager::getInctanse()->RunScece(Stage::Login);
        RequestData::getInstance()->isLoaded = true;  // the player is still logged in
        SceneManager::getInctanse()->RunScece(Stage::Hub);
        play(secondsUntilRingTurns);
    }
};
