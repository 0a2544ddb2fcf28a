// Reads sprite sheets and cuts them into frames. Example of a file:
//
//     {"picture": "buttons.png", "size": [512, 256],
//      "frames": {"ok.png": [0, 0, 80, 40], "back.png": [80, 0, 60, 40]}}
//
// Each frame consists of the x and y of its upper left corner, its width and its height, in points. "size" is
// the size of the whole picture in points. It is only needed if the picture's header has no resolution.
#include "engine/render/SheetFile.h"

#include <algorithm>

#include "engine/base/Faults.h"
#include "engine/io/Files.h"
#include "engine/io/JsonFile.h"

namespace engine {
namespace {

// Loads the picture `wanted` if that file exists. Otherwise, loads the picture that the sheet names, from the
// sheet's folder or from the search paths.
Texture* findTexture(const SheetFile& file, const std::string& wanted) {
    const bool isWantedFound = !wanted.empty() && Files::exists(wanted);
    return TextureCache::getInstance()->add(isWantedFound ? wanted
                                                          : Files::findNeighbour(file.name, file.picture));
}

// Clips the part to the edges of the picture.
Rect clampTo(Size picture, const Rect& part) {
    const float left = std::clamp(part.getMinX(), 0.0f, picture.width);
    const float top = std::clamp(part.getMinY(), 0.0f, picture.height);
    return {left, top, std::clamp(part.getMaxX(), left, picture.width) - left,
            std::clamp(part.getMaxY(), top, picture.height) - top};
}

}  // namespace

std::shared_ptr<const SheetFile> SheetFile::parse(const std::string& name) {
    auto json = JsonFile::read(name, "sheet");
    if (!json) return nullptr;
    JsonPart top = json->top();
    auto file = std::make_shared<SheetFile>();
    file->name = name;
    file->picture = top.text("picture");
    file->pictureSize = top.size("size");
    JsonPart frames = top.part("frames");
    for (const std::string& frameName : frames.names()) {
        const auto box = frames.numbers(frameName, 4, 4);
        if (!box.empty()) file->frames.emplace_back(frameName, Rect(box[0], box[1], box[2], box[3]));
    }
    if (file->picture.empty()) {
        json->report("wrong member", "picture");  // the only member that a sheet must have
        return nullptr;
    }
    return file;
}

Frames SheetFile::createFrames(const std::string& wantedPicture) const {
    Texture* texture = findTexture(*this, wantedPicture);
    const bool isSizeKnown = pictureSize.width > 0;
    const Size size = texture && !isSizeKnown ? texture->getSize() : pictureSize;
    Frames created;
    created.reserve(frames.size());
    for (const auto& [frameName, part] : frames) {
        const Rect shown = texture ? clampTo(size, part) : part;  // without a picture, frames are not clipped
        if (shown != part) Faults::report("frame beyond its picture", frameName, name);
        created.push_back(owned(new SpriteFrame(frameName, texture, shown, size)));
    }
    return created;
}

SpriteFrame::SpriteFrame(std::string name, Texture* texture, Rect part, Size textureSize)
    : name(std::move(name)), texture(texture), part(part) {
    if (textureSize.width <= 0 || textureSize.height <= 0) return;
    area = {{part.getMinX() / textureSize.width, part.getMinY() / textureSize.height},
            {part.getMaxX() / textureSize.width, part.getMaxY() / textureSize.height}};
}

SpriteFrame::SpriteFrame(std::string name, Texture* texture, Rect part)
    : SpriteFrame(std::move(name), texture, part, texture ? texture->getSize() : Size()) {}

// Reads a sheet without adding its frames to the `FrameCache`. Used for frames that belong to a single
// object, for example a skeleton.
std::optional<Frames> readSheet(const std::string& sheet) {
    const auto file = SheetFile::parse(sheet);
    if (!file) return std::nullopt;
    return file->createFrames();
}

}  // namespace engine
