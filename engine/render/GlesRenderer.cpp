// Draws with OpenGL ES 2. `DrawBatch` combines shapes into draw calls. This file sets up each frame and
// limits what is drawn, either to a box or to the shape of a stencil.
#include <GLES2/gl2.h>
#include <SDL_image.h>

#include <algorithm>
#include <cassert>
#include <cmath>
#include <limits>
#include <optional>
#include <vector>

#include "engine/draw/Quad.h"
#include "engine/render/DrawBatch.h"
#include "engine/scene/Director.h"
#include "engine/scene/View.h"

namespace engine {
namespace {

int renderersCreated = 0;

// Each renderer gets its own number, because the textures and programs of earlier renderers are no longer
// valid.
int nextRendererNumber() {
    return ++renderersCreated;
}

struct PixelBox {
    int x = 0, y = 0, width = 0, height = 0;
    bool operator==(const PixelBox&) const = default;
};

int rounded(float pixels) {
    constexpr float limit = 1e6f;  // far outside the screen
    return static_cast<int>(std::lround(std::clamp(pixels, -limit, limit)));
}

// Whether drawing would change nothing, because all corners are transparent.
bool drawsNothing(std::span<const Vertex> corners, const BlendFunc& blend) {
    const bool keepsBackground =
        blend.source == BlendFunc::sourceAlpha &&
        (blend.destination == BlendFunc::one || blend.destination == BlendFunc::oneMinusSourceAlpha);
    return keepsBackground &&
           std::ranges::all_of(corners, [](const Vertex& corner) { return corner.color.a == 0; });
}

// Sets whether drawing changes the colours of the frame. Its alpha always stays 1, because some blend
// functions read it.
void enableColours(bool on) {
    const GLboolean value = on ? GL_TRUE : GL_FALSE;
    glColorMask(value, value, value, GL_FALSE);
}

// The smallest box around all points that were added.
class BoundingBox {
public:
    void add(Vec2 point) {
        low = {std::min(low.x, point.x), std::min(low.y, point.y)};
        high = {std::max(high.x, point.x), std::max(high.y, point.y)};
    }
    Rect withMargin(float margin) const {
        const Vec2 origin = low - Vec2(margin, margin), end = high + Vec2(margin, margin);
        return {origin, Size(std::max(end.x - origin.x, 0.0f), std::max(end.y - origin.y, 0.0f))};
    }

private:
    static constexpr float infinity = std::numeric_limits<float>::infinity();
    Vec2 low{infinity, infinity}, high{-infinity, -infinity};
};

PixelBox intersection(const PixelBox& a, const PixelBox& b) {
    int x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(std::min(a.x + a.width, b.x + b.width) - x, 0),
            std::max(std::min(a.y + a.height, b.y + b.height) - y, 0)};
}

}  // namespace

class GlesRenderer : public Renderer {
public:
    void beginFrame() override;
    void endFrame() override;
    void quads(std::span<const Vertex> corners, const Material& material) override {
        add(DrawBatch::Shape::Quads, corners, material);
    }
    void triangles(std::span<const Vertex> corners, const Material& material) override {
        add(DrawBatch::Shape::Triangles, corners, material);
    }
    void upload(Texture* picture) override { batch.upload(picture); }
    void pushClipBox(const Rect& box) override;
    void popClipBox() override;
    void clip(bool inverted, float alphaThreshold, const std::function<void()>& stencil,
              const std::function<void()>& content) override;
    float pixelsPerPoint() const override { return scale; }
    bool savePicture(const std::string& file) override;
    int drawCalls() const override { return callsOfLastFrame; }

private:
    void add(DrawBatch::Shape, std::span<const Vertex>, const Material&);
    void setScissor(const PixelBox&);
    void changeStencilValues(int oldValue, unsigned operation);
    void setClipDepth(int depth);
    bool drawStencil(bool inverted, float alphaThreshold, const std::function<void()>& stencil);
    void removeStencil(int outerDepth);

    DrawBatch batch{nextRendererNumber()};
    Size frameSize, designSize;
    float scale = 1;  // pixels per point
    int callsOfLastFrame = 0;

    // --- Clipping
    std::vector<PixelBox> clipBoxes;  // each one is inside the previous one
    std::optional<PixelBox> scissor;  // the box that OpenGL uses; nothing if it is unknown
    int clipDepth = 0;                // how many calls of `clip` surround the current content
    bool isDrawingStencil = false;
    BoundingBox stencilBox;
};

void GlesRenderer::beginFrame() {
    frameSize = View::getFrameSize();
    designSize = Director::getInstance()->getVisibleSize();
    const Rect view = View::viewport();
    const PixelBox viewport{rounded(view.origin.x), rounded(view.origin.y), rounded(view.size.width),
                            rounded(view.size.height)};
    scale = float(viewport.width) / designSize.width;
    clipBoxes.assign(1, viewport);
    clipDepth = 0;
    batch.beginFrame(designSize, scale);

    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_STENCIL_TEST);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glStencilMask(0xff);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    enableColours(true);
    glViewport(viewport.x, viewport.y, viewport.width, viewport.height);
    glEnable(GL_SCISSOR_TEST);
    scissor.reset();
    setScissor(viewport);
}

void GlesRenderer::endFrame() {
    batch.flush();
    glDisable(GL_SCISSOR_TEST);
    callsOfLastFrame = batch.getDrawCalls();
}

void GlesRenderer::add(DrawBatch::Shape shape, std::span<const Vertex> corners, const Material& material) {
    if (isDrawingStencil) {
        for (const Vertex& corner : corners) stencilBox.add(corner.position);
    } else if (!material.program && drawsNothing(corners, material.blend)) {
        return;
    }
    batch.add(shape, corners, material);
}

void GlesRenderer::setScissor(const PixelBox& box) {
    if (box == scissor) return;
    batch.flush();
    scissor = box;
    glScissor(box.x, box.y, box.width, box.height);
}

void GlesRenderer::pushClipBox(const Rect& box) {
    const PixelBox& viewport = clipBoxes.front();
    auto pixels = [this](float points) { return rounded(points * scale); };
    const int left = viewport.x + pixels(box.getMinX()), right = viewport.x + pixels(box.getMaxX());
    const int bottom = viewport.y + pixels(box.getMinY()), top = viewport.y + pixels(box.getMaxY());
    clipBoxes.push_back(
        intersection(clipBoxes.back(), {left, bottom, std::max(right - left, 0), std::max(top - bottom, 0)}));
    setScissor(clipBoxes.back());
}

void GlesRenderer::popClipBox() {
    assert(clipBoxes.size() > 1);
    clipBoxes.pop_back();
    setScissor(clipBoxes.back());
}

// --- Clipping with a stencil
//
// Calls of `clip` can be nested. In the stencil buffer, each pixel has a number: how many of the surrounding
// stencils include this pixel. Content inside N calls of `clip` is drawn only to pixels with the number N.

// Applies GL_INCR or GL_DECR to all pixels that have the old value, inside the current clip box.
void GlesRenderer::changeStencilValues(int oldValue, unsigned operation) {
    glStencilFunc(GL_EQUAL, oldValue, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, operation);
    Vertex corners[4];
    writeQuad(corners, Affine(), Rect({}, designSize), Color4B(), {});
    batch.add(DrawBatch::Shape::Quads, corners, {});
    batch.flush();
}

// Prepares for drawing content that is nested inside this many calls of `clip`.
void GlesRenderer::setClipDepth(int depth) {
    clipDepth = depth;
    isDrawingStencil = false;
    batch.setAlphaThreshold(0);
    enableColours(true);
    glStencilFunc(GL_EQUAL, depth, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
    if (depth == 0) glDisable(GL_STENCIL_TEST);  // `drawStencil` enables it
}

// Draws a stencil to the stencil buffer and prepares for drawing the content. If the stencil is a simple box,
// returns true and leaves the buffer unchanged, because a clip box does the same and is faster.
bool GlesRenderer::drawStencil(bool inverted, float alphaThreshold, const std::function<void()>& stencil) {
    const int outerDepth = clipDepth, innerDepth = clipDepth + 1;
    glEnable(GL_STENCIL_TEST);
    enableColours(false);
    isDrawingStencil = true;
    // Content is drawn outside an inverted stencil. So all numbers are increased first, and those inside the
    // stencil are decreased again.
    if (inverted) changeStencilValues(outerDepth, GL_INCR);
    batch.setAlphaThreshold(alphaThreshold);
    glStencilFunc(GL_EQUAL, inverted ? innerDepth : outerDepth, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, inverted ? GL_DECR : GL_INCR);
    stencilBox = {};
    const int callsBefore = batch.getDrawCalls();
    stencil();
    const bool isWholeStencilInBatch = batch.getDrawCalls() == callsBefore;  // nothing was flushed
    const bool isBox = !inverted && alphaThreshold <= 0 && isWholeStencilInBatch && batch.isSingleBox();
    if (isBox) {
        batch.discard();
    } else {
        batch.flush();
    }
    setClipDepth(isBox ? outerDepth : innerDepth);
    return isBox;
}

// Subtracts 1 from the numbers inside the stencil. Must be called while the stencil's clip box is active,
// because only pixels in that box are changed.
void GlesRenderer::removeStencil(int outerDepth) {
    if (outerDepth == 0) {
        glClear(GL_STENCIL_BUFFER_BIT);
        return;
    }
    enableColours(false);
    changeStencilValues(outerDepth + 1, GL_DECR);
}

void GlesRenderer::clip(bool inverted, float alphaThreshold, const std::function<void()>& stencil,
                        const std::function<void()>& content) {
    if (isDrawingStencil) return content();  // a stencil cannot be clipped itself
    batch.flush();
    const int outerDepth = clipDepth;
    const bool isBox = drawStencil(inverted, alphaThreshold, stencil);

    // A clip box around the stencil saves time when the content is drawn and when the stencil buffer is
    // reset. Unless it replaces the stencil, it is one pixel larger on each side because of rounding.
    const float margin = isBox ? 0 : 1 / scale;
    pushClipBox(inverted ? Rect({}, designSize) : stencilBox.withMargin(margin));
    content();
    batch.flush();
    if (!isBox) removeStencil(outerDepth);
    popClipBox();
    setClipDepth(outerDepth);
}

// --- Screenshots

namespace {

// Saves pixels that OpenGL has returned: 4 bytes each (RGBA), starting with the lowest row.
bool savePng(const std::string& file, int width, int height, const std::vector<uint8_t>& pixels) {
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width, height, 24, SDL_PIXELFORMAT_RGB24);
    if (!surface) return false;
    for (int y = 0; y < height; ++y) {
        const uint8_t* from = &pixels[size_t(height - 1 - y) * size_t(width) * 4];
        uint8_t* to = static_cast<uint8_t*>(surface->pixels) + size_t(surface->pitch) * size_t(y);
        for (int x = 0; x < width; ++x, from += 4, to += 3) std::copy_n(from, 3, to);
    }
    const bool isSaved = IMG_SavePNG(surface, file.c_str()) == 0;
    SDL_FreeSurface(surface);
    return isSaved;
}

}  // namespace

bool GlesRenderer::savePicture(const std::string& file) {
    int width = static_cast<int>(frameSize.width), height = static_cast<int>(frameSize.height);
    if (width <= 0 || height <= 0) return false;
    std::vector<uint8_t> pixels(size_t(width) * size_t(height) * 4);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    return savePng(file, width, height, pixels);
}

std::unique_ptr<Renderer> makeGlesRenderer() {
    return std::make_unique<GlesRenderer>();
}

int glError() {
    return renderersCreated ? static_cast<int>(glGetError()) : 0;
}

}  // namespace engine
