#include "host/Game.h"

#include "CoreFight/Cards/GameMath.h"
#include "GameApplication.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "Tools/Settings.h"

std::unique_ptr<engine::Application> Game::make() {
    GameMath::getInstance();  // seeds itself by the clock at its first use: a host's own seed comes after it
    return std::make_unique<GameApplication>();
}

void Game::useServers(const std::string& http, const std::string& sockets) {
    Settings::current().gameServer = http;
    if (!sockets.empty()) Settings::current().socketServer = sockets;
}

bool Game::runStage(int number) {
    return SceneManager::getInctanse()->RunScece(static_cast<enum_LyaerStage>(number));
}

void Game::forgetPlayer() {
    CGameData::forget();
}
