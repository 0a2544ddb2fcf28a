/*
 * Moves the test server's clock forward by sending its "clock" control wish.
 */
#pragma once

#include "TestServer.h"

constexpr int minute = 60, hour = 60 * minute, day = 24 * hour, week = 7 * day;  // in seconds

inline void advanceClock(TestServer& server, int seconds) {
    server.control("clock", Json::object({{"add", seconds}}));
}
