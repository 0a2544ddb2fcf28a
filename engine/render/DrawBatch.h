#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/render/GpuPrograms.h"
#include "engine/render/GpuTextures.h"
#include "engine/render/Renderer.h"
#include "engine/render/ShaderProgram.h"

namespace engine {

// Collects shapes that can be drawn with a single draw call: they have the same kind, shader and blending,
// but they may use several textures. A shape that does not match starts another batch.
class DrawBatch {
public:
    enum class Shape { Quads, Triangles };

    explicit DrawBatch(int context);

    void beginFrame(Size designSize, float pixelsPerPoint);
    void add(Shape, std::span<const Vertex>, const Material&);
    void flush();    // draws the shapes
    void discard();  // forgets the shapes
    void upload(Texture* picture) { textures.handleOf(picture); }

    // For stencils: if the threshold is above 0, only pixels with a higher alpha are drawn, and custom
    // shaders are ignored. Call `flush` first, or this will also affect the shapes that are already in the
    // batch.
    void setAlphaThreshold(float threshold) { alphaThreshold = threshold; }
    bool isSingleBox() const;                   // whether the batch consists of one quad that is not rotated
    int getDrawCalls() const { return calls; }  // since the start of the frame

private:
    size_t countFreeVertices() const;
    uint32_t takeUnit(unsigned texture);
    void append(std::span<const Vertex>, const Texture*, uint32_t unit);
    void passVertices();

    GpuTextures textures;
    GpuPrograms programs;
    unsigned vertexBuffer = 0, unitBuffer = 0, indexBuffer = 0;
    Size designSize;
    float pixelsPerPoint = 1;
    float alphaThreshold = 0;
    int calls = 0;

    // --- The shapes
    std::vector<Vertex> vertices;
    std::vector<uint32_t> unitOfVertex;  // index in `unitTextures`
    size_t vertexCount = 0;
    float coveredPixels = 0;  // roughly, see `maxPixelsOfMixedBatch`

    // --- What all of them have in common
    Shape shape = Shape::Quads;
    BlendFunc blend;
    RefPtr<ShaderProgram> program;
    std::array<unsigned, GpuPrograms::maxTextures> unitTextures{};  // handles
    uint32_t unitCount = 0;
    uint32_t lastUnit = 0;  // the last unit used; the next shape often needs it, too
};

}  // namespace engine
