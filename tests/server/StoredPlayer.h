#pragma once

#include <functional>

#include "TestServer.h"
#include "server/store/Player.h"

// The player of a client as the server stores it, with named fields.
inline Player storedPlayer(TestClient& client) {
    return toPlayer(client.stored());
}

// Changes the stored player. The client does not notice the change before the next reply.
inline void changePlayer(TestClient& client, const std::function<void(Player&)>& change) {
    Player player = storedPlayer(client);
    change(player);
    client.change(toJson(player).write());
}
