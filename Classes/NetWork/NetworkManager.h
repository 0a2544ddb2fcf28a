#pragma once

#include <string>

#include "Forward.h"
#include "Prelude.h"
#include "engine/scene/Layer.h"

// Takes the requests to the game server there and the replies back: signs the text, shows the wait overlay
// and reports what went wrong. It is a layer without a picture, for the timers that come with one.
class NetworkManager : public Layer {
public:
    static NetworkManager* getInstance();

    // First the body of the request, then its path, which sends it.
    void createRequesData(const std::string& json, bool showWait);
    void RequestUrlAddress(const std::string& path, bool keepUrl);

    std::string urlPath;  // of the current request
};
