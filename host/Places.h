#pragma once

#include <string>

// Where this program finds what belongs to it: beside itself or in a folder above, so that it works from
// every build folder.
struct Places {
    static std::string pack();    // the folder of the resource pack; "" when it was not made
    static std::string server();  // the server program; "" when it was not built
};
