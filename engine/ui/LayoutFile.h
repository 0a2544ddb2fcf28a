#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/scene/Node.h"
#include "engine/skeleton/Tracks.h"

namespace engine {

// The description of a node in a layout file. It can be turned into any number of nodes.
struct LayoutNode {
    // A function that creates the node and sets the properties that only nodes of its type have. Empty for
    // nested layouts.
    std::function<Node*(const LayoutNode&)> factory;
    std::string file;  // the name of the nested layout's file
    bool isNestedLayout() const { return !factory; }

    std::string name;
    Vec2 position, scale{1, 1};
    std::optional<Vec2> anchor;  // by default, the anchor of its type
    std::optional<Size> size;    // by default, the size of its content
    float degrees = 0;
    int tag = -1, z = 0, opacity = 255;
    Color3B color;
    std::optional<bool> isTouchEnabled;  // the default depends on the type
    bool swallowsTouches = true, isVisible = true, isFlipped = false;
    std::vector<LayoutNode> children;
};

// A parsed layout file. All nodes and timelines that are created from it share it.
struct LayoutFile {
    std::string name;
    Size size;
    std::vector<LayoutNode> nodes;
    float lastFrame = 0;                                              // of its timeline
    std::unordered_map<std::string, std::pair<float, float>> ranges;  // first and last frame, by name
    std::unordered_map<std::string, Tracks> tracks;  // by the names of the nodes that they move

    static std::shared_ptr<const LayoutFile> read(const std::string& name);  // null if missing or corrupt
};

// The root of the nodes that are created from a layout file. Timelines of outer layouts do not affect the
// nodes below this root, even if their names match.
class LayoutRoot : public Node {
public:
    explicit LayoutRoot(std::shared_ptr<const LayoutFile> file);
    const LayoutFile* getFile() const { return file.get(); }

private:
    std::shared_ptr<const LayoutFile> file;
};

}  // namespace engine
