#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/render/FrameCache.h"

namespace engine {

using Frames = std::vector<RefPtr<SpriteFrame>>;

// The content of a sheet file: a picture that contains several smaller pictures, called frames.
struct SheetFile {
    std::string name, picture;
    // The size of the picture in points, like all sizes in this file. If it is 0, the resolution in the
    // picture's header is used. Some image editors remove that resolution.
    Size pictureSize;
    std::vector<std::pair<std::string, Rect>> frames;

    static std::shared_ptr<const SheetFile> parse(const std::string& name);  // null if missing or corrupt
    // Uses `wantedPicture` if that file exists, otherwise the picture that the sheet names.
    Frames createFrames(const std::string& wantedPicture = "") const;
};

}  // namespace engine
