#pragma once

#include "SessionTest.h"

// The two arenas at the entrance. The chosen one is in front of the other.
inline constexpr engine::Vec2 normalArena{100, 300}, eliteArena{1100, 300}, arenaInFront{660, 400};

// A player at the arenas' entrance. They have already finished one run, so the Elite Arena is unlocked.
class ArenaFixture : public SessionTest {
protected:
    // Logs in a new player and opens the entrance. `patch` changes the player's record first.
    void enterAs(const std::string& patch = "{}") {
        logInAs({R"({"lv":20,"coin":5000,"stamina":90,"counts":{"arenaRuns":1}})", patch});
        game->arenaEntranceTab = ArenaOpponent::Computer;
        open(Stage::ArenaEntrance);
    }
    static void openArenaInFront() { tapAndWait(arenaInFront); }
};
