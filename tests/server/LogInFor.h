#pragma once

#include "RequestCases.h"
#include "TestServer.h"

// A case tests that a request is granted, that it is refused, or both. If it tests only one of them, `reply`
// or `refusedWhen` is empty.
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
