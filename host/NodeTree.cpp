// Describes the nodes on the screen as text, and finds a visible node by its name or text.
#include "host/NodeTree.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>
#include <typeinfo>

#include "engine/base/Format.h"
#include "engine/draw/BitmapLabel.h"
#include "engine/draw/Label.h"
#include "engine/scene/Node.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/Text.h"

using engine::Node;

namespace {

std::string typeOf(const Node& node) {
    std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(typeid(node).name(), nullptr, nullptr, nullptr), std::free);
    const std::string type = name ? name.get() : "Node";
    const std::string prefix = "engine::";
    return type.starts_with(prefix) ? type.substr(prefix.size()) : type;
}

engine::Rect boxOnScreen(const Node& node) {
    engine::Rect box = node.getBoundingBox();  // relative to the parent
    // `boxAround` only takes a size, so the position has to be a part of the transform.
    engine::Affine place{1, 0, 0, 1, box.origin.x, box.origin.y};
    return boxAround(node.getParent() ? node.getParent()->toWorld() * place : place, box.size);
}

void describe(Node* node, int depth, std::string& lines) {
    lines.append(static_cast<size_t>(depth) * 2, ' ');
    lines += typeOf(*node);
    if (!node->getName().empty()) lines += " " + node->getName();
    if (std::string text = textOf(node); !text.empty()) lines += " \"" + text + "\"";
    engine::Rect box = boxOnScreen(*node);
    lines += engine::format(" (%.0f, %.0f, %.0f, %.0f)", box.getMinX(), box.getMinY(), box.size.width,
                            box.size.height);
    if (!node->isVisible()) lines += " hidden";
    lines += '\n';
    for (Node* child : node->getChildren()) describe(child, depth + 1, lines);
}

}  // namespace

std::string textOf(Node* node) {
    if (auto* text = dynamic_cast<engine::Text*>(node)) return text->getString();
    if (auto* text = dynamic_cast<engine::BitmapText*>(node)) return text->getString();
    if (auto* label = dynamic_cast<engine::Label*>(node)) return label->getString();
    if (auto* label = dynamic_cast<engine::BitmapLabel*>(node)) return label->getString();
    if (auto* box = dynamic_cast<engine::EditBox*>(node)) return box->getText();
    return "";  // the title of a button is a child node with its own text
}

std::string describeTree(Node* root) {
    std::string lines;
    if (root) describe(root, 0, lines);
    return lines;
}

Node* findShown(Node* root, const std::string& nameOrText) {
    if (!root || !root->isVisible()) return nullptr;
    const auto& children = root->getChildren();
    for (size_t i = children.size(); i-- > 0;) {  // the last child is drawn on top
        if (Node* found = findShown(children[i], nameOrText)) return found;
    }
    const bool isWanted = root->getName() == nameOrText || textOf(root) == nameOrText;
    return isWanted ? root : nullptr;
}
