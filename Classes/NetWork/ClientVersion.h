#pragma once

// The game sends these values with the login and with the request for the notices.
constexpr const char* clientVersion = "1.0.11";
constexpr const char* serverRegion = "iOS_Asia";  // the same on all platforms
