// Requests go nowhere until the transport is built.
#include "NetWork/NetworkManager.h"
#include "engine/base/Log.h"

NetworkManager* NetworkManager::getInstance() {
    static auto* manager = new NetworkManager;
    return manager;
}

void NetworkManager::createRequesData(const std::string&, bool) {}

void NetworkManager::RequestUrlAddress(const std::string& path, bool) {
    urlPath = path;
    log("not sent: %s", path.c_str());
}
