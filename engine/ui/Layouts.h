#pragma once

#include <string>

#include "engine/Forward.h"

namespace engine {

// Loads layout files. Each file contains a tree of widgets and a timeline that animates them.
class Layouts {
public:
    // Creates the widgets of a layout. If the file is missing or corrupt, this is reported, and the result is
    // an empty node.
    static Node* load(const std::string& name);
    // Creates a timeline for a layout. Never returns null. Each node needs a timeline of its own.
    static Timeline* timeline(const std::string& name);
    static void forget();  // frees the parsed files
};

}  // namespace engine
