// Draws a picture in nine parts: four corners that keep their size, four edges that are stretched in one
// direction, and a middle that is stretched in both. `cut` calculates the parts along one axis.
#include "engine/draw/NineSlice.h"

#include <algorithm>
#include <array>
#include <utility>

#include "engine/draw/Quad.h"

namespace engine {
namespace {

bool isEmpty(Size size) {
    return size.width <= 0 || size.height <= 0;
}

// The picture along one axis, from left to right or from bottom to top. The texture coordinates decrease if
// the picture is flipped, and always along the vertical axis, because they are measured from the top.
struct Axis {
    float boxLength, pictureLength;  // points
    float firstMargin, lastMargin;   // the edges of the picture that are not stretched, in points
    float textureStart, textureEnd;
};

// One of three parts along an axis: the first margin, the stretched middle and the last margin.
struct Part {
    float from, to;                // in the node's coordinates
    float textureFrom, textureTo;  // texture coordinates
};

std::array<Part, 3> cut(const Axis& axis) {
    const float first = std::clamp(axis.firstMargin, 0.0f, axis.pictureLength);
    const float last = std::clamp(axis.lastMargin, 0.0f, axis.pictureLength - first);
    const float margins = first + last;
    // If the box is smaller than both margins together, they are shrunk in proportion.
    const float shrink = margins > axis.boxLength && margins > 0 ? axis.boxLength / margins : 1;
    const float middleStart = first * shrink, middleEnd = axis.boxLength - last * shrink;

    // Negative if the texture coordinates decrease
    const float texturePerPoint = (axis.textureEnd - axis.textureStart) / axis.pictureLength;
    const float textureMiddleStart = axis.textureStart + first * texturePerPoint;
    const float textureMiddleEnd = axis.textureEnd - last * texturePerPoint;
    // Skip half a point of the picture next to each margin. Otherwise, the GPU would mix in the colours of
    // the margin and stretch them, too.
    const float middlePoints = axis.pictureLength - margins;
    const float inset = std::min(0.5f, middlePoints / 2) * texturePerPoint;
    const bool hasFirstMargin = middleStart > 0, hasLastMargin = middleEnd < axis.boxLength;
    const Part start{
        .from = 0, .to = middleStart, .textureFrom = axis.textureStart, .textureTo = textureMiddleStart};
    const Part middle{.from = middleStart,
                      .to = middleEnd,
                      .textureFrom = textureMiddleStart + (hasFirstMargin ? inset : 0),
                      .textureTo = textureMiddleEnd - (hasLastMargin ? inset : 0)};
    const Part end{.from = middleEnd,
                   .to = axis.boxLength,
                   .textureFrom = textureMiddleEnd,
                   .textureTo = axis.textureEnd};
    return {start, middle, end};
}

// Returns the default margins.
Margins thirdsOf(Size picture) {
    const float x = picture.width / 3, y = picture.height / 3;
    return {.left = x, .top = y, .right = x, .bottom = y};
}

}  // namespace

NineSlice::NineSlice() {
    setAnchorPoint({0.5f, 0.5f});
    setTintsChildren(true);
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
    const Size box = getContentSize();
    if (!frame || !frame->getTexture() || isEmpty(box)) return;
    const Size picture = frame->getSize();
    if (isEmpty(picture)) return;
    Margins edge = margins.value_or(thirdsOf(picture));
    if (flippedX) std::swap(edge.left, edge.right);
    const TextureArea area = flippedX ? frame->getArea().flippedX() : frame->getArea();

    const auto columns = cut({.boxLength = box.width,
                              .pictureLength = picture.width,
                              .firstMargin = edge.left,
                              .lastMargin = edge.right,
                              .textureStart = area.upperLeft.x,
                              .textureEnd = area.lowerRight.x});
    const auto rows = cut({.boxLength = box.height,
                           .pictureLength = picture.height,
                           .firstMargin = edge.bottom,
                           .lastMargin = edge.top,
                           .textureStart = area.lowerRight.y,
                           .textureEnd = area.upperLeft.y});
    std::array<Vertex, 9 * 4> corners;
    size_t count = 0;
    for (const Part& row : rows) {
        for (const Part& column : columns) {
            const Rect place(column.from, row.from, column.to - column.from, row.to - row.from);
            if (isEmpty(place.size)) continue;
            writeQuad(&corners[count], state.transform, place, state.tint,
                      {.upperLeft = {column.textureFrom, row.textureTo},
                       .lowerRight = {column.textureTo, row.textureFrom}});
            count += 4;
        }
    }
    renderer.quads({corners.data(), count},
                   {.texture = frame->getTexture(), .blend = blend, .program = getShader()});
}

}  // namespace engine
