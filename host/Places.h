#pragma once

#include <string>

// Finds files that belong to this program. They are searched for next to the program and in the folders above
// it, so that programs in all build folders find them.
struct Places {
    static std::string pack();    // the folder of the resource pack; "" if it has not been made yet
    static std::string server();  // the server program; "" if it has not been built yet
};
