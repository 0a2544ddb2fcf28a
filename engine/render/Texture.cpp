// Creates textures from pixels or from picture files. The files are decoded in the background, and their
// textures are cached. See GpuTextures.cpp for the upload to the GPU.
#include "engine/render/Texture.h"

#include <algorithm>
#include <cassert>
#include <cstring>
#include <unordered_map>

#include "engine/base/Faults.h"
#include "engine/io/Files.h"
#include "engine/render/GpuTextures.h"
#include "engine/render/PictureFile.h"
#include "engine/render/UnusedHandles.h"

namespace engine {

Texture::Texture() = default;

Texture::~Texture() {
    // Only the renderer may delete a texture on the GPU
    if (handle) unusedTextures().push_back({.context = context, .handle = handle, .slot = slot});
}

Texture* Texture::allocate(int width, int height, size_t bytesPerPixel, std::vector<uint8_t> pixels) {
    auto* texture = autoreleased(new Texture);
    texture->width = std::max(width, 1);  // pixels
    texture->height = std::max(height, 1);
    texture->size = Size(float(width), float(height));  // points
    texture->bytesPerPixel = bytesPerPixel;
    texture->pixels = std::move(pixels);
    texture->pixels.resize(size_t(texture->width) * size_t(texture->height) * bytesPerPixel);
    return texture;
}

Texture* Texture::create(int width, int height, std::vector<uint8_t> pixels, float pixelsPerPoint) {
    Texture* texture = allocate(width, height, 4, std::move(pixels));
    texture->size = texture->size * (1 / pixelsPerPoint);
    return texture;
}

Texture* Texture::createGrey(int width, int height, std::vector<uint8_t> pixels) {
    Texture* texture = allocate(width, height, 2, std::move(pixels));
    // Small textures share pages with 4 bytes per pixel, so grey textures have to be large.
    assert(!texture->fitsOnPage());
    return texture;
}

bool Texture::fitsOnPage() const {
    return width <= GpuTextures::largestShared && height <= GpuTextures::largestShared;
}

void Texture::startDecoding() {
    if (job) return;
    // Pictures with two pixels per point are usually drawn smaller, which looks better with mipmaps. All
    // pictures on a shared page need mipmaps because they share the page's filter.
    const bool isDense = float(width) > size.width;
    job = std::make_unique<PictureJob>(
        path, long(width) * height,
        isDense || fitsOnPage() ? PictureJob::WithMipmaps : PictureJob::WithoutMipmaps);
}

void Texture::write(int x, int y, int w, int h, const uint8_t* source) {
    assert(path.empty());   // textures from files have no `pixels`
    assert(!fitsOnPage());  // `GpuTextures::uploadChanges` cannot change a part of a shared page
    assert(x >= 0 && y >= 0 && x + w <= width && y + h <= height);
    const size_t bytesPerRow = size_t(width) * bytesPerPixel, length = size_t(w) * bytesPerPixel;
    for (int row = 0; row < h; ++row) {
        std::memcpy(&pixels[size_t(y + row) * bytesPerRow + size_t(x) * bytesPerPixel],
                    source + size_t(row) * length, length);
    }
    if (changedRows.isEmpty()) {
        changedRows = {.first = y, .end = y + h};
    } else {
        changedRows = {.first = std::min(changedRows.first, y), .end = std::max(changedRows.end, y + h)};
    }
}

// --- The cache

struct TextureCache::Entries {  // keeps <unordered_map> out of the header
    std::unordered_map<std::string, RefPtr<Texture>> byPath;
};

TextureCache::TextureCache() : entries(std::make_unique<Entries>()) {}

TextureCache* TextureCache::getInstance() {
    static auto* cache = new TextureCache;  // never deleted, so that it outlives all static objects
    return cache;
}

Texture* TextureCache::add(const std::string& file) {
    std::string path = Files::fullPath(file);
    if (path.empty()) {
        Faults::report("picture", file);
        return nullptr;
    }
    if (auto known = entries->byPath.find(path); known != entries->byPath.end()) return known->second;
    // This reads the whole file, to make sure that it is complete. But the pixels are only decoded later.
    const PictureHeader header = readPictureHeader(Files::read(path));
    if (!header) {
        Faults::report("picture", file, "not a complete PNG or JPEG file");
        return nullptr;
    }
    auto* texture = autoreleased(new Texture);
    texture->path = path;
    texture->width = header.width;
    texture->height = header.height;
    texture->size = Size(float(header.width), float(header.height)) * (1 / header.pixelsPerPoint);
    // If too many decoded pixels are already waiting, the file is decoded when the picture is first drawn.
    // Without GPU textures, pictures are never drawn, so there is no need to decode the file.
    if (GpuTextures::exist() && PictureJob::hasRoom()) texture->startDecoding();
    entries->byPath.emplace(path, texture);
    return texture;
}

Texture* TextureCache::get(const std::string& file) const {
    auto known = entries->byPath.find(Files::fullPath(file));
    return known == entries->byPath.end() ? nullptr : known->second.get();
}

void TextureCache::remove(const std::string& file) {
    entries->byPath.erase(Files::fullPath(file));
}

void TextureCache::removeAll() {
    entries->byPath.clear();
}

void TextureCache::removeUnused(size_t allowedBytes) {
    // The cache itself has one reference to each texture
    auto isUnused = [](const auto& entry) { return entry.second->getReferenceCount() == 1; };
    size_t unusedBytes = 0;
    for (const auto& entry : entries->byPath) {
        if (isUnused(entry)) unusedBytes += size_t(entry.second->width) * size_t(entry.second->height) * 4;
    }
    if (unusedBytes > allowedBytes) std::erase_if(entries->byPath, isUnused);
}

}  // namespace engine
