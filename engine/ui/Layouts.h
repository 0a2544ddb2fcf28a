#pragma once

#include <string>

#include "engine/Forward.h"

namespace engine {

// Layout files: trees of widgets, and the timelines that move them.
class Layouts {
public:
    // A new tree each time; the parsed file is shared. A missing or broken file gives an empty node.
    static Node* load(const std::string& name);
    // One for each node that plays it. Never null.
    static Timeline* timeline(const std::string& name);
    static void forget();  // drops the parsed files
};

}  // namespace engine
