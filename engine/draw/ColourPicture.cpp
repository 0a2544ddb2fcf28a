#include "engine/draw/ColourPicture.h"

#include <algorithm>
#include <cstddef>

namespace engine {
namespace {

constexpr int white = 255;
// A pixel becomes fully opaque if it is darker than its surroundings by a sixth of the brightness of white.
constexpr int contrast = 6;

struct Area {
    int left, top, right, bottom;
};

int meanOf(const Area& area, auto valueAt) {
    int sum = 0;
    for (int y = area.top; y < area.bottom; ++y) {
        for (int x = area.left; x < area.right; ++x) sum += valueAt(x, y);
    }
    return sum / ((area.right - area.left) * (area.bottom - area.top));
}

// Returns the brightness that the pixel has on a white background.
int lightAt(const ColourPicture& picture, int x, int y) {
    const uint8_t* pixel = picture.bytes + std::ptrdiff_t(y) * picture.bytesPerRow + std::ptrdiff_t(x) * 4;
    return white - pixel[3] + (pixel[0] + 6 * pixel[1] + 3 * pixel[2]) / 10;
}

}  // namespace

std::vector<uint8_t> drawnInLines(const ColourPicture& picture, int width, int height) {
    std::vector<int> light;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const int left = x * picture.width / width, top = y * picture.height / height;
            const int right = (x + 1) * picture.width / width, bottom = (y + 1) * picture.height / height;
            light.push_back(meanOf({left, top, std::max(right, left + 1), std::max(bottom, top + 1)},
                                   [&](int column, int row) { return lightAt(picture, column, row); }));
        }
    }
    const auto scaled = [&](int x, int y) {
        const bool isInside = x >= 0 && x < width && y >= 0 && y < height;
        return isInside ? light[size_t(y) * size_t(width) + size_t(x)] : white;
    };
    const int reach = std::max(1, height / 14);
    std::vector<uint8_t> lines;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const int around = meanOf({x - reach, y - reach, x + reach + 1, y + reach + 1}, scaled);
            lines.push_back(static_cast<uint8_t>(std::clamp(contrast * (around - scaled(x, y)), 0, white)));
        }
    }
    return lines;
}

}  // namespace engine
