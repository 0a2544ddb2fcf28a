#include "engine/skeleton/Skeleton.h"

#include <algorithm>

#include "engine/io/JsonFile.h"

namespace engine {
namespace {

using IndexByName = std::unordered_map<std::string, int>;

// Returns false if the part has no name of its own.
bool readPart(JsonPart& source, const JsonFile& file, IndexByName& indices, Skeleton& skeleton) {
    std::string name = source.text("name");
    if (name.empty()) {
        file.report("missing member", "name");
        return false;
    }
    if (indices.contains(name)) {
        file.report("two parts with the same name", name);
        return false;
    }
    Skeleton::Part part;
    if (std::string parent = source.text("in"); !parent.empty()) {
        auto found = indices.find(parent);
        if (found != indices.end()) {
            part.parent = found->second;
        } else {
            source.reportInvalid("in");
        }
    }
    if (std::string picture = source.text("picture"); !picture.empty()) {
        auto found = skeleton.pictures.find(picture);
        if (found != skeleton.pictures.end()) {
            part.picture = found->second;
        } else {
            file.report("frame", picture, name);
        }
    }
    part.position = source.point("at");
    part.anchor = source.point("anchor", {0.5f, 0.5f});
    part.scale = readScale(source);
    part.degrees = source.number("turn");
    part.opacity = source.number("opacity", 255);
    part.color = source.color("color");
    part.isVisible = source.flag("visible", true);
    std::string blend = source.text("blend");
    part.isAdditive = blend == "add";
    if (!blend.empty() && !part.isAdditive) source.reportInvalid("blend");
    indices.emplace(name, static_cast<int>(skeleton.parts.size()));
    skeleton.parts.push_back(part);
    return true;
}

Skeleton::Animation readAnimation(JsonPart source, const JsonFile& file, const IndexByName& indices) {
    Skeleton::Animation animation;
    animation.trackOfPart.assign(indices.size(), -1);
    JsonPart tracks = source.part("tracks");
    for (const std::string& name : tracks.names()) {
        auto part = indices.find(name);
        if (part == indices.end()) {
            file.report("track without a part", name);
            continue;
        }
        animation.trackOfPart[static_cast<size_t>(part->second)] = static_cast<int>(animation.tracks.size());
        animation.tracks.push_back(Tracks::read(tracks.part(name)));
        animation.lastFrame = std::max(animation.lastFrame, animation.tracks.back().lastFrame());
    }
    animation.lastFrame = std::max(0.0f, source.number("length", animation.lastFrame));
    return animation;
}

}  // namespace

std::shared_ptr<const Skeleton> Skeleton::read(const std::string& json, const std::string& atlas) {
    auto file = JsonFile::read(json, "skeleton");
    auto skeleton = std::make_shared<Skeleton>();
    auto pictures = file ? readSheet(atlas) : nullptr;
    if (!pictures) return nullptr;
    for (SpriteFrame* picture : *pictures) skeleton->pictures[picture->getName()] = picture;
    JsonPart top = file->top();
    skeleton->size = top.size("size");
    IndexByName indices;
    bool isComplete = true;
    for (JsonPart& part : top.parts("parts")) isComplete &= readPart(part, *file, indices, *skeleton);
    if (!isComplete) return nullptr;
    JsonPart animations = top.part("animations");
    for (const std::string& name : animations.names()) {
        skeleton->animations.emplace(name, readAnimation(animations.part(name), *file, indices));
    }
    return skeleton;
}

}  // namespace engine
