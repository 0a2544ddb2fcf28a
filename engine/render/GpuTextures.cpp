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

// Level 0 is the picture itself, the others are its mipmaps.
void setPixels(int level, int width, int height, const void* pixels, unsigned format = GL_RGBA) {
    glTexImage2D(GL_TEXTURE_2D, level, static_cast<int>(format), width, height, 0, format, GL_UNSIGNED_BYTE,
                 pixels);
}

// Returns the pixels of the picture with its outermost pixels repeated `thickness` times on all sides.
std::vector<uint32_t> withBorder(const Picture& picture, int thickness) {
    const int width = picture.width + 2 * thickness, height = picture.height + 2 * thickness;
    std::vector<uint32_t> result(size_t(width) * size_t(height));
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
    while (pages.size() < maxPages) addPage();  // now, because it would be too slow during the game
}

void GpuTextures::deleteUnused() {
    for (const UnusedHandle& unused : unusedTextures()) {
        if (unused.context != context) continue;
        if (unused.slot >= 0) {
            slots[size_t(unused.slot)].isTaken = false;
        } else {
            glDeleteTextures(1, &unused.handle);
        }
    }
    unusedTextures().clear();
}

void GpuTextures::upload(Texture& texture) {
    const bool isUploaded = texture.context == context && texture.handle;
    if (isUploaded) {
        // Only some rows have changed. They are uploaded when the current batch is drawn.
        if (changed.empty() || changed.back() != &texture) changed.emplace_back(&texture);
        return;
    }
    const std::vector<Picture> mipmaps = takeMipmaps(texture);
    texture.context = context;
    texture.firstChangedRow = texture.endOfChangedRows = 0;
    const bool isOnPage = texture.fitsOnPage() && uploadToPage(texture, mipmaps);
    if (!isOnPage) uploadAsOwnTexture(texture, mipmaps);
}

// Returns the picture, followed by its mipmaps. If the file is still being decoded, waits for the result.
std::vector<Picture> GpuTextures::takeMipmaps(Texture& texture) const {
    std::vector<Picture> mipmaps;
    if (texture.path.empty()) {
        mipmaps.push_back({texture.width, texture.height, texture.pixels});
        while (texture.fitsOnPage() && (mipmaps.back().width > 1 || mipmaps.back().height > 1)) {
            mipmaps.push_back(halved(mipmaps.back()));
        }
        return mipmaps;
    }
    texture.startDecoding();
    mipmaps = texture.job->take();
    texture.job.reset();
    if (mipmaps.front().pixels.empty()) {
        Faults::report("picture", texture.path, "cannot be decoded");
        mipmaps = {{1, 1, {0, 0, 0, 0}}};  // a transparent pixel
    }
    return mipmaps;
}

void GpuTextures::uploadAsOwnTexture(Texture& texture, const std::vector<Picture>& mipmaps) {
    size_t levels = hasMipmapsOfAnySize ? mipmaps.size() : 1;
    texture.handle = makeTexture(levels > 1 ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR);
    texture.slot = -1;
    texture.usedArea = {};
    for (size_t i = 0; i < levels; ++i) {
        setPixels(static_cast<int>(i), mipmaps[i].width, mipmaps[i].height, mipmaps[i].pixels.data(),
                  formatOf(texture.bytesPerPixel));
    }
}

bool GpuTextures::uploadToPage(Texture& texture, const std::vector<Picture>& mipmaps) {
    const Picture& picture = mipmaps.front();
    const int slot = takeSlot(picture.width + 2 * border, picture.height + 2 * border);
    if (slot < 0) return false;
    const Slot& place = slots[size_t(slot)];
    const int left = place.x + border, top = place.y + border;
    texture.handle = pages[place.page].handle;
    texture.slot = slot;
    texture.usedArea = {Vec2(float(left), float(top)) / pageEdge,
                        Vec2(float(left + picture.width), float(top + picture.height)) / pageEdge};
    glBindTexture(GL_TEXTURE_2D, texture.handle);
    for (size_t i = 0; i < mipmaps.size(); ++i) {
        const int level = static_cast<int>(i), scaledBorder = border >> level;
        // Smaller mipmaps have no place of their own on the page. They are only needed if the picture is
        // drawn thinner than a pixel.
        const bool hasPlace = picture.width >> level > 0 && picture.height >> level > 0;
        if (!hasPlace) break;
        auto pixels = withBorder(mipmaps[i], scaledBorder);
        glTexSubImage2D(GL_TEXTURE_2D, level, (left >> level) - scaledBorder, (top >> level) - scaledBorder,
                        mipmaps[i].width + 2 * scaledBorder, mipmaps[i].height + 2 * scaledBorder, GL_RGBA,
                        GL_UNSIGNED_BYTE, pixels.data());
    }
    return true;
}

// Takes a free slot that is not much too large, or adds a new one. Returns -1 if all pages are full.
int GpuTextures::takeSlot(int width, int height) {
    auto roundedUp = [](int length) { return (length + slotGrid - 1) / slotGrid * slotGrid; };
    width = roundedUp(width);
    height = roundedUp(height);
    int best = -1;
    auto area = [](const Slot& slot) { return slot.width * slot.height; };
    for (size_t i = 0; i < slots.size(); ++i) {
        const Slot& slot = slots[i];
        if (slot.isTaken || slot.width < width || slot.height < height) continue;
        if (area(slot) <= width * height * 2 && (best < 0 || area(slot) < area(slots[size_t(best)]))) {
            best = static_cast<int>(i);
        }
    }
    if (best < 0) best = addSlot(width, height);
    if (best >= 0) slots[size_t(best)].isTaken = true;
    return best;
}

int GpuTextures::addSlot(int width, int height) {
    for (size_t i = 0; i < pages.size(); ++i) {
        Page& page = pages[i];
        const bool needsNewRow = page.nextX + width > pageEdge;
        const int top = needsNewRow ? page.nextY + page.rowHeight : page.nextY;
        if (top + height > pageEdge) continue;
        if (needsNewRow) {
            page.nextX = 0;
            page.nextY = top;
            page.rowHeight = 0;
        }
        slots.push_back({.page = i,
                         .x = page.nextX,
                         .y = page.nextY,
                         .width = width,
                         .height = height,
                         .isTaken = false});
        page.nextX += width;
        page.rowHeight = std::max(page.rowHeight, height);
        return static_cast<int>(slots.size()) - 1;
    }
    return -1;
}

void GpuTextures::addPage() {
    pages.push_back({makeTexture(GL_LINEAR_MIPMAP_NEAREST)});
    for (int level = 0; pageEdge >> level; ++level)
        setPixels(level, pageEdge >> level, pageEdge >> level, nullptr);
}

void GpuTextures::uploadChanges() {
    for (const RefPtr<Texture>& texture : changed) {
        if (!texture->hasChangedRows()) continue;  // already uploaded, because it was in the list twice
        assert(texture->slot < 0);                 // see `Texture::write`
        const int from = texture->firstChangedRow, rows = texture->endOfChangedRows - from;
        glBindTexture(GL_TEXTURE_2D, texture->handle);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, from, texture->width, rows, formatOf(texture->bytesPerPixel),
                        GL_UNSIGNED_BYTE,
                        &texture->pixels[size_t(from) * size_t(texture->width) * texture->bytesPerPixel]);
        texture->firstChangedRow = texture->endOfChangedRows = 0;
    }
    changed.clear();
}

}  // namespace engine
