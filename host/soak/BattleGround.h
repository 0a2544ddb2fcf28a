#pragma once

#include <string>

#include "GameApplication.h"
#include "host/TemporaryFolder.h"

// Loads everything that a battle needs: the game with its resources and tables, but no server and no player.
class BattleGround {
public:
    // `tables` is the folder of the tables; "" for those in the resource pack.
    explicit BattleGround(const std::string& tables = "");
    ~BattleGround();

    bool isReady = false;  // false if the tables are missing

private:
    const TemporaryFolder folder;
    GameApplication application;
};
