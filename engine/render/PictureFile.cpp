#include "engine/render/PictureFile.h"

#include <SDL_image.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <memory>
#include <string_view>

namespace engine {
namespace {

constexpr int maxEdge = 8192;  // pixels; larger pictures count as corrupt

// Reads a big-endian number of `length` bytes.
unsigned number(std::string_view bytes, size_t at, int length) {
    unsigned value = 0;
    for (int i = 0; i < length; ++i) value = value << 8 | static_cast<uint8_t>(bytes[at + size_t(i)]);
    return value;
}

// Pictures with two pixels per point are marked with 144 dpi, which some programs round to 143 or 145. All
// other values say nothing about the size in the game.
float toPixelsPerPoint(long dotsPerInch) {
    const bool isDense = dotsPerInch >= 143 && dotsPerInch <= 145;
    return isDense ? 2 : 1;
}

PictureHeader makeHeader(unsigned width, unsigned height, float pixelsPerPoint) {
    if (!width || !height || width > maxEdge || height > maxEdge) return {};
    return {static_cast<int>(width), static_cast<int>(height), pixelsPerPoint};
}

PictureHeader readPng(std::string_view bytes) {
    constexpr size_t signatureLength = 8;
    constexpr size_t chunkOverhead = 12;  // a length, a type and a checksum of 4 bytes each
    constexpr char unitIsMetre = 1;
    constexpr double metresPerInch = 0.0254;
    PictureHeader header;
    float density = 1;
    for (size_t at = signatureLength; at + chunkOverhead <= bytes.size();) {
        const size_t length = number(bytes, at, 4), data = at + 8;
        const std::string_view type = bytes.substr(at + 4, 4);
        if (length > bytes.size() - at - chunkOverhead) return {};
        if (type == "IHDR" && length >= 8) {
            header = makeHeader(number(bytes, data, 4), number(bytes, data + 4, 4), 1);
        } else if (type == "pHYs" && length >= 9 && bytes[data + 8] == unitIsMetre) {
            density = toPixelsPerPoint(std::lround(number(bytes, data, 4) * metresPerInch));
        } else if (type == "IEND") {
            header.pixelsPerPoint = density;
            return header;
        }
        at += chunkOverhead + length;
    }
    return {};  // the end of the file is missing
}

PictureHeader readJpeg(std::string_view bytes) {
    // Look for the end marker in the last 4096 bytes, because some programs add a few bytes after it.
    const std::string_view tail = bytes.substr(bytes.size() - std::min<size_t>(bytes.size(), 4096));
    if (tail.find("\xff\xd9") == std::string_view::npos) return {};
    constexpr unsigned padding = 0xff, applicationData = 0xe0;
    constexpr unsigned dotsPerInch = 1, dotsPerCentimetre = 2;
    float density = 1;
    for (size_t at = 2; at + 9 < bytes.size();) {
        if (bytes[at] != '\xff') return {};
        const unsigned marker = number(bytes, at + 1, 1);
        if (marker == padding) {
            ++at;
            continue;
        }
        const size_t length = number(bytes, at + 2, 2);
        const bool isException = marker == 0xc4 || marker == 0xc8 || marker == 0xcc;  // not a frame
        const bool isStartOfFrame = marker >= 0xc0 && marker <= 0xcf && !isException;
        // A frame starts with its marker (2 bytes), length (2), precision (1), height (2) and width (2).
        if (isStartOfFrame) return makeHeader(number(bytes, at + 7, 2), number(bytes, at + 5, 2), density);
        if (marker == applicationData && length >= 14 && at + 14 < bytes.size() &&
            bytes.substr(at + 4, 4) == "JFIF") {
            const unsigned unit = number(bytes, at + 11, 1), dots = number(bytes, at + 12, 2);
            if (unit == dotsPerInch) density = toPixelsPerPoint(dots);
            if (unit == dotsPerCentimetre) density = toPixelsPerPoint(std::lround(dots * 2.54));
        }
        if (length < 2) return {};
        at += 2 + length;
    }
    return {};
}

// Gives transparent pixels the average colour of their visible neighbours. When a picture is scaled, the
// graphics card mixes neighbouring pixels. Without this, the edges of shapes would get dark outlines.
void bleedEdges(Picture& picture) {
    const int width = picture.width, height = picture.height;
    auto pixelAt = [&](int x, int y) { return &picture.pixels[(size_t(y) * size_t(width) + size_t(x)) * 4]; };
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            uint8_t* pixel = pixelAt(x, y);
            if (pixel[3] > 0) continue;
            unsigned sums[3] = {}, visibleNeighbours = 0;
            for (int nearY = std::max(y - 1, 0); nearY <= std::min(y + 1, height - 1); ++nearY) {
                for (int nearX = std::max(x - 1, 0); nearX <= std::min(x + 1, width - 1); ++nearX) {
                    const uint8_t* neighbour = pixelAt(nearX, nearY);
                    if (neighbour[3] == 0) continue;
                    for (int i = 0; i < 3; ++i) sums[i] += neighbour[i];
                    ++visibleNeighbours;
                }
            }
            if (visibleNeighbours == 0) continue;
            for (int i = 0; i < 3; ++i) pixel[i] = static_cast<uint8_t>(sums[i] / visibleNeighbours);
        }
    }
}

}  // namespace

PictureHeader readPictureHeader(const std::string& bytes) {
    if (bytes.starts_with("\x89PNG\r\n\x1a\n")) return readPng(bytes);
    if (bytes.starts_with("\xff\xd8")) return readJpeg(bytes);
    return {};
}

Picture decodePicture(const std::string& bytes) {
    if (!readPictureHeader(bytes)) return {};
    SDL_RWops* stream = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
    using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;
    Surface raw(bytes[0] == '\xff' ? IMG_LoadJPG_RW(stream) : IMG_LoadPNG_RW(stream), SDL_FreeSurface);
    SDL_RWclose(stream);
    if (!raw) return {};
    Surface surface(SDL_ConvertSurfaceFormat(raw.get(), SDL_PIXELFORMAT_RGBA32, 0), SDL_FreeSurface);
    if (!surface) return {};

    Picture picture{surface->w, surface->h, {}};
    size_t row = size_t(picture.width) * 4;
    picture.pixels.resize(row * size_t(picture.height));
    for (int y = 0; y < picture.height; ++y) {
        std::memcpy(picture.pixels.data() + row * size_t(y),
                    static_cast<uint8_t*>(surface->pixels) + size_t(surface->pitch) * size_t(y), row);
    }
    if (SDL_ISPIXELFORMAT_ALPHA(raw->format->format) || raw->format->palette) bleedEdges(picture);
    return picture;
}

Picture halved(const Picture& source) {
    Picture half{std::max(source.width / 2, 1), std::max(source.height / 2, 1), {}};
    half.pixels.resize(size_t(half.width) * size_t(half.height) * 4);
    auto sourcePixel = [&](int x, int y) {
        const int insideX = std::min(x, source.width - 1), insideY = std::min(y, source.height - 1);
        return &source.pixels[(size_t(insideY) * size_t(source.width) + size_t(insideX)) * 4];
    };
    uint8_t* out = half.pixels.data();
    for (int y = 0; y < half.height; ++y) {
        for (int x = 0; x < half.width; ++x, out += 4) {
            const uint8_t* const four[] = {sourcePixel(2 * x, 2 * y), sourcePixel(2 * x + 1, 2 * y),
                                           sourcePixel(2 * x, 2 * y + 1), sourcePixel(2 * x + 1, 2 * y + 1)};
            const unsigned alphaSum = four[0][3] + four[1][3] + four[2][3] + four[3][3];
            // The colour is the average of the four colours, weighted by their alpha. If all four pixels are
            // transparent, it is the plain average.
            for (int i = 0; i < 3; ++i) {
                unsigned weightedSum = 0, sum = 0;
                for (const uint8_t* pixel : four) {
                    weightedSum += pixel[i] * pixel[3];
                    sum += pixel[i];
                }
                out[i] = static_cast<uint8_t>(alphaSum ? weightedSum / alphaSum : sum / 4);
            }
            out[3] = static_cast<uint8_t>((alphaSum + 2) / 4);  // rounded
        }
    }
    return half;
}

}  // namespace engine
