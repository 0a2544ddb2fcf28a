// Creates the nodes that layout files describe. Layouts can be nested: a node can stand for the content of
// another layout file.
#include "engine/ui/Layouts.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "engine/base/Faults.h"
#include "engine/draw/Sprite.h"
#include "engine/io/Files.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/LayoutFile.h"
#include "engine/ui/Timeline.h"

namespace engine {
namespace {

using SharedLayout = std::shared_ptr<const LayoutFile>;

std::unordered_map<std::string, SharedLayout>& parsedFiles() {
    // Never deleted, so that it outlives all static objects
    static auto* files = new std::unordered_map<std::string, SharedLayout>;
    return *files;
}

// Parsed files are stored by their full path, because the same name can lead to a different file after an
// update.
SharedLayout findFile(const std::string& name) {
    std::string path = Files::fullPath(name);
    auto& files = parsedFiles();
    if (const auto known = files.find(path); known != files.end()) return known->second;
    SharedLayout file = LayoutFile::read(name);
    if (file) files.emplace(path, file);
    return file;
}

// Creates the nodes of a layout, including the layouts that are nested in it.
class Builder {
public:
    // If the layout is missing or must not be nested here, the result is an empty node.
    Node* build(const std::string& name) {
        SharedLayout file = findFile(name);
        if (file && !mayNest(*file)) file = nullptr;
        Node* root = autoreleased(new LayoutRoot(file));
        root->setName(name);
        if (!file) return root;
        outerFiles.push_back(file.get());
        addNodes(root, file->nodes);
        outerFiles.pop_back();
        return root;
    }

    // If true, the result is incomplete.
    bool hasTooManyNodes() const { return nodeCount > maxNodes; }

private:
    static constexpr size_t maxDepth = 16, maxNodes = 20000;

    bool mayNest(const LayoutFile& file) const {
        const bool containsItself = std::ranges::count(outerFiles, &file);
        if (!containsItself && outerFiles.size() < maxDepth) return true;
        Faults::report(containsItself ? "layout that contains itself" : "layouts nested too deep", file.name,
                       outerFiles.back()->name);
        return false;
    }

    void addNodes(Node* parent, const std::vector<LayoutNode>& plans) {
        for (const LayoutNode& plan : plans) {
            ++nodeCount;
            if (hasTooManyNodes()) return;
            Node* node = plan.isNestedLayout() ? build(plan.file) : plan.factory(plan);
            applyPlan(node, plan);
            addNodes(node, plan.children);
            parent->addChild(node, plan.z, plan.tag);
        }
    }

    static void applyPlan(Node* node, const LayoutNode& plan) {
        node->setName(plan.name);
        node->setPosition(plan.position);
        if (plan.anchor) node->setAnchorPoint(*plan.anchor);
        // A nested layout has the size that its file gives, a sprite the size of its picture.
        const bool hasOwnSize = plan.isNestedLayout() || dynamic_cast<Sprite*>(node);
        if (plan.size && !hasOwnSize) node->setContentSize(*plan.size);
        // Nodes that can flip their picture have already done so. All others get a negative scale.
        const bool isMirrored = plan.isFlipped && !canFlipPicture(node);
        node->setScale(isMirrored ? -plan.scale.x : plan.scale.x, plan.scale.y);
        node->setRotation(plan.degrees);
        node->setOpacity(plan.opacity);
        node->setColor(plan.color);
        node->setVisible(plan.isVisible);
        node->setTintsChildren(true);
        auto* widget = dynamic_cast<Widget*>(node);
        if (!widget) return;
        if (plan.isTouchEnabled) widget->setTouchEnabled(*plan.isTouchEnabled);
        widget->setSwallowTouches(plan.swallowsTouches);
    }

    static bool canFlipPicture(Node* node) {
        return dynamic_cast<Sprite*>(node) || dynamic_cast<ImageView*>(node);
    }

    // The files that contain the current node, starting with the outermost
    std::vector<const LayoutFile*> outerFiles;
    size_t nodeCount = 0;
};

}  // namespace

Node* Layouts::load(const std::string& name) {
    Builder builder;
    Node* root = builder.build(name);
    if (builder.hasTooManyNodes()) Faults::report("layout with too many nodes", name);
    return root;
}

Timeline* Layouts::timeline(const std::string& name) {
    SharedLayout file = findFile(name);
    return Timeline::create(file ? file : std::make_shared<LayoutFile>());
}

void Layouts::forget() {
    parsedFiles().clear();
}

}  // namespace engine
