#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

namespace engine {

// A part of a texture, in texture coordinates: from 0 to 1, starting at the upper left corner.
struct TextureArea {
    Vec2 upperLeft{0, 0}, lowerRight{1, 1};

    // Returns the texture coordinate of a point in this area. (0, 0) is its upper left corner, (1, 1) its
    // lower right one.
    constexpr Vec2 at(Vec2 point) const {
        const Vec2 size = lowerRight - upperLeft;
        return {upperLeft.x + point.x * size.x, upperLeft.y + point.y * size.y};
    }
    constexpr TextureArea flippedX() const {
        return {{lowerRight.x, upperLeft.y}, {upperLeft.x, lowerRight.y}};
    }
};

// A picture in memory or on the graphics card.
//
// The size is known at once, because it comes from the file's header. The pixels are decoded on another
// thread and uploaded to the graphics card when the picture is first drawn. If the game runs without a
// renderer, they are not decoded at all.
class Texture : public Ref {
public:
    ~Texture() override;

    // Creates a texture from pixels with 4 bytes each (RGBA), starting with the top row.
    static Texture* create(int width, int height, std::vector<uint8_t> pixels, float pixelsPerPoint = 1);

    // Creates a texture for letters. Its pixels have 2 bytes each: brightness and alpha. Small textures share
    // pages with 4 bytes per pixel, so the width or height must exceed `GpuTextures::largestShared`.
    static Texture* createGrey(int width, int height, std::vector<uint8_t> pixels);

    Size getSize() const { return size; }  // in points

    // Replaces a part of a texture from `createGrey`. The position is relative to the upper left corner.
    void write(int x, int y, int width, int height, const uint8_t* pixels);

private:
    friend class TextureCache;
    friend class GpuTextures;
    friend class DrawBatch;
    Texture();
    static Texture* allocate(int width, int height, size_t bytesPerPixel, std::vector<uint8_t> pixels);
    void startDecoding();
    bool fitsOnPage() const;

    std::string path;  // empty if the texture was created from pixels
    Size size;
    std::vector<uint8_t> pixels;            // empty if the texture comes from a file
    std::unique_ptr<class PictureJob> job;  // decodes the file; null once the picture is on the graphics card
    int width = 0, height = 0;              // pixels
    size_t bytesPerPixel = 4;
    struct Rows {
        int first = 0, end = 0;
        bool isEmpty() const { return first == end; }
    };
    Rows changedRows;  // the rows that have to be uploaded again

    // The texture on the GPU
    unsigned handle = 0;
    int context = 0;
    int slot = -1;         // -1 if the picture does not share a page
    TextureArea usedArea;  // the part of the page that contains the picture
};

// All pictures that were loaded from files, by their full path.
class TextureCache {
public:
    static TextureCache* getInstance();

    Texture* add(const std::string& file);  // null if the file is missing or corrupt, which is reported
    Texture* get(const std::string& file) const;
    void remove(const std::string& file);
    void removeAll();
    // Removes all unused pictures, but only if they take up more than `allowedBytes`.
    void removeUnused(size_t allowedBytes = 0);
    // Sets the key for encrypted pictures. It has no effect, because our pictures are not encrypted.
    void setTextureKey(uint32_t, uint32_t, uint32_t, uint32_t) {}

private:
    TextureCache();
    struct Entries;
    std::unique_ptr<Entries> entries;
};

}  // namespace engine
