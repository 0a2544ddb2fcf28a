#pragma once

#include <string>

// The file with a guest's uid, which is the only key to their account. It is separate from the settings,
// because these may be damaged, or the disk may be too full to save them.
class GuestKey {
public:
    static std::string read();  // "" if the file is missing or damaged
    // Saves the uid. Returns false if that fails. An empty uid only reserves the space for the real one.
    static bool keep(const std::string& uid);
    // Returns a name for the player that may become public, for example in the analytics or in a screenshot.
    // It is different for every player, but nobody can log in with it.
    static std::string alias(const std::string& uid);
};
