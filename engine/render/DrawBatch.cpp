// Draws as many shapes as possible with one draw call, because each call takes time. `add` collects the
// shapes, and `flush` passes them to the GPU.
#include "engine/render/DrawBatch.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <cmath>
#include <cstring>

#include "engine/render/Texture.h"

namespace engine {
namespace {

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

}  // namespace

DrawBatch::DrawBatch(int context)
    : textures(context), programs(context), vertices(maxVertices), unitOfVertex(maxVertices) {
    std::vector<uint16_t> indices(maxVertices / 4 * 6);
    for (size_t quad = 0; quad < maxVertices / 4; ++quad) {
        // Two triangles. The corners are: lower left, lower right, upper left, upper right.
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

void DrawBatch::beginFrame(Size newDesignSize, float newPixelsPerPoint) {
    designSize = newDesignSize;
    pixelsPerPoint = newPixelsPerPoint;
    calls = 0;
    textures.deleteUnused();
    programs.deleteUnused();
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
    for (auto attribute : {GpuPrograms::Position, GpuPrograms::Colour, GpuPrograms::TextureCoordinate}) {
        glEnableVertexAttribArray(attribute);
    }
}

// --- Collecting shapes

// Adds shapes to the batch. Draws the current batch first if the shapes differ in kind, shader or blending,
// if a large batch would mix textures, or if the batch is full.
void DrawBatch::add(Shape kind, std::span<const Vertex> corners, const Material& material) {
    const bool matchesBatch = kind == shape && material.program == program && material.blend == blend;
    if (!matchesBatch) {
        flush();
        shape = kind;
        blend = material.blend;
        program = material.program;
    }
    const unsigned texture = textures.handleOf(material.texture);
    const float pixels = areaOf(corners, kind == Shape::Quads ? 4 : 3) * pixelsPerPoint * pixelsPerPoint;
    const bool wouldMixTextures = unitCount > 1 || (unitCount == 1 && unitTextures[0] != texture);
    if (wouldMixTextures && coveredPixels + pixels > maxPixelsOfMixedBatch) flush();

    while (!corners.empty()) {
        if (countFreeVertices() == 0) flush();
        const uint32_t unit = takeUnit(texture);  // may start another batch, so count the vertices again
        const size_t count = std::min(corners.size(), countFreeVertices());
        append(corners.first(count), material.texture, unit);
        corners = corners.subspan(count);
    }
    coveredPixels += pixels;  // at the end, because the loop may have started another batch
}

// Returns a multiple of 12 (3 quads or 4 triangles), so that no shape is split.
size_t DrawBatch::countFreeVertices() const {
    return (maxVertices - vertexCount) / 12 * 12;
}

// Returns the texture's index in the batch. Adds the texture if it is new. If there are too many textures,
// this starts another batch.
uint32_t DrawBatch::takeUnit(unsigned texture) {
    const bool isLastUnit = unitCount > 0 && unitTextures[lastUnit] == texture;
    if (isLastUnit) return lastUnit;
    for (lastUnit = 0; lastUnit < unitCount; ++lastUnit) {
        if (unitTextures[lastUnit] == texture) return lastUnit;
    }
    const uint32_t maxUnits = program ? 1 : GpuPrograms::maxTextures;  // custom shaders know only one texture
    if (unitCount == maxUnits) flush();
    lastUnit = unitCount;
    ++unitCount;
    unitTextures[lastUnit] = texture;
    return lastUnit;
}

void DrawBatch::append(std::span<const Vertex> corners, const Texture* texture, uint32_t unit) {
    Vertex* added = &vertices[vertexCount];
    std::memcpy(static_cast<void*>(added), corners.data(), corners.size_bytes());
    std::fill_n(&unitOfVertex[vertexCount], corners.size(), unit);
    vertexCount += corners.size();
    const bool isOnSharedPage = texture && texture->slot >= 0;  // see `GpuTextures`
    if (!isOnSharedPage) return;
    for (size_t i = 0; i < corners.size(); ++i) {
        added[i].textureCoordinate = texture->usedArea.at(added[i].textureCoordinate);
    }
}

void DrawBatch::discard() {
    vertexCount = 0;
    coveredPixels = 0;
    unitCount = 0;
}

// The renderer replaces stencils of this shape with clip boxes, which are faster.
bool DrawBatch::isSingleBox() const {
    if (shape != Shape::Quads || vertexCount != 4) return false;
    const Vec2 low = vertices[0].position, high = vertices[3].position;
    return vertices[1].position == Vec2(high.x, low.y) && vertices[2].position == Vec2(low.x, high.y);
}

// --- Drawing

void DrawBatch::flush() {
    if (!vertexCount) return;
    textures.uploadChanges();
    for (uint32_t i = unitCount; i-- > 0;) {  // ends with unit 0, which must stay active for uploads
        glActiveTexture(GL_TEXTURE0 + i);
        glBindTexture(GL_TEXTURE_2D, unitTextures[i]);
    }
    const bool isStencil = alphaThreshold > 0;
    if (isStencil) {
        programs.useForStencil(unitCount, alphaThreshold, designSize);
    } else {
        programs.use(program, unitCount, designSize);
    }
    glBlendFunc(blend.source, blend.destination);
    passVertices();
    if (shape == Shape::Quads) {
        glDrawElements(GL_TRIANGLES, static_cast<int>(vertexCount / 4 * 6), GL_UNSIGNED_SHORT, nullptr);
    } else {
        glDrawArrays(GL_TRIANGLES, 0, static_cast<int>(vertexCount));
    }
    ++calls;
    discard();
}

// Copies the vertices to the GPU and tells it where their members are.
void DrawBatch::passVertices() {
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
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertexCount * sizeof unitOfVertex[0]),
                     unitOfVertex.data(), GL_STREAM_DRAW);
        // The GPU reads only the first byte of each number, which is enough on little-endian processors.
        glVertexAttribPointer(GpuPrograms::TextureUnit, 1, GL_UNSIGNED_BYTE, GL_FALSE, sizeof unitOfVertex[0],
                              nullptr);
    } else {
        glDisableVertexAttribArray(GpuPrograms::TextureUnit);
    }
}

}  // namespace engine
