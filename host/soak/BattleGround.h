#pragma once

#include <string>

#include "GameApplication.h"
#include "host/OwnFolder.h"

// The game with its tables and nobody else: all that a battle needs.
class BattleGround {
public:
    explicit BattleGround(const std::string& tables = "");  // their folder; "": those of the pack
    ~BattleGround();

    bool isReady = false;  // else `tools/pack` has made no tables

private:
    const OwnFolder folder;
    GameApplication application;
};
