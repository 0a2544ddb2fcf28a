#include "engine/skeleton/Skeleton.h"

#include <algorithm>

#include "engine/io/JsonFile.h"

namespace engine {
namespace {

class SkeletonReader {
public:
    SkeletonReader(const JsonFile& file, Skeleton& skeleton) : file(file), skeleton(skeleton) {}

    // Returns false if the part has no name of its own. Then the skeleton cannot be used, because parents and
    // tracks refer to names.
    bool readPart(JsonPart& source) {
        const std::string name = source.text("name");
        if (name.empty() || indices.contains(name)) {
            file.report(name.empty() ? "missing member" : "two parts with the same name",
                        name.empty() ? "name" : name);
            return false;
        }
        Skeleton::Part part;
        part.parent = findParent(source);
        part.picture = findPicture(source.text("picture"), name);
        part.position = source.point("at");
        part.anchor = source.point("anchor", {0.5f, 0.5f});
        part.scale = readScale(source);
        part.degrees = source.number("turn");
        part.opacity = source.number("opacity", 255);
        part.color = source.color("color");
        part.isVisible = source.flag("visible", true);
        const std::string blend = source.text("blend");
        part.isAdditive = blend == "add";
        if (!blend.empty() && !part.isAdditive) source.reportInvalid("blend");
        indices.emplace(name, static_cast<int>(skeleton.parts.size()));
        skeleton.parts.push_back(part);
        return true;
    }

    Skeleton::Animation readAnimation(JsonPart source) const {
        Skeleton::Animation animation;
        animation.trackOfPart.assign(skeleton.parts.size(), -1);
        JsonPart tracks = source.part("tracks");
        for (const std::string& name : tracks.names()) {
            const auto part = indices.find(name);
            if (part == indices.end()) {
                file.report("track without a part", name);
                continue;
            }
            animation.trackOfPart[static_cast<size_t>(part->second)] =
                static_cast<int>(animation.tracks.size());
            animation.tracks.push_back(Tracks::read(tracks.part(name)));
            animation.lastFrame = std::max(animation.lastFrame, animation.tracks.back().lastFrame());
        }
        animation.lastFrame = std::max(0.0f, source.number("length", animation.lastFrame));
        return animation;
    }

private:
    // A part can only be attached to one that comes before it in the file, because they are drawn in this
    // order.
    int findParent(JsonPart& source) const {
        const std::string name = source.text("in");
        if (name.empty()) return -1;
        const auto found = indices.find(name);
        if (found != indices.end()) return found->second;
        source.reportInvalid("in");
        return -1;
    }

    SpriteFrame* findPicture(const std::string& name, const std::string& part) const {
        if (name.empty()) return nullptr;
        const auto found = skeleton.pictures.find(name);
        if (found != skeleton.pictures.end()) return found->second;
        file.report("picture", name, part);
        return nullptr;
    }

    const JsonFile& file;
    Skeleton& skeleton;
    std::unordered_map<std::string, int> indices;  // of the parts, by name
};

}  // namespace

std::shared_ptr<const Skeleton> Skeleton::read(const std::string& json, const std::string& atlas) {
    const auto file = JsonFile::read(json, "skeleton");
    if (!file) return nullptr;
    const auto pictures = readSheet(atlas);
    if (!pictures) return nullptr;

    auto skeleton = std::make_shared<Skeleton>();
    for (SpriteFrame* picture : *pictures) skeleton->pictures[picture->getName()] = picture;
    JsonPart top = file->top();
    skeleton->size = top.size("size");
    SkeletonReader reader(*file, *skeleton);
    bool isComplete = true;
    for (JsonPart& part : top.parts("parts")) isComplete &= reader.readPart(part);
    if (!isComplete) return nullptr;
    JsonPart animations = top.part("animations");
    for (const std::string& name : animations.names()) {
        skeleton->animations.emplace(name, reader.readAnimation(animations.part(name)));
    }
    return skeleton;
}

}  // namespace engine
