// Reads layout files. A layout is a tree of nodes. This file reads the members that all nodes have, such as
// their position. LayoutTypes.cpp reads the members of single types, such as the title of a button.
//
// If a nested layout does not name its file, the whole layout is rejected. All other errors are only
// reported.
#include "engine/ui/LayoutFile.h"

#include <algorithm>

#include "engine/io/JsonFile.h"
#include "engine/ui/LayoutTypes.h"

namespace engine {
namespace {

// Returns nothing instead of (0, 0) if there are no two numbers, so a missing member differs from
// a real zero.
std::optional<Vec2> readOptionalPoint(JsonPart& part, std::string_view member) {
    const std::vector<float> xy = part.numbers(member, 2, 2);
    if (xy.empty()) return std::nullopt;
    return Vec2(xy[0], xy[1]);
}

// Reads the tree of one file and collects facts about it on the way: how often each name occurs,
// and whether a nested layout lacks its file. Both are complete only after `readNodes` has
// returned for the top of the file.
class NodeReader {
public:
    explicit NodeReader(const JsonFile& file) : file(file) {}

    // Calls `readNode` for each part, which calls this method again for its children. A part
    // without children gives an empty list and ends the recursion.
    std::vector<LayoutNode> readNodes(JsonPart& parent) {
        std::vector<LayoutNode> nodes;
        std::vector<JsonPart> parts = parent.parts("nodes");
        nodes.reserve(parts.size());
        for (JsonPart& part : parts) nodes.push_back(readNode(part));
        return nodes;
    }

    int numberOfNodesNamed(const std::string& name) const {
        const auto count = nameCounts.find(name);
        return count == nameCounts.end() ? 0 : count->second;
    }
    bool isFileMissing() const { return isFileOfNestedLayoutMissing; }

private:
    LayoutNode readNode(JsonPart& part) {
        LayoutNode node;
        node.name = part.text("name");
        // Counts in the whole tree, not per parent. Two nodes named "arm" at different depths give
        // 2, and `readTimeline` then reports a track for "arm".
        ++nameCounts[node.name];
        node.tag = part.integer("tag", -1);
        node.position = part.point("at");
        node.anchor = readOptionalPoint(part, "anchor");
        if (const auto size = readOptionalPoint(part, "size")) node.size = Size(size->x, size->y);
        node.scale = readScale(part);
        node.degrees = part.number("turn");
        node.opacity = part.integer("opacity", 255);
        Color4B color = part.color("color");
        // Drops the alpha of the colour; the opacity has its own member.
        node.color = {color.r, color.g, color.b};
        node.z = part.integer("z");
        node.isVisible = part.flag("visible", true);
        node.isFlipped = part.flag("flip");
        // Without the member, the node keeps its initial value, so "not given" is not turned into
        // false.
        if (part.has("touch")) node.isTouchEnabled = part.flag("touch");
        node.swallowsTouches = part.flag("swallow", true);
        readType(part, node);
        node.children = readNodes(part);
        return node;
    }

    // A nested layout gets a `file`, and every other type a `factory`. A missing file name does
    // not stop the reading, so errors in later nodes are still reported before `LayoutFile::read`
    // rejects the layout.
    void readType(JsonPart& part, LayoutNode& node) {
        const std::string type = part.text("type", "node");
        if (type != "layout") {
            node.factory = readFactory(type, part);
            return;
        }
        node.file = part.text("file");
        if (!node.file.empty()) return;
        file.report("missing member", "file", node.name);
        isFileOfNestedLayoutMissing = true;
    }

    const JsonFile& file;
    std::unordered_map<std::string, int> nameCounts;
    bool isFileOfNestedLayoutMissing = false;
};

// Needs a reader that has already read all nodes, or each track would be reported as having no
// node. Reported tracks are stored nevertheless.
void readTimeline(JsonPart& top, const JsonFile& file, const NodeReader& reader, LayoutFile& layout) {
    JsonPart tracks = top.part("tracks");
    for (const std::string& name : tracks.names()) {
        const int count = reader.numberOfNodesNamed(name);
        if (count == 0) file.report("track without a node", name);
        if (count > 1) file.report("track of several nodes", name);
        Tracks moves = Tracks::read(tracks.part(name));
        layout.lastFrame = std::max(layout.lastFrame, moves.lastFrame());
        layout.tracks.emplace(name, std::move(moves));
    }
    // The member "length" overrides the last keyframe, which is only the default. With keyframes
    // up to 40, a length of 60 gives 60, no length gives 40, and a length of -5 gives 0.
    layout.lastFrame = std::max(0.0f, top.number("length", layout.lastFrame));

    JsonPart ranges = top.part("ranges");
    for (const std::string& name : ranges.names()) {
        auto ends = ranges.numbers(name, 2, 2);
        // A range without exactly two numbers is left out, so a lookup does not find it.
        if (!ends.empty()) layout.ranges[name] = {ends[0], ends[1]};
    }
}

}  // namespace

std::shared_ptr<const LayoutFile> LayoutFile::read(const std::string& name) {
    auto file = JsonFile::read(name, "layout");
    if (!file) return nullptr;
    auto layout = std::make_shared<LayoutFile>();
    layout->name = name;
    JsonPart top = file->top();
    layout->size = top.size("size");
    NodeReader reader(*file);
    layout->nodes = reader.readNodes(top);
    readTimeline(top, *file, reader, *layout);
    return reader.isFileMissing() ? nullptr : layout;
}

// Accepts null; the root then keeps its initial size. The check must use `file`, because `value`
// has been moved from.
LayoutRoot::LayoutRoot(std::shared_ptr<const LayoutFile> value) : file(std::move(value)) {
    setTintsChildren(true);
    if (file) Node::setContentSize(file->size);
}

}  // namespace engine
