// Decodes PNG and JPEG files, and halves pictures for their mipmaps. A pixel consists of red, green, blue and
// alpha.
#include "engine/render/PictureFile.h"

#include <SDL_image.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <memory>
#include <optional>

namespace engine {
namespace {

// Returns nothing if all neighbours are transparent.
std::optional<std::array<uint8_t, 3>> averageOfVisibleNeighbours(const Picture& picture, int x, int y) {
    unsigned sums[3] = {}, count = 0;
    for (int nearY = std::max(y - 1, 0); nearY <= std::min(y + 1, picture.height - 1); ++nearY) {
        for (int nearX = std::max(x - 1, 0); nearX <= std::min(x + 1, picture.width - 1); ++nearX) {
            const uint8_t* neighbour = picture.at(nearX, nearY);
            if (neighbour[3] == 0) continue;
            for (int i = 0; i < 3; ++i) sums[i] += neighbour[i];
            ++count;
        }
    }
    if (count == 0) return std::nullopt;
    auto average = [&](int i) { return static_cast<uint8_t>(sums[i] / count); };
    return {{average(0), average(1), average(2)}};
}

// Gives transparent pixels the average colour of their visible neighbours. Otherwise, shapes would get dark
// outlines, because the GPU mixes neighbouring pixels when it scales a picture. The changed pixels stay
// transparent, so they do not affect the pixels that follow.
void bleedEdges(Picture& picture) {
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            uint8_t* pixel = picture.at(x, y);
            if (pixel[3] > 0) continue;
            if (const auto colour = averageOfVisibleNeighbours(picture, x, y))
                std::ranges::copy(*colour, pixel);
        }
    }
}

// Returns the average of a colour in four pixels, weighted by their alpha. If all of them are transparent,
// returns the plain average.
uint8_t averageColour(const std::array<const uint8_t*, 4>& pixels, int channel) {
    unsigned weightedSum = 0, alphaSum = 0, sum = 0;
    for (const uint8_t* pixel : pixels) {
        weightedSum += pixel[channel] * pixel[3];
        alphaSum += pixel[3];
        sum += pixel[channel];
    }
    return static_cast<uint8_t>(alphaSum > 0 ? weightedSum / alphaSum : sum / 4);
}

}  // namespace

Picture decodePicture(const std::string& bytes) {
    if (!readPictureHeader(bytes)) return {};  // incomplete or much too large
    SDL_RWops* stream = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
    using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;
    const bool isJpeg = bytes.starts_with("\xff\xd8");
    Surface raw(isJpeg ? IMG_LoadJPG_RW(stream) : IMG_LoadPNG_RW(stream), SDL_FreeSurface);
    SDL_RWclose(stream);
    if (!raw) return {};
    Surface surface(SDL_ConvertSurfaceFormat(raw.get(), SDL_PIXELFORMAT_RGBA32, 0), SDL_FreeSurface);
    if (!surface) return {};

    Picture picture{surface->w, surface->h, {}};
    const size_t bytesPerRow = size_t(picture.width) * 4;
    picture.pixels.resize(bytesPerRow * size_t(picture.height));
    for (int y = 0; y < picture.height; ++y) {
        const auto* row = static_cast<uint8_t*>(surface->pixels) + size_t(surface->pitch) * size_t(y);
        std::memcpy(picture.at(0, y), row, bytesPerRow);
    }
    const bool hasPalette = raw->format->palette != nullptr;  // which can contain transparent colours
    if (SDL_ISPIXELFORMAT_ALPHA(raw->format->format) || hasPalette) bleedEdges(picture);
    return picture;
}

// If the width or height is odd, the last column or row is dropped.
Picture halved(const Picture& source) {
    Picture half{std::max(source.width / 2, 1), std::max(source.height / 2, 1), {}};
    half.pixels.resize(size_t(half.width) * size_t(half.height) * 4);
    // If the source is only one pixel wide or high, that pixel is used twice.
    auto sourcePixel = [&](int x, int y) {
        return source.at(std::min(x, source.width - 1), std::min(y, source.height - 1));
    };
    uint8_t* out = half.pixels.data();
    for (int y = 0; y < half.height; ++y) {
        for (int x = 0; x < half.width; ++x, out += 4) {
            const std::array four{sourcePixel(2 * x, 2 * y), sourcePixel(2 * x + 1, 2 * y),
                                  sourcePixel(2 * x, 2 * y + 1), sourcePixel(2 * x + 1, 2 * y + 1)};
            const unsigned alphaSum = four[0][3] + four[1][3] + four[2][3] + four[3][3];
            for (int i = 0; i < 3; ++i) out[i] = averageColour(four, i);
            out[3] = static_cast<uint8_t>((alphaSum + 2) / 4);  // rounded
        }
    }
    return half;
}

}  // namespace engine
