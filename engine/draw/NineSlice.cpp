#include "engine/draw/NineSlice.h"

#include <algorithm>
#include <array>
#include <utility>

#include "engine/draw/Quad.h"

namespace engine {
namespace {

// Where the picture is cut along one axis: on the screen and in the texture.
struct Cuts {
    std::array<float, 4> place, texture;
};

// A box smaller than both margins together gets them shrunk alike.
Cuts cut(float length, float pictureLength, float first, float last, float textureFrom, float textureTo) {
    first = std::clamp(first, 0.0f, pictureLength);
    last = std::clamp(last, 0.0f, pictureLength - first);
    float shrink = first + last > length && first + last > 0 ? length / (first + last) : 1;
    float perPoint = (textureTo - textureFrom) / pictureLength;
    return {{0, first * shrink, length - last * shrink, length},
            {textureFrom, textureFrom + first * perPoint, textureTo - last * perPoint, textureTo}};
}

// What a stretched middle shows begins half a point further in: otherwise the corner's colour, mixed in at
// the cut, would be stretched with it.
struct Span {
    float from, to;
};

Span shown(const Cuts& cuts, size_t part, float pictureLength) {
    float from = cuts.texture[part], to = cuts.texture[part + 1];
    if (part != 1) return {from, to};
    float perPoint = (cuts.texture[3] - cuts.texture[0]) / pictureLength;
    float inset = std::min(0.5f, (to - from) / perPoint / 2) * perPoint;
    return {cuts.place[1] > 0 ? from + inset : from, cuts.place[2] < cuts.place[3] ? to - inset : to};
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

    std::array<Vertex, 36> corners;
    size_t count = 0;
    for (size_t row = 0; row < 3; ++row) {
        for (size_t column = 0; column < 3; ++column) {
            Rect part{x.place[column], y.place[row], x.place[column + 1] - x.place[column],
                      y.place[row + 1] - y.place[row]};
            if (part.size.width <= 0 || part.size.height <= 0) continue;
            Span across = shown(x, column, picture.width), up = shown(y, row, picture.height);
            writeQuad(&corners[count], state.place, part, state.tint, {across.from, up.to},
                      {across.to, up.from});
            count += 4;
        }
    }
    renderer.quads({corners.data(), count}, {frame->getTexture(), blend, getShader()});
}

}  // namespace engine
