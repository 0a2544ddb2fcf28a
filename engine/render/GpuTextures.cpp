// Uploads pictures to the GPU. Small pictures share a few large textures, called pages, where each one has a
// slot. Large pictures have textures of their own. Most pictures also have mipmaps: smaller copies that are
// used when the picture is shrunk.
#include "engine/render/GpuTextures.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <cassert>
#include <cstring>

#include "engine/base/Faults.h"
#include "engine/render/PictureFile.h"
#include "engine/render/UnusedHandles.h"

namespace engine {
namespace {

unsigned makeTexture(unsigned filterWhenShrunk) {
    unsigned handle = 0;
    glGenTextures(1, &handle);
    glBindTexture(GL_TEXTURE_2D, handle);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, static_cast<int>(filterWhenShrunk));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return handle;
}

unsigned formatOf(size_t bytesPerPixel) {
    return bytesPerPixel == 2 ? GL_LUMINANCE_ALPHA : GL_RGBA;
}

// Level 0 is the picture itself, the others are its mipmaps. The rows have no padding, because the renderer
// sets GL_UNPACK_ALIGNMENT to 1.
void setPixels(int level, int width, int height, const void* pixels, unsigned format = GL_RGBA) {
    glTexImage2D(GL_TEXTURE_2D, level, static_cast<int>(format), width, height, 0, format, GL_UNSIGNED_BYTE,
                 pixels);
}

// Returns the picture's pixels with a border: its edge pixels, repeated `thickness` times on every side. Each
// pixel has 4 bytes, as in all shared textures.
std::vector<uint32_t> withBorder(const Picture& picture, int thickness) {
    const int width = picture.width + 2 * thickness, height = picture.height + 2 * thickness;
    std::vector<uint32_t> result(size_t(width) * size_t(height));
    assert(picture.pixels.size() == size_t(picture.width) * size_t(picture.height) * sizeof(uint32_t));
    const auto* pixels = reinterpret_cast<const uint32_t*>(picture.pixels.data());
    for (int y = 0; y < height; ++y) {
        const uint32_t* from = pixels + std::clamp(y - thickness, 0, picture.height - 1) * picture.width;
        uint32_t* to = &result[size_t(y) * size_t(width)];
        to = std::fill_n(to, thickness, from[0]);
        to = std::copy_n(from, picture.width, to);
        std::fill_n(to, thickness, from[picture.width - 1]);
    }
    return result;
}

}  // namespace

GpuTextures::GpuTextures(int context) : context(context) {
    ++instances;
    white = makeTexture(GL_LINEAR);
    constexpr uint8_t pixel[] = {255, 255, 255, 255};
    setPixels(0, 1, 1, pixel);
    auto* extensions = reinterpret_cast<const char*>(glGetString(GL_EXTENSIONS));
    hasMipmapsOfAnySize = extensions && std::strstr(extensions, "GL_OES_texture_npot");
    // Create all pages now, because creating them during the game would be too slow.
    while (pages.size() < PageSlots::pageCount) pages.push_back(createPage());
}

void GpuTextures::deleteUnused() {
    for (const UnusedHandle& unused : unusedTextures()) {
        const bool wasDeletedWithItsRenderer = unused.context != context;
        if (wasDeletedWithItsRenderer) continue;
        if (unused.slot >= 0) {
            slots.release(size_t(unused.slot));
        } else {
            glDeleteTextures(1, &unused.handle);
        }
    }
    unusedTextures().clear();
}

// Called for textures that are new or have changed.
void GpuTextures::upload(Texture& texture) {
    const bool isUploaded = texture.context == context && texture.handle;
    if (isUploaded) return uploadChangesLater(texture);
    const std::vector<Picture> levels = takeLevels(texture);
    texture.context = context;
    texture.changedRows = {};
    const bool isOnPage = texture.fitsOnPage() && uploadToPage(texture, levels);
    if (!isOnPage) uploadAsOwnTexture(texture, levels);
}

// The changed rows of the texture are uploaded when the current batch is drawn.
void GpuTextures::uploadChangesLater(Texture& texture) {
    if (changed.empty() || changed.back() != &texture) changed.emplace_back(&texture);
}

// Returns the picture, followed by its mipmaps. If the file is still being decoded, waits for the result.
std::vector<Picture> GpuTextures::takeLevels(Texture& texture) {
    const bool isFromFile = !texture.path.empty();
    if (!isFromFile) return createLevels(texture);
    texture.startDecoding();
    std::vector<Picture> levels = texture.job->take();
    texture.job.reset();
    if (levels.front().pixels.empty()) {
        Faults::report("picture", texture.path, "cannot be decoded");
        levels = {{1, 1, {0, 0, 0, 0}}};  // a transparent pixel, which is stretched to the picture's size
    }
    return levels;
}

// For textures that were created from pixels. Only those that fit on a page get mipmaps.
std::vector<Picture> GpuTextures::createLevels(const Texture& texture) {
    std::vector<Picture> levels{{texture.width, texture.height, texture.pixels}};
    if (!texture.fitsOnPage()) return levels;
    while (levels.back().width > 1 || levels.back().height > 1) levels.push_back(halved(levels.back()));
    return levels;
}

void GpuTextures::uploadAsOwnTexture(Texture& texture, const std::vector<Picture>& levels) {
    const size_t usedLevels = hasMipmapsOfAnySize ? levels.size() : 1;
    texture.handle = makeTexture(usedLevels > 1 ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR);
    texture.slot = -1;
    texture.usedArea = {};
    for (size_t i = 0; i < usedLevels; ++i) {
        setPixels(static_cast<int>(i), levels[i].width, levels[i].height, levels[i].pixels.data(),
                  formatOf(texture.bytesPerPixel));
    }
}

bool GpuTextures::uploadToPage(Texture& texture, const std::vector<Picture>& levels) {
    const Picture& picture = levels.front();
    const auto slot = slots.take(picture.width + 2 * border, picture.height + 2 * border);
    if (!slot) return false;
    const PageSlots::Slot& place = slots[*slot];
    const int left = place.x + border, top = place.y + border;
    texture.handle = pages[place.page];
    texture.slot = static_cast<int>(*slot);
    texture.usedArea = {Vec2(float(left), float(top)) / PageSlots::pageEdge,
                        Vec2(float(left + picture.width), float(top + picture.height)) / PageSlots::pageEdge};
    glBindTexture(GL_TEXTURE_2D, texture.handle);
    for (size_t level = 0; level < levels.size(); ++level) {
        // Skip mipmaps less than a pixel wide or high: only pictures drawn that small would use them.
        const bool isSmallerThanPixel = std::min(picture.width, picture.height) >> level == 0;
        if (isSmallerThanPixel) break;
        uploadLevelToPage(static_cast<int>(level), levels[level], left, top);
    }
    return true;
}

// Uploads a picture or one of its mipmaps to the current texture. `left` and `top` are the position of the
// full-size picture. Slots start at multiples of `PageSlots::grid`, so the first three mipmaps also start at
// whole pixels.
void GpuTextures::uploadLevelToPage(int level, const Picture& picture, int left, int top) {
    const int scaledBorder = border >> level;
    const auto pixels = withBorder(picture, scaledBorder);
    glTexSubImage2D(GL_TEXTURE_2D, level, (left >> level) - scaledBorder, (top >> level) - scaledBorder,
                    picture.width + 2 * scaledBorder, picture.height + 2 * scaledBorder, GL_RGBA,
                    GL_UNSIGNED_BYTE, pixels.data());
}

unsigned GpuTextures::createPage() {
    const unsigned handle = makeTexture(GL_LINEAR_MIPMAP_NEAREST);
    for (int level = 0, edge = PageSlots::pageEdge; edge > 0; ++level, edge /= 2) {
        setPixels(level, edge, edge, nullptr);
    }
    return handle;
}

void GpuTextures::uploadChanges() {
    for (const RefPtr<Texture>& texture : changed) {
        if (texture->changedRows.isEmpty()) continue;  // already uploaded, because it was in the list twice
        assert(texture->slot < 0);                     // see `Texture::write`
        const int from = texture->changedRows.first, rows = texture->changedRows.end - from;
        glBindTexture(GL_TEXTURE_2D, texture->handle);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, from, texture->width, rows, formatOf(texture->bytesPerPixel),
                        GL_UNSIGNED_BYTE,
                        &texture->pixels[size_t(from) * size_t(texture->width) * texture->bytesPerPixel]);
        texture->changedRows = {};
    }
    changed.clear();
}

}  // namespace engine
