#pragma once

#include <vector>

#include "engine/render/Texture.h"

namespace engine {

struct Picture;

// The textures on the graphics card.
//
// Small pictures share a few large textures, called pages, so that a screen with many pictures needs only a
// few draw calls. Each picture on a page is surrounded by copies of its own edge pixels. Otherwise, the card
// would mix in colours of the neighbouring pictures when it scales this one.
class GpuTextures {
public:
    // Only pictures up to this width and height are put on pages.
    static constexpr int largestShared = 640;  // pixels

    explicit GpuTextures(int context);
    ~GpuTextures() { --instances; }
    GpuTextures(const GpuTextures&) = delete;
    GpuTextures& operator=(const GpuTextures&) = delete;

    // False if nothing is drawn at all. Then no picture has to be decoded.
    static bool exist() { return instances > 0; }

    // Frees the memory of textures that no longer exist. Must not be called while a batch waits to be drawn.
    void deleteUnused();
    // Returns the handle of the texture that contains the picture. Uploads the picture first if necessary.
    // Null gives a white texture.
    unsigned handleOf(Texture* texture) {
        if (!texture) return white;
        if (!isUpToDate(*texture)) upload(*texture);
        return texture->handle;
    }
    void uploadChanges();  // of pictures that `Texture::write` has changed

private:
    static constexpr int pageEdge = 2048;  // pixels
    static constexpr int maxPages = 2;
    static constexpr int border = 8;  // pixels around each picture on a page
    // Slots start and end at multiples of this number. So the first three mipmaps start and end at whole
    // pixels, too. A picture that is drawn even smaller may show a trace of its neighbours at its edges.
    static constexpr int slotGrid = 8;

    struct Page {
        unsigned handle = 0;
        int nextX = 0, nextY = 0, rowHeight = 0;  // pages are filled row by row
    };
    // A place for one picture and its border. When the picture is deleted, another one can use its place.
    struct Slot {
        size_t page;
        int x, y, width, height;
        bool isTaken;
    };

    bool isUpToDate(const Texture& texture) const {
        return texture.context == context && texture.handle && !texture.hasChangedRows();
    }
    void upload(Texture&);
    std::vector<Picture> takeMipmaps(Texture&) const;
    void uploadAsOwnTexture(Texture&, const std::vector<Picture>& mipmaps);
    bool uploadToPage(Texture&, const std::vector<Picture>& mipmaps);
    int takeSlot(int width, int height);
    int addSlot(int width, int height);
    void addPage();

    static inline int instances = 0;  // for `exist`
    int context;
    unsigned white = 0;
    // Whether pictures of all sizes can have mipmaps, and not only those whose size is a power of two.
    bool hasMipmapsOfAnySize = false;
    std::vector<Page> pages;
    std::vector<Slot> slots;
    std::vector<RefPtr<Texture>> changed;
};

}  // namespace engine
