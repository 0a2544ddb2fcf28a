#pragma once

#include <string>

namespace engine {
class Node;
}

// What a node shows as text; "" when it has none.
std::string textOf(engine::Node* node);

// One line for each node: type, name, text, its box on the screen (left, bottom, width, height), "hidden".
std::string describeTree(engine::Node* root);

// The topmost visible node of this name or text; null when there is none.
engine::Node* findShown(engine::Node* root, const std::string& nameOrText);
