// Turns a coloured picture into a line drawing. The picture is scaled first. Then every pixel becomes a part
// of a line if it is darker than its surroundings.
#include "engine/draw/ColourPicture.h"

#include <algorithm>
#include <cstddef>

namespace engine {
namespace {

constexpr int white = 255;
// The opacity of a pixel is its difference in brightness from its surroundings, multiplied by this number.
constexpr int contrast = 6;
// A pixel's surroundings extend in each direction by the picture's height divided by this number. Larger
// surroundings give thicker lines.
constexpr int heightPerReach = 14;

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

// Returns the brightness of the pixel on a white background. The bytes are blue, green, red and alpha, and
// the colours are already multiplied by alpha.
int lightAt(const ColourPicture& picture, int x, int y) {
    const uint8_t* pixel = picture.bytes + std::ptrdiff_t(y) * picture.bytesPerRow + std::ptrdiff_t(x) * 4;
    const int blue = pixel[0], green = pixel[1], red = pixel[2], alpha = pixel[3];
    return white - alpha + (blue + 6 * green + 3 * red) / 10;  // green looks brightest, blue darkest
}

// The brightness of the scaled picture. Pixels outside the picture count as white.
class ScaledLight {
public:
    ScaledLight(const ColourPicture& picture, int width, int height) : width(width), height(height) {
        auto lightOfSource = [&](int x, int y) { return lightAt(picture, x, y); };
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x) light.push_back(meanOf(sourceOf(picture, x, y), lightOfSource));
        }
    }
    int at(int x, int y) const {
        const bool isInside = x >= 0 && x < width && y >= 0 && y < height;
        return isInside ? light[size_t(y) * size_t(width) + size_t(x)] : white;
    }

private:
    // Returns the area of the original picture that is scaled to this pixel: at least one pixel.
    Area sourceOf(const ColourPicture& picture, int x, int y) const {
        const int left = x * picture.width / width, right = (x + 1) * picture.width / width;
        const int top = y * picture.height / height, bottom = (y + 1) * picture.height / height;
        return {.left = left,
                .top = top,
                .right = std::max(right, left + 1),
                .bottom = std::max(bottom, top + 1)};
    }

    int width, height;
    std::vector<int> light;
};

}  // namespace

std::vector<uint8_t> drawnInLines(const ColourPicture& picture, int width, int height) {
    const ScaledLight light(picture, width, height);
    const int reach = std::max(1, height / heightPerReach);
    std::vector<uint8_t> opacities;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const Area surroundings{x - reach, y - reach, x + reach + 1, y + reach + 1};
            const int around =
                meanOf(surroundings, [&](int column, int row) { return light.at(column, row); });
            const int opacity = contrast * (around - light.at(x, y));
            opacities.push_back(static_cast<uint8_t>(std::clamp(opacity, 0, white)));
        }
    }
    return opacities;
}

}  // namespace engine
