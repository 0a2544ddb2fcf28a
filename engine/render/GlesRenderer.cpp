#include <GLES2/gl2.h>
#include <SDL_image.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <vector>

#include "engine/render/CardPrograms.h"
#include "engine/render/CardTextures.h"
#include "engine/render/LostHandles.h"
#include "engine/render/Renderer.h"
#include "engine/render/ShaderProgram.h"
#include "engine/render/Texture.h"
#include "engine/scene/Director.h"
#include "engine/scene/View.h"

namespace engine {
namespace {

// The last context that a renderer was made for; handles of earlier ones are worth nothing.
int contexts = 0;

// Each pixel of a joined batch looks into all its pictures: that pays for small things only. So many pixels
// cost as much as another draw call.
constexpr float mostJoined = 32768;
constexpr size_t maxVertices = 65536;  // as many as an index of 16 bits can name

float areaOf(size_t edges, std::span<const Vertex> corners) {
    float sum = 0;
    for (size_t i = 0; i + edges <= corners.size(); i += edges) {
        Vec2 a = corners[i + 1].place - corners[i].place, b = corners[i + 2].place - corners[i].place;
        sum += std::abs(a.x * b.y - a.y * b.x);
    }
    return edges == 4 ? sum : sum / 2;
}

struct PixelBox {
    int x = 0, y = 0, width = 0, height = 0;
    bool operator==(const PixelBox&) const = default;
};

int rounded(float pixels) {
    return static_cast<int>(std::lround(std::clamp(pixels, -1e6f, 1e6f)));  // far beyond every frame
}

// Draws nothing, whatever its picture: the usual blendings leave what is there.
bool isInvisible(std::span<const Vertex> corners, const BlendFunc& blend) {
    return blend.source == BlendFunc::sourceAlpha &&
           (blend.destination == BlendFunc::one || blend.destination == BlendFunc::oneMinusSourceAlpha) &&
           std::ranges::all_of(corners, [](const Vertex& corner) { return corner.color.a == 0; });
}

PixelBox common(const PixelBox& a, const PixelBox& b) {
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
    void bring(Texture* picture) override { textures.find(picture); }
    void pushBox(const Rect& box) override;
    void popBox() override;
    void clip(bool inverted, float alphaThreshold, const std::function<void()>& stencil,
              const std::function<void()>& content) override;
    float pixelsPerPoint() const override { return ratio; }
    bool savePicture(const std::string& file) override;
    int drawCalls() const override { return lastCalls; }

private:
    enum class Shape { Quads, Triangles };

    void add(Shape, std::span<const Vertex>, const Material&);
    uint32_t unitOf(unsigned picture);
    void flush();
    void startBatch();
    void setScissor(const PixelBox&);
    void noteMarked(std::span<const Vertex>);
    void fillMask(int level, unsigned change);
    bool isOneBox() const;
    void drawWithin(int clips);

    int context;
    CardTextures textures;
    CardPrograms programs;
    unsigned vertexBuffer = 0, unitBuffer = 0, indexBuffer = 0;

    // What waits to be drawn.
    std::vector<Vertex> vertices;
    std::vector<uint32_t> units;
    size_t count = 0;
    float covered = 0;  // pixels
    Shape shape = Shape::Quads;
    BlendFunc blend;
    RefPtr<ShaderProgram> program;
    std::array<unsigned, CardPrograms::maxPictures> pictures{};  // textures of the card
    int pictureCount = 0, lastUnit = 0;

    // The frame
    Size frame, design;
    float ratio = 1;
    std::vector<PixelBox> boxes;
    PixelBox scissor;
    int clipDepth = 0;
    bool marking = false;        // a stencil is being drawn
    Vec2 markedLow, markedHigh;  // the box round it
    float threshold = 0;
    int calls = 0, lastCalls = 0;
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
    textures.giveBack();
    programs.giveBack();
    frame = View::getFrameSize();
    design = Director::getInstance()->getVisibleSize();
    Rect shown = View::viewport();
    PixelBox whole{rounded(shown.origin.x), rounded(shown.origin.y), rounded(shown.size.width),
                   rounded(shown.size.height)};
    ratio = float(whole.width) / design.width;
    boxes.assign(1, whole);
    clipDepth = calls = 0;

    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
    for (unsigned place : {0u, 1u, 2u, 3u}) glEnableVertexAttribArray(place);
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
    // From here on alpha stays 1, whatever is drawn: some blendings read it.
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_FALSE);
    glViewport(whole.x, whole.y, whole.width, whole.height);
    glEnable(GL_SCISSOR_TEST);
    scissor = {-1, -1, -1, -1};
    setScissor(whole);
}

void GlesRenderer::endFrame() {
    flush();
    glDisable(GL_SCISSOR_TEST);
    lastCalls = calls;
}

void GlesRenderer::add(Shape kind, std::span<const Vertex> corners, const Material& material) {
    if (!marking && !material.program && isInvisible(corners, material.blend)) return;
    if (kind != shape || material.program != program || material.blend != blend) {
        flush();
        shape = kind;
        blend = material.blend;
        program = material.program;
    }
    const Texture* texture = material.texture;
    unsigned picture = textures.find(material.texture);
    float area = areaOf(kind == Shape::Quads ? 4 : 3, corners) * ratio * ratio;
    bool joins = pictureCount > 1 || (pictureCount == 1 && pictures[0] != picture);
    if (joins && covered + area > mostJoined) flush();
    covered += area;
    if (marking) noteMarked(corners);
    while (!corners.empty()) {
        uint32_t unit = unitOf(picture);
        // Whole quads and triangles: both fit twelve corners.
        size_t room = (maxVertices - count) / 12 * 12, part = std::min(corners.size(), room);
        if (part == 0) {
            flush();
            continue;
        }
        std::memcpy(static_cast<void*>(&vertices[count]), corners.data(), part * sizeof(Vertex));
        std::fill_n(&units[count], part, unit);
        if (texture && texture->slot >= 0) {
            for (size_t i = count; i < count + part; ++i) {
                Vec2& spot = vertices[i].texture;
                spot = {texture->partFrom.x + spot.x * texture->partSize.x,
                        texture->partFrom.y + spot.y * texture->partSize.y};
            }
        }
        count += part;
        corners = corners.subspan(part);
    }
}

void GlesRenderer::noteMarked(std::span<const Vertex> corners) {
    for (const Vertex& corner : corners) {
        markedLow = {std::min(markedLow.x, corner.place.x), std::min(markedLow.y, corner.place.y)};
        markedHigh = {std::max(markedHigh.x, corner.place.x), std::max(markedHigh.y, corner.place.y)};
    }
}

// Which of the batch's pictures this is; a new one joins them, or starts the next batch.
uint32_t GlesRenderer::unitOf(unsigned picture) {
    if (pictureCount && pictures[size_t(lastUnit)] == picture) return uint32_t(lastUnit);
    for (int i = 0; i < pictureCount; ++i) {
        if (pictures[size_t(i)] == picture) return uint32_t(lastUnit = i);
    }
    if (pictureCount == (program ? 1 : CardPrograms::maxPictures)) flush();
    lastUnit = pictureCount++;
    pictures[size_t(lastUnit)] = picture;
    return uint32_t(lastUnit);
}

void GlesRenderer::flush() {
    if (!count) return;
    textures.bringChanges();
    for (int i = pictureCount; i-- > 0;) {  // the first one last: it stays the active one
        glActiveTexture(GL_TEXTURE0 + unsigned(i));
        glBindTexture(GL_TEXTURE_2D, pictures[size_t(i)]);
    }
    if (marking && threshold > 0) {
        programs.useAsStencil(pictureCount, threshold, design);
    } else {
        programs.use(program, pictureCount, design);
    }
    glBlendFunc(blend.source, blend.destination);

    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(count * sizeof(Vertex)), vertices.data(),
                 GL_STREAM_DRAW);
    auto part = [](size_t offset) { return reinterpret_cast<const void*>(offset); };
    constexpr int stride = sizeof(Vertex);
    glVertexAttribPointer(ShaderProgram::position, 2, GL_FLOAT, GL_FALSE, stride,
                          part(offsetof(Vertex, place)));
    glVertexAttribPointer(ShaderProgram::color, 4, GL_UNSIGNED_BYTE, GL_TRUE, stride,
                          part(offsetof(Vertex, color)));
    glVertexAttribPointer(ShaderProgram::textureCoordinate, 2, GL_FLOAT, GL_FALSE, stride,
                          part(offsetof(Vertex, texture)));
    if (pictureCount > 1) {
        glEnableVertexAttribArray(CardPrograms::unitPlace);
        glBindBuffer(GL_ARRAY_BUFFER, unitBuffer);
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(count * 4), units.data(), GL_STREAM_DRAW);
        glVertexAttribPointer(CardPrograms::unitPlace, 1, GL_UNSIGNED_BYTE, GL_FALSE, 4, nullptr);
    } else {
        glDisableVertexAttribArray(CardPrograms::unitPlace);
    }
    if (shape == Shape::Quads) {
        glDrawElements(GL_TRIANGLES, static_cast<int>(count / 4 * 6), GL_UNSIGNED_SHORT, nullptr);
    } else {
        glDrawArrays(GL_TRIANGLES, 0, static_cast<int>(count));
    }
    ++calls;
    startBatch();
}

void GlesRenderer::startBatch() {
    count = 0;
    covered = 0;
    pictureCount = 0;
}

void GlesRenderer::setScissor(const PixelBox& box) {
    if (box == scissor) return;
    flush();
    scissor = box;
    glScissor(box.x, box.y, box.width, box.height);
}

void GlesRenderer::pushBox(const Rect& box) {
    const PixelBox& whole = boxes.front();
    int left = whole.x + rounded(box.getMinX() * ratio), right = whole.x + rounded(box.getMaxX() * ratio);
    int bottom = whole.y + rounded(box.getMinY() * ratio), top = whole.y + rounded(box.getMaxY() * ratio);
    boxes.push_back(
        common(boxes.back(), {left, bottom, std::max(right - left, 0), std::max(top - bottom, 0)}));
    setScissor(boxes.back());
}

void GlesRenderer::popBox() {
    if (boxes.size() > 1) boxes.pop_back();
    setScissor(boxes.back());
}

// Counts every pixel of `level` up or down by one, within the present box.
void GlesRenderer::fillMask(int level, unsigned change) {
    glStencilFunc(GL_EQUAL, level, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, change);
    Vertex corners[4];
    corners[1].place.x = corners[3].place.x = design.width;
    corners[2].place.y = corners[3].place.y = design.height;
    quads(corners, {});
    flush();
}

// Whether what waits is a single upright quad.
bool GlesRenderer::isOneBox() const {
    if (shape != Shape::Quads || count != 4) return false;
    const Vec2 low = vertices[0].place, high = vertices[3].place;
    return vertices[1].place == Vec2(high.x, low.y) && vertices[2].place == Vec2(low.x, high.y);
}

// From here on pixels are drawn that so many clips let through.
void GlesRenderer::drawWithin(int clips) {
    clipDepth = clips;
    marking = false;
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_FALSE);
    glStencilFunc(GL_EQUAL, clips, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
    if (!clips) glDisable(GL_STENCIL_TEST);
}

// Each pixel's stencil value tells how many clips, one in the other, let it through: the content of the
// innermost is drawn where the value is the number of clips. A stencil that is one box needs no values.
void GlesRenderer::clip(bool inverted, float alphaThreshold, const std::function<void()>& stencil,
                        const std::function<void()>& content) {
    if (marking) return content();
    flush();
    const int outside = clipDepth, inside = clipDepth + 1;

    glEnable(GL_STENCIL_TEST);
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    marking = true;
    threshold = 0;
    if (inverted) fillMask(outside, GL_INCR);
    threshold = alphaThreshold;
    glStencilFunc(GL_EQUAL, inverted ? inside : outside, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, inverted ? GL_DECR : GL_INCR);
    markedLow = {design.width, design.height};
    markedHigh = {};
    const int callsBefore = calls;
    stencil();
    const bool isBox = !inverted && threshold <= 0 && calls == callsBefore && isOneBox();
    isBox ? startBatch() : flush();
    drawWithin(isBox ? outside : inside);

    // Nothing is seen and nothing has to be wiped away beyond the stencil, unless it is a hole.
    Vec2 edge = isBox ? Vec2() : Vec2(1 / ratio, 1 / ratio);
    Vec2 low = inverted ? Vec2() : markedLow - edge;
    Vec2 high = inverted ? Vec2(design.width, design.height) : markedHigh + edge;
    pushBox({low, Size(std::max(high.x - low.x, 0.0f), std::max(high.y - low.y, 0.0f))});
    content();
    flush();
    if (!isBox && outside == 0) {
        glClear(GL_STENCIL_BUFFER_BIT);
    } else if (!isBox) {
        glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
        fillMask(inside, GL_DECR);
    }
    popBox();
    drawWithin(outside);
}

bool GlesRenderer::savePicture(const std::string& file) {
    int width = static_cast<int>(frame.width), height = static_cast<int>(frame.height);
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
