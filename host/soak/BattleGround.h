#pragma once

#include "GameApplication.h"
#include "host/OwnFolder.h"

// The game with its tables and nobody else: all that a battle needs.
class BattleGround {
public:
    BattleGround();
    ~BattleGround();

    bool isReady = false;  // else `tools/pack` has made no tables

private:
    const OwnFolder folder;
    GameApplication application;
};
