#include "engine/draw/NineSlice.h"

#include <algorithm>
#include <array>
#include <utility>

#include "engine/draw/Quad.h"

namespace engine {
namespace {

// The picture is cut into three parts along each axis. These are the four borders between and around them, on
// the screen and in the texture.
struct Cuts {
    std::array<float, 4> screen, texture;
};

// If the box is smaller than both margins together, they are shrunk in proportion.
Cuts cut(float length, float pictureLength, float firstMargin, float lastMargin, float textureStart,
         float textureEnd) {
    firstMargin = std::clamp(firstMargin, 0.0f, pictureLength);
    lastMargin = std::clamp(lastMargin, 0.0f, pictureLength - firstMargin);
    const float margins = firstMargin + lastMargin;
    const float shrink = margins > length && margins > 0 ? length / margins : 1;
    const float texturePerPoint = (textureEnd - textureStart) / pictureLength;
    return {.screen = {0, firstMargin * shrink, length - lastMargin * shrink, length},
            .texture = {textureStart, textureStart + firstMargin * texturePerPoint,
                        textureEnd - lastMargin * texturePerPoint, textureEnd}};
}

struct Span {
    float from, to;
};

// Returns the part of the texture that is shown between two cuts. The stretched middle starts half a point
// inside its borders. Otherwise the colours of the corners would be mixed in there and stretched, too.
Span textureBetween(const Cuts& cuts, size_t part, float pictureLength) {
    const float from = cuts.texture[part], to = cuts.texture[part + 1];
    const bool isMiddle = part == 1;
    if (!isMiddle) return {from, to};
    const float texturePerPoint = (cuts.texture[3] - cuts.texture[0]) / pictureLength;
    const float inset = std::min(0.5f, (to - from) / texturePerPoint / 2) * texturePerPoint;
    const bool hasFirstMargin = cuts.screen[1] > 0, hasLastMargin = cuts.screen[2] < cuts.screen[3];
    return {hasFirstMargin ? from + inset : from, hasLastMargin ? to - inset : to};
}

}  // namespace

NineSlice::NineSlice() {
    setAnchorPoint({0.5f, 0.5f});
    handDownTint(true);
}

NineSlice* NineSlice::create() {
    return make<NineSlice>();
}

NineSlice* NineSlice::create(const std::string& picture, std::optional<Margins> margins) {
    NineSlice* node = create();
    node->setMargins(margins);
    if (node->setPicture(picture)) node->setContentSize(node->getFrame()->getSize());
    return node;
}

bool NineSlice::setPicture(const std::string& picture) {
    SpriteFrame* found = findPicture(picture);
    if (found) frame = found;
    return found;
}

void NineSlice::setFrame(SpriteFrame* value) {
    frame = value;
}

void NineSlice::draw(Renderer& renderer, const DrawState& state) {
    Size box = getContentSize();
    if (!frame || !frame->getTexture() || box.width <= 0 || box.height <= 0) return;
    Size picture = frame->getSize();
    if (picture.width <= 0 || picture.height <= 0) return;
    float thirdX = picture.width / 3, thirdY = picture.height / 3;
    Margins edge = margins.value_or(Margins{thirdX, thirdY, thirdX, thirdY});
    Vec2 upperLeft = frame->getUpperLeft(), lowerRight = frame->getLowerRight();
    if (flippedX) {
        std::swap(upperLeft.x, lowerRight.x);
        std::swap(edge.left, edge.right);
    }
    Cuts x = cut(box.width, picture.width, edge.left, edge.right, upperLeft.x, lowerRight.x);
    Cuts y = cut(box.height, picture.height, edge.bottom, edge.top, lowerRight.y, upperLeft.y);

    std::array<Vertex, 9 * 4> corners;
    size_t count = 0;
    for (size_t row = 0; row < 3; ++row) {
        for (size_t column = 0; column < 3; ++column) {
            const Rect part{x.screen[column], y.screen[row], x.screen[column + 1] - x.screen[column],
                            y.screen[row + 1] - y.screen[row]};
            if (part.size.width <= 0 || part.size.height <= 0) continue;
            const Span across = textureBetween(x, column, picture.width);
            const Span up = textureBetween(y, row, picture.height);
            writeQuad(&corners[count], state.transform, part, state.tint, {across.from, up.to},
                      {across.to, up.from});
            count += 4;
        }
    }
    renderer.quads({corners.data(), count}, {frame->getTexture(), blend, getShader()});
}

}  // namespace engine
