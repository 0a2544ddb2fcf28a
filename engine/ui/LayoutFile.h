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

// One node as a layout file describes it, ready to be made any number of times.
struct LayoutNode {
    std::function<Node*(const LayoutNode&)> make;  // with what only its type has; none: another file's nodes
    std::string file;
    std::string name;
    Vec2 at, scale{1, 1};
    std::optional<Vec2> anchor;  // else that of its type
    std::optional<Size> size;    // else that of its content
    float turn = 0;
    int tag = -1, z = 0, opacity = 255;
    Color3B color;
    std::optional<bool> touch;  // else as its type does
    bool swallow = true, visible = true, flip = false;
    std::vector<LayoutNode> nodes;
};

// A parsed layout, shared by all that is made of it.
struct LayoutFile {
    std::string name;
    Size size;
    std::vector<LayoutNode> nodes;
    float length = 0;  // last frame
    std::unordered_map<std::string, std::pair<float, float>> ranges;
    std::unordered_map<std::string, Tracks> tracks;  // by node name

    static std::shared_ptr<const LayoutFile> read(const std::string& name);  // null when missing or broken
};

// What a layout file becomes. The names below it are the file's own: tracks of others do not reach in.
class LayoutRoot : public Node {
public:
    explicit LayoutRoot(std::shared_ptr<const LayoutFile> file);
    const LayoutFile* getFile() const { return file.get(); }

private:
    std::shared_ptr<const LayoutFile> file;
};

}  // namespace engine
