#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

namespace engine {

// A picture in memory or on the graphics card. Its size is in points and known from the file's header. Where
// there is a screen, the pixels are decoded on another thread until it is first drawn.
class Texture : public Ref {
public:
    ~Texture() override;

    // From pixels: 4 bytes each, red first, upper row first.
    static Texture* create(int width, int height, std::vector<uint8_t> pixels, float pixelsPerPoint = 1);

    // From 2 bytes for each pixel, light and alpha, as letters need them. Too large to share a texture.
    static Texture* createGrey(int width, int height, std::vector<uint8_t> pixels);

    Size getSize() const { return size; }

    // Exchanges a part of a picture that was made from pixels and is larger than those that share a texture
    // on the card; counted from its upper left corner.
    void write(int x, int y, int width, int height, const uint8_t* pixels);

private:
    friend class TextureCache;
    friend class CardTextures;
    friend class GlesRenderer;
    Texture();
    void decode();
    bool isSmall() const;

    std::string path;  // "" when it was made from pixels
    Size size;
    std::vector<uint8_t> pixels;            // of one that was made from them
    std::unique_ptr<class PictureJob> job;  // of a file, until it is on the card
    int width = 0, height = 0;
    size_t depth = 4;                    // bytes for each pixel
    int changedFrom = 0, changedTo = 0;  // rows that the card has not got yet
    // On the card: the texture of this context that holds it, and which part of it.
    unsigned handle = 0;
    int context = 0, slot = -1;
    Vec2 partFrom, partSize{1, 1};
};

// All pictures that came from files, by full path. A node keeps what it shows.
class TextureCache {
public:
    static TextureCache* getInstance();

    Texture* add(const std::string& file);  // null when it is missing or broken, reported
    Texture* get(const std::string& file) const;
    void remove(const std::string& file);
    void removeAll();
    // What nobody shows, when it takes more than so many bytes.
    void removeUnused(size_t allowed = 0);
    // Words for sheets whose pictures are enciphered; kept, and not needed by ours.
    void setTextureKey(uint32_t a, uint32_t b, uint32_t c, uint32_t d);

private:
    TextureCache();
    struct Entries;
    std::unique_ptr<Entries> entries;
};

}  // namespace engine
