// Reads a skeleton: its parts, their pictures and their animations. Example of a file:
//
//     {"parts": [{"name": "body", "picture": "body.png"},
//                {"name": "arm", "in": "body", "at": [10, 40], "turn": 30, "picture": "arm.png"}],
//      "animations": {"wave": {"length": 60, "tracks": {"arm": {"turn": [[0, 30], [30, 90, "out"]]}}}}}
//
// Times are in frames. Each keyframe consists of its time, the value and optionally the kind of easing. The
// file can also have a "size", and parts can have "anchor", "scale", "opacity", "color", "visible" and
// "blend".
#include "engine/skeleton/Skeleton.h"

#include <algorithm>

#include "engine/io/JsonFile.h"

namespace engine {
namespace {

constexpr int none = -1;  // the index if there is no such part or track

class SkeletonReader {
public:
    SkeletonReader(const JsonFile& file, Skeleton& skeleton) : file(file), skeleton(skeleton) {}

    // Returns false if the skeleton cannot be used.
    bool readAll(JsonPart& top) {
        skeleton.size = top.size("size");
        bool isComplete = true;
        for (JsonPart& part : top.parts("parts")) {
            if (!readPart(part)) isComplete = false;  // continue, so that all errors are reported
        }
        if (!isComplete) {
            top.ignoreRest();  // otherwise, all unread members would be reported as unknown
            return false;
        }
        JsonPart animations = top.part("animations");
        for (const std::string& name : animations.names()) {
            JsonPart animation = animations.part(name);
            skeleton.animations.emplace(name, readAnimation(animation));
        }
        return true;
    }

private:
    // Returns false if the part's name is missing or already taken. Names must be unique, because parents and
    // tracks refer to parts by name.
    bool readPart(JsonPart& source) {
        const std::string name = source.text("name");
        const bool isNameTaken = partIndices.contains(name);
        if (name.empty()) file.report("missing member", "name");
        if (isNameTaken) file.report("two parts with the same name", name);
        if (name.empty() || isNameTaken) {
            source.ignoreRest();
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
        partIndices.emplace(name, static_cast<int>(skeleton.parts.size()));
        skeleton.parts.push_back(part);
        return true;
    }

    Skeleton::Animation readAnimation(JsonPart& source) const {
        Skeleton::Animation animation;
        animation.trackOfPart.assign(skeleton.parts.size(), none);
        JsonPart tracks = source.part("tracks");
        for (const std::string& name : tracks.names()) {
            const auto found = partIndices.find(name);
            if (found == partIndices.end()) {
                file.report("track without a part", name);
                continue;
            }
            const auto part = static_cast<size_t>(found->second);
            const int newTrack = static_cast<int>(animation.tracks.size());
            animation.trackOfPart[part] = newTrack;
            animation.tracks.push_back(Tracks::read(tracks.part(name)));
            animation.lastFrame = std::max(animation.lastFrame, animation.tracks.back().lastFrame());
        }
        // By default, an animation ends with its last keyframe. The file can set an earlier or a later end.
        animation.lastFrame = std::max(0.0f, source.number("length", animation.lastFrame));
        return animation;
    }

    // The parent must come before the part in the file, because parts are drawn in the order of the file.
    int findParent(JsonPart& source) const {
        const std::string name = source.text("in");
        if (name.empty()) return none;
        const auto found = partIndices.find(name);
        if (found != partIndices.end()) return found->second;
        source.reportInvalid("in");
        return none;
    }

    SpriteFrame* findPicture(const std::string& name, const std::string& part) const {
        if (name.empty()) return nullptr;
        const auto found = skeleton.pictures.find(name);
        if (found != skeleton.pictures.end()) return found->second;
        file.report("picture", name, part);  // the sheet does not contain it
        return nullptr;
    }

    const JsonFile& file;
    Skeleton& skeleton;
    std::unordered_map<std::string, int> partIndices;  // by name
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
    const bool isUsable = SkeletonReader(*file, *skeleton).readAll(top);
    return isUsable ? skeleton : nullptr;
}

}  // namespace engine
