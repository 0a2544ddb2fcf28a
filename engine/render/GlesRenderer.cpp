#include <GLES2/gl2.h>
#include <SDL_image.h>

#include <algorithm>
#include <array>
#include <cassert>
#include <cmath>
#include <cstring>
#include <vector>

#include "engine/render/GpuPrograms.h"
#include "engine/render/GpuTextures.h"
#include "engine/render/Renderer.h"
#include "engine/render/ShaderProgram.h"
#include "engine/render/Texture.h"
#include "engine/scene/Director.h"
#include "engine/scene/View.h"

namespace engine {
namespace {

// The number of renderers that have been created. Each one gets its own number, because handles of earlier
// renderers are no longer valid.
int contexts = 0;

// A draw call with several textures checks for every pixel which texture to use. That pays off only for small
// pictures: for this many pixels, it takes as long as another draw call.
constexpr float maxPixelsOfMixedBatch = 32768;
constexpr size_t maxVertices = 65536;  // because vertices have indices of 16 bits

// Returns the sum of the areas of all quads or triangles.
float areaOf(std::span<const Vertex> corners, size_t cornersPerShape) {
    float sumOfParallelograms = 0;
    for (size_t i = 0; i + cornersPerShape <= corners.size(); i += cornersPerShape) {
        const Vec2 a = corners[i + 1].position - corners[i].position;
        const Vec2 b = corners[i + 2].position - corners[i].position;
        sumOfParallelograms += std::abs(a.x * b.y - a.y * b.x);
    }
    const bool areTriangles = cornersPerShape == 3;
    return areTriangles ? sumOfParallelograms / 2 : sumOfParallelograms;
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

PixelBox intersection(const PixelBox& a, const PixelBox& b) {
    int x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(std::min(a.x + a.width, b.x + b.width) - x, 0),
            std::max(std::min(a.y + a.height, b.y + b.height) - y, 0)};
}

}  // namespace

class GlesRenderer : public Renderer {
public:
    GlesRenderer();

    void beginFrame() override;
    void endFrame() override;
    void quads(std::span<const Vertex> corners, const Material& material) override {
        add(Shape::Quads, corners, material);
    }
    void triangles(std::span<const Vertex> corners, const Material& material) override {
        add(Shape::Triangles, corners, material);
    }
    void upload(Texture* picture) override { textures.handleOf(picture); }
    void pushClipBox(const Rect& box) override;
    void popClipBox() override;
    void clip(bool inverted, float alphaThreshold, const std::function<void()>& stencil,
              const std::function<void()>& content) override;
    float pixelsPerPoint() const override { return pixelsPerPointNow; }
    bool savePicture(const std::string& file) override;
    int drawCalls() const override { return callsOfLastFrame; }

private:
    enum class Shape { Quads, Triangles };

    void add(Shape, std::span<const Vertex>, const Material&);
    void append(std::span<const Vertex>, const Texture*, uint32_t unit);
    uint32_t findUnit(unsigned texture);
    void flush();
    void startBatch();
    void setScissor(const PixelBox&);
    void extendStencilBox(std::span<const Vertex>);
    void changeStencilValues(int oldValue, unsigned operation);
    bool isSingleBox() const;
    void drawInsideClips(int depth);

    int context;
    GpuTextures textures;
    GpuPrograms programs;
    unsigned vertexBuffer = 0, unitBuffer = 0, indexBuffer = 0;

    // --- The batch: shapes that wait to be drawn with one draw call
    std::vector<Vertex> vertices;
    std::vector<uint32_t> units;  // for each vertex, the index of its texture in `unitTextures`
    size_t vertexCount = 0;
    float coveredPixels = 0;  // roughly; only used to compare with `maxPixelsOfMixedBatch`
    Shape shape = Shape::Quads;
    BlendFunc blend;
    RefPtr<ShaderProgram> program;
    std::array<unsigned, GpuPrograms::maxTextures> unitTextures{};  // handles
    int unitCount = 0;
    int lastUnit = 0;  // the one that was used last, which the next shape often uses, too

    // --- The frame
    Size frameSize, designSize;
    float pixelsPerPointNow = 1;
    std::vector<PixelBox> clipBoxes;  // each one lies inside the one before
    PixelBox scissor;
    int clipDepth = 0;  // how many calls of `clip` surround the current content
    bool isDrawingStencil = false;
    Vec2 stencilLow, stencilHigh;  // corners of the smallest box around the stencil
    float alphaThreshold = 0;      // of the stencil
    int calls = 0, callsOfLastFrame = 0;
};

GlesRenderer::GlesRenderer()
    : context(++contexts), textures(context), programs(context), vertices(maxVertices), units(maxVertices) {
    std::vector<uint16_t> indices(maxVertices / 4 * 6);
    for (size_t quad = 0; quad < maxVertices / 4; ++quad) {
        constexpr int corners[] = {0, 1, 2, 2, 1, 3};
        for (size_t i = 0; i < 6; ++i)
            indices[quad * 6 + i] = static_cast<uint16_t>(quad * 4 + size_t(corners[i]));
    }
    unsigned buffers[3];
    glGenBuffers(3, buffers);
    vertexBuffer = buffers[0];
    unitBuffer = buffers[1];
    indexBuffer = buffers[2];
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indices.size() * sizeof(uint16_t)),
                 indices.data(), GL_STATIC_DRAW);
}

void GlesRenderer::beginFrame() {
    textures.deleteUnused();
    programs.deleteUnused();
    frameSize = View::getFrameSize();
    designSize = Director::getInstance()->getVisibleSize();
    const Rect view = View::viewport();
    const PixelBox viewport{rounded(view.origin.x), rounded(view.origin.y), rounded(view.size.width),
                            rounded(view.size.height)};
    pixelsPerPointNow = float(viewport.width) / designSize.width;
    clipBoxes.assign(1, viewport);
    clipDepth = calls = 0;

    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
    for (auto attribute : {GpuPrograms::Position, GpuPrograms::Colour, GpuPrograms::TextureCoordinate,
                           GpuPrograms::TextureUnit}) {
        glEnableVertexAttribArray(attribute);
    }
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
    // The frame's alpha has to stay 1, because some blend functions read it.
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_FALSE);
    glViewport(viewport.x, viewport.y, viewport.width, viewport.height);
    glEnable(GL_SCISSOR_TEST);
    scissor = {-1, -1, -1, -1};  // unknown, so that the next line sets it in any case
    setScissor(viewport);
}

void GlesRenderer::endFrame() {
    flush();
    glDisable(GL_SCISSOR_TEST);
    callsOfLastFrame = calls;
}

void GlesRenderer::add(Shape kind, std::span<const Vertex> corners, const Material& material) {
    if (!isDrawingStencil && !material.program && drawsNothing(corners, material.blend)) return;
    const bool fitsIntoBatch = kind == shape && material.program == program && material.blend == blend;
    if (!fitsIntoBatch) {
        flush();
        shape = kind;
        blend = material.blend;
        program = material.program;
    }
    const unsigned texture = textures.handleOf(material.texture);
    const float pixels =
        areaOf(corners, kind == Shape::Quads ? 4 : 3) * pixelsPerPointNow * pixelsPerPointNow;
    const bool mixesTextures = unitCount > 1 || (unitCount == 1 && unitTextures[0] != texture);
    if (mixesTextures && coveredPixels + pixels > maxPixelsOfMixedBatch) flush();
    coveredPixels += pixels;
    if (isDrawingStencil) extendStencilBox(corners);

    while (!corners.empty()) {
        const uint32_t unit = findUnit(texture);
        // Only whole quads and triangles fit into a batch. 12 corners are a whole number of both.
        const size_t room = (maxVertices - vertexCount) / 12 * 12;
        if (room == 0) {
            flush();
            continue;
        }
        const size_t count = std::min(corners.size(), room);
        append(corners.first(count), material.texture, unit);
        corners = corners.subspan(count);
    }
}

void GlesRenderer::append(std::span<const Vertex> corners, const Texture* texture, uint32_t unit) {
    Vertex* added = &vertices[vertexCount];
    std::memcpy(static_cast<void*>(added), corners.data(), corners.size_bytes());
    std::fill_n(&units[vertexCount], corners.size(), unit);
    vertexCount += corners.size();
    const bool sharesPage = texture && texture->slot >= 0;  // with other pictures, see `GpuTextures`
    for (size_t i = 0; sharesPage && i < corners.size(); ++i) {
        added[i].textureCoordinate = texture->usedArea.at(added[i].textureCoordinate);
    }
}

void GlesRenderer::extendStencilBox(std::span<const Vertex> corners) {
    for (const Vertex& corner : corners) {
        stencilLow = {std::min(stencilLow.x, corner.position.x), std::min(stencilLow.y, corner.position.y)};
        stencilHigh = {std::max(stencilHigh.x, corner.position.x),
                       std::max(stencilHigh.y, corner.position.y)};
    }
}

// Returns the texture's index in the batch. Adds the texture if it is new. If there are too many textures,
// this starts another batch.
uint32_t GlesRenderer::findUnit(unsigned texture) {
    const bool isLastUnit = unitCount && unitTextures[size_t(lastUnit)] == texture;
    if (isLastUnit) return uint32_t(lastUnit);
    for (int i = 0; i < unitCount; ++i) {
        if (unitTextures[size_t(i)] != texture) continue;
        lastUnit = i;
        return uint32_t(i);
    }
    const int maxUnits = program ? 1 : GpuPrograms::maxTextures;  // custom shaders know only one texture
    if (unitCount == maxUnits) flush();
    lastUnit = unitCount++;
    unitTextures[size_t(lastUnit)] = texture;
    return uint32_t(lastUnit);
}

void GlesRenderer::flush() {
    if (!vertexCount) return;
    textures.uploadChanges();
    for (int i = unitCount - 1; i >= 0; --i) {  // ends with unit 0, which must stay active for uploads
        glActiveTexture(GL_TEXTURE0 + unsigned(i));
        glBindTexture(GL_TEXTURE_2D, unitTextures[size_t(i)]);
    }
    if (isDrawingStencil && alphaThreshold > 0) {
        programs.useForStencil(unitCount, alphaThreshold, designSize);
    } else {
        programs.use(program, unitCount, designSize);
    }
    glBlendFunc(blend.source, blend.destination);

    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertexCount * sizeof(Vertex)), vertices.data(),
                 GL_STREAM_DRAW);
    auto offset = [](size_t bytes) { return reinterpret_cast<const void*>(bytes); };
    constexpr int stride = sizeof(Vertex);
    glVertexAttribPointer(GpuPrograms::Position, 2, GL_FLOAT, GL_FALSE, stride,
                          offset(offsetof(Vertex, position)));
    glVertexAttribPointer(GpuPrograms::Colour, 4, GL_UNSIGNED_BYTE, GL_TRUE, stride,
                          offset(offsetof(Vertex, color)));
    glVertexAttribPointer(GpuPrograms::TextureCoordinate, 2, GL_FLOAT, GL_FALSE, stride,
                          offset(offsetof(Vertex, textureCoordinate)));
    if (unitCount > 1) {
        glEnableVertexAttribArray(GpuPrograms::TextureUnit);
        glBindBuffer(GL_ARRAY_BUFFER, unitBuffer);
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertexCount * 4), units.data(), GL_STREAM_DRAW);
        glVertexAttribPointer(GpuPrograms::TextureUnit, 1, GL_UNSIGNED_BYTE, GL_FALSE, 4, nullptr);
    } else {
        glDisableVertexAttribArray(GpuPrograms::TextureUnit);
    }
    if (shape == Shape::Quads) {
        glDrawElements(GL_TRIANGLES, static_cast<int>(vertexCount / 4 * 6), GL_UNSIGNED_SHORT, nullptr);
    } else {
        glDrawArrays(GL_TRIANGLES, 0, static_cast<int>(vertexCount));
    }
    ++calls;
    startBatch();
}

void GlesRenderer::startBatch() {
    vertexCount = 0;
    coveredPixels = 0;
    unitCount = 0;
}

void GlesRenderer::setScissor(const PixelBox& box) {
    if (box == scissor) return;
    flush();
    scissor = box;
    glScissor(box.x, box.y, box.width, box.height);
}

void GlesRenderer::pushClipBox(const Rect& box) {
    const PixelBox& viewport = clipBoxes.front();
    auto pixels = [this](float points) { return rounded(points * pixelsPerPointNow); };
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
// clips let this pixel through. Content inside N clips is drawn only to pixels with the number N.

// Applies GL_INCR or GL_DECR to all pixels that have the old value, inside the current clip box.
void GlesRenderer::changeStencilValues(int oldValue, unsigned operation) {
    glStencilFunc(GL_EQUAL, oldValue, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, operation);
    Vertex corners[4];
    corners[1].position.x = corners[3].position.x = designSize.width;
    corners[2].position.y = corners[3].position.y = designSize.height;
    quads(corners, {});
    flush();
}

// Whether the batch consists of a single quad that is not rotated.
bool GlesRenderer::isSingleBox() const {
    if (shape != Shape::Quads || vertexCount != 4) return false;
    const Vec2 low = vertices[0].position, high = vertices[3].position;
    return vertices[1].position == Vec2(high.x, low.y) && vertices[2].position == Vec2(low.x, high.y);
}

// From now on, draws the content that is surrounded by this many clips.
void GlesRenderer::drawInsideClips(int depth) {
    clipDepth = depth;
    isDrawingStencil = false;
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_FALSE);
    glStencilFunc(GL_EQUAL, depth, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
    if (!depth) glDisable(GL_STENCIL_TEST);
}

void GlesRenderer::clip(bool inverted, float threshold, const std::function<void()>& stencil,
                        const std::function<void()>& content) {
    if (isDrawingStencil) return content();
    flush();
    const int outerDepth = clipDepth, innerDepth = clipDepth + 1;

    // Draw the stencil, which only changes the numbers in the stencil buffer.
    glEnable(GL_STENCIL_TEST);
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    isDrawingStencil = true;
    alphaThreshold = 0;
    if (inverted) changeStencilValues(outerDepth, GL_INCR);
    alphaThreshold = threshold;
    glStencilFunc(GL_EQUAL, inverted ? innerDepth : outerDepth, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, inverted ? GL_DECR : GL_INCR);
    stencilLow = {designSize.width, designSize.height};
    stencilHigh = {};
    const int callsBefore = calls;
    stencil();

    // If the stencil is a simple box, a clip box does the same and is faster.
    const bool isBox = !inverted && threshold <= 0 && calls == callsBefore && isSingleBox();
    if (isBox) {
        startBatch();
    } else {
        flush();
    }
    drawInsideClips(isBox ? outerDepth : innerDepth);

    // Draw the content. A clip box around the stencil saves time here and when the numbers are reset. The box
    // is one pixel larger on each side because of rounding.
    const Vec2 pixel = isBox ? Vec2() : Vec2(1 / pixelsPerPointNow, 1 / pixelsPerPointNow);
    const Vec2 low = inverted ? Vec2() : stencilLow - pixel;
    const Vec2 high = inverted ? Vec2(designSize.width, designSize.height) : stencilHigh + pixel;
    pushClipBox({low, Size(std::max(high.x - low.x, 0.0f), std::max(high.y - low.y, 0.0f))});
    content();
    flush();

    // Reset the numbers.
    if (!isBox && outerDepth == 0) {
        glClear(GL_STENCIL_BUFFER_BIT);
    } else if (!isBox) {
        glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
        changeStencilValues(innerDepth, GL_DECR);
    }
    popClipBox();
    drawInsideClips(outerDepth);
}

bool GlesRenderer::savePicture(const std::string& file) {
    int width = static_cast<int>(frameSize.width), height = static_cast<int>(frameSize.height);
    if (width <= 0 || height <= 0) return false;
    std::vector<uint8_t> pixels(size_t(width) * size_t(height) * 4);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());

    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width, height, 24, SDL_PIXELFORMAT_RGB24);
    if (!surface) return false;
    for (int y = 0; y < height; ++y) {
        const uint8_t* from = &pixels[size_t(height - 1 - y) * size_t(width) * 4];
        uint8_t* to = static_cast<uint8_t*>(surface->pixels) + size_t(surface->pitch) * size_t(y);
        for (int x = 0; x < width; ++x, from += 4, to += 3) std::copy_n(from, 3, to);
    }
    bool saved = IMG_SavePNG(surface, file.c_str()) == 0;
    SDL_FreeSurface(surface);
    return saved;
}

std::unique_ptr<Renderer> makeGlesRenderer() {
    return std::make_unique<GlesRenderer>();
}

int glError() {
    return contexts ? static_cast<int>(glGetError()) : 0;
}

}  // namespace engine
