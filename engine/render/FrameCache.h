#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"
#include "engine/render/Texture.h"

namespace engine {

// A picture that can be drawn: a part of a texture, or all of it. All sizes are in points.
class SpriteFrame : public Ref {
public:
    // `textureSize` is used instead of `texture->getSize()`, which is wrong if the picture file does not
    // contain its resolution.
    SpriteFrame(std::string name, Texture* texture, Rect part, Size textureSize);
    SpriteFrame(std::string name, Texture* texture, Rect part);

    const std::string& getName() const { return name; }
    Texture* getTexture() const { return texture; }  // null if the sheet's picture is missing
    Size getSize() const { return part.size; }
    const Rect& getPart() const { return part; }         // relative to the upper left corner of the texture
    const TextureArea& getArea() const { return area; }  // the same part in texture coordinates

private:
    std::string name;
    RefPtr<Texture> texture;
    Rect part;
    TextureArea area;
};

// The named frames of all loaded sprite sheets.
class FrameCache {
public:
    static FrameCache* getInstance();

    // Loads a sheet. If `picture` is empty, uses the picture named in the sheet file. A removed sheet can be
    // added again without reading any file.
    void addSheet(const std::string& sheet, const std::string& picture = "");
    void removeSheet(const std::string& sheet);
    void removeUnused();  // removes sheets whose frames are not in use
    void clear();
    SpriteFrame* frame(const std::string& name) const;  // null if no loaded sheet contains it

private:
    FrameCache();
    struct State;
    std::unique_ptr<State> state;
};

// Reads the frames of a sheet without adding them to the `FrameCache`. Returns nothing if the file is missing
// or corrupt, which is reported. If only the sheet's picture is missing, the frames have their sizes but draw
// nothing.
std::optional<std::vector<RefPtr<SpriteFrame>>> readSheet(const std::string& sheet);

// Finds a picture by name: a frame of a loaded sheet or, if there is none, a file. If neither exists, this is
// reported, and the result is null.
SpriteFrame* findPicture(const std::string& name);

}  // namespace engine
