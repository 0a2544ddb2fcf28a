#pragma once

#include <string>

namespace engine {
class Node;
}

// The text that a node displays; "" if it is not a text, label or text field.
std::string textOf(engine::Node* node);

// Lists a node and everything below it, with one line for each node: type, name, text, position and size on
// the screen (left, bottom, width, height), and "hidden" if the node is invisible.
std::string describeTree(engine::Node* root);

// Returns the topmost visible node with exactly this name or text, even outside the screen, or null.
engine::Node* findShown(engine::Node* root, const std::string& nameOrText);
