#include "engine/render/Texture.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <unordered_map>

#include "engine/base/Faults.h"
#include "engine/io/Files.h"
#include "engine/render/CardTextures.h"
#include "engine/render/LostHandles.h"
#include "engine/render/PictureFile.h"

namespace engine {

Texture::Texture() = default;

Texture::~Texture() {
    if (handle) lostTextures().push_back({context, handle, slot});
}

Texture* Texture::create(int width, int height, std::vector<uint8_t> pixels, float pixelsPerPoint) {
    auto* texture = handOut(new Texture);
    texture->width = std::max(width, 1);
    texture->height = std::max(height, 1);
    texture->size = Size(float(width), float(height)) * (1 / pixelsPerPoint);
    texture->pixels = std::move(pixels);
    texture->pixels.resize(size_t(texture->width) * size_t(texture->height) * 4);
    return texture;
}

Texture* Texture::createGrey(int width, int height, std::vector<uint8_t> pixels) {
    auto* texture = create(width, height, {});
    texture->depth = 2;
    texture->pixels = std::move(pixels);
    texture->pixels.resize(size_t(texture->width) * size_t(texture->height) * 2);
    return texture;
}

bool Texture::isSmall() const {
    return width <= CardTextures::largestShared && height <= CardTextures::largestShared;
}

// What is seen at twice its density is drawn smaller: it brings its smaller copies along. So does what shares
// a texture with such pictures.
void Texture::decode() {
    if (job) return;
    job = std::make_unique<PictureJob>(path, long(width) * height, float(width) > size.width || isSmall());
}

void Texture::write(int x, int y, int w, int h, const uint8_t* source) {
    const size_t from = size_t(x) * depth, length = size_t(w) * depth;
    if (!path.empty() || isSmall() || x < 0 || y < 0 || x + w > width || y + h > height) return;
    for (int row = 0; row < h; ++row) {
        std::memcpy(&pixels[size_t(y + row) * size_t(width) * depth + from], source + size_t(row) * length,
                    length);
    }
    changedFrom = changedTo ? std::min(changedFrom, y) : y;
    changedTo = std::max(changedTo, y + h);
}

struct TextureCache::Entries {
    std::unordered_map<std::string, RefPtr<Texture>> byPath;
    std::array<uint32_t, 4> key{};
};

TextureCache::TextureCache() : entries(std::make_unique<Entries>()) {}

TextureCache* TextureCache::getInstance() {
    static auto* cache = new TextureCache;
    return cache;
}

Texture* TextureCache::add(const std::string& file) {
    std::string path = Files::fullPath(file);
    if (path.empty()) {
        Faults::report("picture", file);
        return nullptr;
    }
    if (auto known = entries->byPath.find(path); known != entries->byPath.end()) return known->second;
    PictureHeader header = readPictureHeader(Files::read(path));
    if (!header) {
        Faults::report("picture", file, "neither a whole PNG nor a whole JPEG");
        return nullptr;
    }
    auto* texture = handOut(new Texture);
    texture->path = path;
    texture->width = header.width;
    texture->height = header.height;
    texture->size = Size(float(header.width), float(header.height)) * (1 / header.pixelsPerPoint);
    if (CardTextures::exist() && PictureJob::hasRoom()) texture->decode();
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

void TextureCache::removeUnused(size_t allowed) {
    auto isUnused = [](const auto& entry) { return entry.second->getReferenceCount() == 1; };
    size_t bytes = 0;
    for (const auto& entry : entries->byPath) {
        if (isUnused(entry)) bytes += size_t(entry.second->width) * size_t(entry.second->height) * 4;
    }
    if (bytes > allowed) std::erase_if(entries->byPath, isUnused);
}

void TextureCache::setTextureKey(uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
    entries->key = {a, b, c, d};
}

}  // namespace engine
