#include "engine/skeleton/Skeleton.h"

#include <algorithm>

#include "engine/io/JsonFile.h"

namespace engine {
namespace {

using Places = std::unordered_map<std::string, int>;

bool readPart(JsonPart& source, const JsonFile& file, Places& places, Skeleton& skeleton) {
    std::string name = source.text("name");
    if (name.empty() || places.contains(name)) {
        file.report(name.empty() ? "missing member" : "two parts of one name", name.empty() ? "name" : name);
        return false;
    }
    Skeleton::Part part;
    if (std::string above = source.text("in"); !above.empty()) {
        auto found = places.find(above);
        if (found != places.end()) {
            part.parent = found->second;
        } else {
            source.wrong("in");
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
    part.at = source.point("at");
    part.anchor = source.point("anchor", {0.5f, 0.5f});
    part.scale = readScale(source);
    part.turn = source.number("turn");
    part.opacity = source.number("opacity", 255);
    part.color = source.color("color");
    part.visible = source.flag("visible", true);
    std::string blend = source.text("blend");
    part.light = blend == "add";
    if (!blend.empty() && !part.light) source.wrong("blend");
    places.emplace(name, static_cast<int>(skeleton.parts.size()));
    skeleton.parts.push_back(part);
    return true;
}

Skeleton::Animation readAnimation(JsonPart source, const JsonFile& file, const Places& places) {
    Skeleton::Animation animation;
    animation.tracksOfPart.assign(places.size(), -1);
    JsonPart tracks = source.part("tracks");
    for (const std::string& name : tracks.names()) {
        auto part = places.find(name);
        if (part == places.end()) {
            file.report("track without a part", name);
            continue;
        }
        animation.tracksOfPart[static_cast<size_t>(part->second)] = static_cast<int>(animation.tracks.size());
        animation.tracks.push_back(Tracks::read(tracks.part(name)));
        animation.length = std::max(animation.length, animation.tracks.back().lastFrame());
    }
    animation.length = std::max(0.0f, source.number("length", animation.length));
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
    Places places;
    bool complete = true;
    for (JsonPart& part : top.parts("parts")) complete &= readPart(part, *file, places, *skeleton);
    if (!complete) return nullptr;
    JsonPart animations = top.part("animations");
    for (const std::string& name : animations.names()) {
        skeleton->animations.emplace(name, readAnimation(animations.part(name), *file, places));
    }
    return skeleton;
}

}  // namespace engine
