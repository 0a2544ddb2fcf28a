#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>

#include "engine/base/Geometry.h"

namespace engine {

class Texture;
class ShaderProgram;

struct Vertex {
    Vec2 position;  // in design points
    Color4B color;
    Vec2 textureCoordinate;  // 0 to 1, from the upper left corner
};

// How the colours of a picture are combined with the colours behind it. The values are constants of OpenGL.
struct BlendFunc {
    static constexpr unsigned one = 1, sourceAlpha = 0x0302, oneMinusSourceAlpha = 0x0303;

    unsigned source = sourceAlpha;
    unsigned destination = oneMinusSourceAlpha;
    constexpr bool operator==(const BlendFunc&) const = default;

    static constexpr BlendFunc additive() { return {sourceAlpha, one}; }
};

struct Material {
    Texture* texture = nullptr;  // null: only the colours of the vertices
    BlendFunc blend;
    ShaderProgram* program = nullptr;  // null: the default shader
};

// Draws the shapes that the nodes pass to it, in the same order. Consecutive shapes with the same blending
// and the same shader are combined into one draw call, even if they show different pictures.
//
// There are two renderers: one uses OpenGL ES 2, the other draws nothing and does not need a window.
class Renderer {
public:
    virtual ~Renderer() = default;

    virtual void beginFrame() = 0;
    virtual void endFrame() = 0;

    // Each quad has four corners: lower left, lower right, upper left, upper right.
    virtual void quads(std::span<const Vertex> corners, const Material&) = 0;
    virtual void triangles(std::span<const Vertex> corners, const Material&) = 0;

    // Uploads a picture to the graphics card in advance, because the upload can take as long as a whole
    // frame.
    virtual void upload(Texture*) {}

    // Clips all drawing to this box, in design points, until `popClipBox` is called. Nested boxes are
    // intersected.
    virtual void pushClipBox(const Rect& box) = 0;
    virtual void popClipBox() = 0;

    // Draws `content` only where `stencil` draws or, if inverted, only where `stencil` does not draw.
    //
    // If the threshold is 0, the whole shape of the stencil counts, even if it is transparent. Otherwise,
    // only pixels with an alpha above the threshold count. Calls of `clip` can be nested inside `content`.
    // Inside `stencil`, a nested `clip` does not clip anything.
    virtual void clip(bool inverted, float alphaThreshold, const std::function<void()>& stencil,
                      const std::function<void()>& content) = 0;

    // The number of pixels per design point; 0 if nothing is drawn at all.
    virtual float pixelsPerPoint() const { return 0; }

    // Saves the last frame as a PNG file. Returns false on failure.
    virtual bool savePicture(const std::string& /*file*/) { return false; }

    virtual int drawCalls() const { return 0; }  // in the last frame
};

// Creates a renderer for the current OpenGL context. The renderer scales the design area to fit the frame of
// the `View`.
std::unique_ptr<Renderer> makeGlesRenderer();
std::unique_ptr<Renderer> makeBlankRenderer();

}  // namespace engine
