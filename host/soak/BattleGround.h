#pragma once

#include <string>

#include "GameApplication.h"
#include "host/TemporaryFolder.h"

// The game with its resources and tables, but without a server and a player. Battles can be played while this
// object exists.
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
