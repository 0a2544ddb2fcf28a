/*
 * Points the engine at its folders, loads the resources and then fills the game's configuration
 * tables, from which `CGameData` builds its cards. If a table is missing, the object still exists
 * but `isReady` stays false, so callers must check it before they play.
 */
#include "host/soak/BattleGround.h"

#include <cstdio>
#include <fstream>
#include <iterator>
#include <string>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/ConfigTables.h"
#include "engine/io/Files.h"
#include "engine/scene/Director.h"
#include "host/Game.h"
#include "host/Places.h"

namespace {

bool loadTables(const std::string& folder) {
    for (const NamedTable& config : configTables()) {
        std::ifstream file(folder + "/" + config.replyName + ".json");
        // Stops at the first table that cannot be opened, before any card data is created.
        if (!file) return false;
        *config.table = std::string(std::istreambuf_iterator<char>(file), {});
    }
    CGameData* game = CGameData::getInstance();
    RequestData::getInstance()->parse_aniData(game->aniConfig);
    game->createAllCardData();
    return true;
}

}  // namespace

BattleGround::BattleGround(const std::string& tables) {
    engine::Files::setWritablePath(folder.path);
    engine::Files::setResourceRoots({Places::pack() + "/packaged", Places::pack() + "/unpacked"});
    application.loadResources();
    // Some battles report their result. With port 0, these requests fail, so they cannot reach a server that
    // the user has started on this machine.
    Game::useServers("127.0.0.1:0", "0");
    isReady = loadTables(tables.empty() ? Places::pack() + "/tables" : tables);
    if (!isReady) std::fprintf(stderr, "The game's tables are missing. Run tools/pack.\n");
}

BattleGround::~BattleGround() {
    // The members are destroyed after this body, so the application and the temporary folder still
    // exist during the reset.
    engine::Director::getInstance()->reset();
}
