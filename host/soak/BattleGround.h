#pragma once

#include <string>

#include "GameApplication.h"
#include "host/TemporaryFolder.h"

// Loads everything that a battle needs: the game with its resources and tables, but no server and no player.
class BattleGround {
public:
    explicit BattleGround(
        const std::string& tables = "");  // folder of the tables; "" for those in the resource pack
    ~BattleGround();

    bool isReady = false;  // false if the tables are missing

private:
    const TemporaryFolder folder;
    GameApplication application;
};
