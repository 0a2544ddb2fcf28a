#pragma once

#include "RequestCases.h"
#include "TestServer.h"

// `reply` is empty if a case only tests the refusal, and `refusedWhen` is empty if it only tests the reply.
inline bool testsReply(const RequestCase& test) {
    return !test.reply.empty();
}
inline bool testsRefusal(const RequestCase& test) {
    return !test.refusedWhen.empty();
}

// Logs in a new player and gives them everything they need for the server to grant the request.
inline void logInFor(const RequestCase& test, TestClient& client) {
    client.logInAs(grownPlayer);
    client.change(test.situation);
    client.logIn();  // sends the changed player to the client
}
