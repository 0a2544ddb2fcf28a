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
    // The size of the picture in points, like all sizes in this file. Some image editors remove the
    // resolution from the header of the picture, and then this size is needed. If it is 0, the header is
    // used.
    Size pictureSize;
    std::vector<std::pair<std::string, Rect>> frames;

    static std::shared_ptr<const SheetFile> parse(const std::string& name);  // null if missing or corrupt
    // Uses the given picture if it exists, and otherwise the one that the file names.
    Frames createFrames(const std::string& wantedPicture = "") const;
};

}  // namespace engine
