#pragma once

#include <vector>

#include "engine/render/PageSlots.h"
#include "engine/render/Texture.h"

namespace engine {

struct Picture;

// The textures on the GPU.
//
// Small pictures share a few large textures, called pages, so that a screen with many pictures needs only a
// few draw calls. Each picture on a page is surrounded by copies of its own edge pixels. Otherwise, the GPU
// would mix in colours of the neighbouring pictures when it scales this one.
class GpuTextures {
public:
    // Only pictures up to this width and height are put on pages.
    static constexpr int largestShared = 640;  // pixels

    explicit GpuTextures(int context);
    ~GpuTextures() { --instances; }
    GpuTextures(const GpuTextures&) = delete;
    GpuTextures& operator=(const GpuTextures&) = delete;

    // False if the program draws nothing, so that decoding pictures would be wasted work.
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
    static constexpr int border = 8;  // pixels around each picture on a page
    static_assert(border % PageSlots::grid == 0, "mipmaps must start at whole pixels");

    bool isUpToDate(const Texture& texture) const {
        return texture.context == context && texture.handle && texture.changedRows.isEmpty();
    }
    void upload(Texture&);
    void uploadChangesLater(Texture&);
    // A list of levels contains the picture and then its mipmaps.
    static std::vector<Picture> takeLevels(Texture&);
    static std::vector<Picture> createLevels(const Texture&);
    void uploadAsOwnTexture(Texture&, const std::vector<Picture>& levels);
    bool uploadToPage(Texture&, const std::vector<Picture>& levels);
    static void uploadLevelToPage(int level, const Picture&, int left, int top);
    static unsigned createPage();

    static inline int instances = 0;  // for `exist`
    int context;  // the renderer's number; textures of earlier renderers are no longer valid
    unsigned white = 0;
    // False if only pictures whose width and height are powers of two can have mipmaps.
    bool hasMipmapsOfAnySize = false;
    std::vector<unsigned> pages;  // handles
    PageSlots slots;
    std::vector<RefPtr<Texture>> changed;
};

}  // namespace engine
