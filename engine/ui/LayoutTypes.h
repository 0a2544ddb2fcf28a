#pragma once

#include "engine/ui/LayoutFile.h"

namespace engine {

class JsonPart;

using NodeFactory = std::function<Node*(const LayoutNode&)>;

// Reads the members that only nodes of this type have, for example the title of a button. Returns a function
// that creates nodes with these values. Unknown types are reported and read as plain nodes.
NodeFactory readFactory(const std::string& type, JsonPart& part);

}  // namespace engine
