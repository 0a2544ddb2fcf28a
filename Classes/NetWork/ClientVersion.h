#pragma once

// What the game tells the server about itself, with the request for the notices and with the login.
constexpr const char* clientVersion = "1.0.11";
constexpr const char* serverRegion = "iOS_Asia";  // on all platforms
