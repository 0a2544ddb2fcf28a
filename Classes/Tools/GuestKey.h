#pragma once

#include <string>

// The only key to a guest's account, in a small file of its own: the settings may be damaged, or find no
// room.
class GuestKey {
public:
    static std::string read();  // "" when there is none, or it is damaged
    // Whether it is on the disk now. An empty one keeps the room for the next.
    static bool keep(const std::string& uid);
    // What the phone's store, the analytics and whoever sees a picture of the player's page may know: it
    // tells players apart and opens nothing.
    static std::string alias(const std::string& uid);
};
