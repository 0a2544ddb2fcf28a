#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"
#include "engine/render/Texture.h"

namespace engine {

// A part of a texture that is shown as a picture of its own; or the whole.
class SpriteFrame : public Ref {
public:
    // Whole: the texture's size in points when somebody knows it better than the picture's own mark.
    SpriteFrame(std::string name, Texture* texture, Rect part, Size whole = {});

    const std::string& getName() const { return name; }
    Texture* getTexture() const { return texture; }  // null: the picture is missing, the size is known
    Size getSize() const { return part.size; }
    const Rect& getPart() const { return part; }  // in points, from the texture's upper left corner
    // The same in parts of the texture, 0 to 1: upper left and lower right corner.
    Vec2 getUpperLeft() const { return upperLeft; }
    Vec2 getLowerRight() const { return lowerRight; }

private:
    std::string name;
    RefPtr<Texture> texture;
    Rect part;
    Vec2 upperLeft, lowerRight;
};

// The named pictures of all loaded sheets. Taking a sheet out and in again costs no file access.
class FrameCache {
public:
    static FrameCache* getInstance();

    void addSheet(const std::string& plist, const std::string& picture = "");  // "" = the one it names
    void removeSheet(const std::string& plist);
    void removeUnused();  // sheets of which nobody shows anything
    void clear();
    SpriteFrame* frame(const std::string& name) const;  // null when no sheet has it

private:
    FrameCache();
    struct Sheets;
    std::unique_ptr<Sheets> sheets;
};

// The frames of a sheet file for somebody's own use: they do not enter the shared names. Null when the
// file is missing or broken, reported; frames without a picture have their size and draw nothing.
std::unique_ptr<std::vector<RefPtr<SpriteFrame>>> readSheet(const std::string& plist,
                                                            const std::string& picture = "");

// The one rule for picture names: the frame of that name in a loaded sheet, else the file of that name.
// Null when there is neither; `report` tells the list of faults.
SpriteFrame* findPicture(const std::string& name, bool report = true);

}  // namespace engine
