#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

namespace engine {

// A picture in memory or on the graphics card.
//
// The size is known at once, because it comes from the file's header. The pixels are decoded on another
// thread and uploaded to the graphics card when the picture is first drawn. If the game does not draw
// anything, they are not decoded at all.
class Texture : public Ref {
public:
    ~Texture() override;

    // Creates a texture from pixels with 4 bytes each (RGBA), starting with the top row.
    static Texture* create(int width, int height, std::vector<uint8_t> pixels, float pixelsPerPoint = 1);

    // Creates a texture from pixels with 2 bytes each, brightness and alpha. It is meant for letters, and it
    // must be too large for a shared page (see `GpuTextures`).
    static Texture* createGrey(int width, int height, std::vector<uint8_t> pixels);

    Size getSize() const { return size; }  // in points

    // Replaces a part of a texture from `createGrey`. The position is relative to the upper left corner.
    void write(int x, int y, int width, int height, const uint8_t* pixels);

private:
    friend class TextureCache;
    friend class GpuTextures;
    friend class GlesRenderer;
    Texture();
    void startDecoding();
    bool fitsOnPage() const;

    std::string path;  // empty if the texture was created from pixels
    Size size;
    std::vector<uint8_t> pixels;            // empty if the texture comes from a file
    std::unique_ptr<class PictureJob> job;  // decodes the file; null once the picture is on the graphics card
    int width = 0, height = 0;              // pixels
    size_t bytesPerPixel = 4;
    int changedFrom = 0, changedTo = 0;  // the rows that have to be uploaded again; 0 and 0 if there are none

    // The texture on the graphics card
    unsigned handle = 0;
    int context = 0;
    int slot = -1;                       // -1 if the picture does not share a page
    Vec2 partOrigin, partSize = {1, 1};  // the part of the page that contains the picture, from 0 to 1
};

// All pictures that were loaded from files, by their full path.
class TextureCache {
public:
    static TextureCache* getInstance();

    Texture* add(const std::string& file);  // null if the file is missing or corrupt, which is reported
    Texture* get(const std::string& file) const;
    void remove(const std::string& file);
    void removeAll();
    // Removes all pictures that nobody uses, but only if they take more memory than `allowedBytes`.
    void removeUnused(size_t allowedBytes = 0);
    // The key for encrypted sprite sheets. It is stored, but our sheets are not encrypted.
    void setTextureKey(uint32_t a, uint32_t b, uint32_t c, uint32_t d);

private:
    TextureCache();
    struct Entries;
    std::unique_ptr<Entries> entries;
};

}  // namespace engine
