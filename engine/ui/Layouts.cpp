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

using Shared = std::shared_ptr<const LayoutFile>;

std::unordered_map<std::string, Shared>& parsedFiles() {
    static auto* files = new std::unordered_map<std::string, Shared>;
    return *files;
}

// Parsed files are known by their full path: the same name may mean another file tomorrow.
Shared findFile(const std::string& name) {
    std::string path = Files::fullPath(name);
    auto& files = parsedFiles();
    if (auto known = files.find(path); !path.empty() && known != files.end()) return known->second;
    Shared file = LayoutFile::read(name);
    if (file) files.emplace(path, file);
    return file;
}

// Makes one tree, with the files nested in it.
class Builder {
public:
    Node* build(const std::string& name) {
        Shared file = findFile(name);
        if (file && !allowed(*file)) file = nullptr;
        Node* root = handOut(new LayoutRoot(file));
        root->setName(name);
        if (!file) return root;
        open.push_back(file.get());
        fill(root, file->nodes);
        open.pop_back();
        return root;
    }

private:
    static constexpr size_t mostFiles = 16, mostNodes = 20000;

    bool allowed(const LayoutFile& file) const {
        bool holdsItself = std::ranges::count(open, &file);
        if (!holdsItself && open.size() < mostFiles) return true;
        Faults::report(holdsItself ? "layout that holds itself" : "layouts nested too deep", file.name,
                       open.back()->name);
        return false;
    }

    void fill(Node* parent, const std::vector<LayoutNode>& nodes) {
        for (const LayoutNode& plan : nodes) {
            if (++made > mostNodes) {
                if (made == mostNodes + 1) Faults::report("layout with too many nodes", open.front()->name);
                return;
            }
            Node* node = plan.make ? plan.make(plan) : build(plan.file);
            place(node, plan);
            fill(node, plan.nodes);
            parent->addChild(node, plan.z, plan.tag);
        }
    }

    static void place(Node* node, const LayoutNode& plan) {
        auto* widget = dynamic_cast<Widget*>(node);
        bool hasOwnSize = plan.make == nullptr || dynamic_cast<Sprite*>(node);
        node->setName(plan.name);
        node->setTag(plan.tag);
        node->setPosition(plan.at);
        if (plan.anchor) node->setAnchorPoint(*plan.anchor);
        if (plan.size && !hasOwnSize) node->setContentSize(*plan.size);
        bool mirrored = plan.flip && !hasFlip(node);
        node->setScale(mirrored ? -plan.scale.x : plan.scale.x, plan.scale.y);
        node->setRotation(plan.turn);
        node->setOpacity(plan.opacity);
        node->setColor(plan.color);
        node->setVisible(plan.visible);
        node->handDownTint(true);
        if (!widget) return;
        if (plan.touch) widget->setTouchEnabled(*plan.touch);
        widget->setSwallowTouches(plan.swallow);
    }

    static bool hasFlip(Node* node) { return dynamic_cast<Sprite*>(node) || dynamic_cast<ImageView*>(node); }

    std::vector<const LayoutFile*> open;  // from the outermost to the one being made
    size_t made = 0;
};

}  // namespace

Node* Layouts::load(const std::string& name) {
    return Builder().build(name);
}

Timeline* Layouts::timeline(const std::string& name) {
    Shared file = findFile(name);
    return Timeline::create(file ? file : std::make_shared<LayoutFile>());
}

void Layouts::forget() {
    parsedFiles().clear();
}

}  // namespace engine
