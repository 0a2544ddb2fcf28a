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
    Vec2 place;  // points of the design
    Color4B color;
    Vec2 texture;  // 0 to 1, from the upper left corner
};

// How a picture's colours join what is there: two factors of the graphics library.
struct BlendFunc {
    unsigned source = 0x0302;       // source alpha
    unsigned destination = 0x0303;  // one minus source alpha
    constexpr bool operator==(const BlendFunc&) const = default;

    static constexpr unsigned one = 1, sourceAlpha = 0x0302, oneMinusSourceAlpha = 0x0303;
    static constexpr BlendFunc additive() { return {sourceAlpha, one}; }
};

struct Material {
    Texture* texture = nullptr;  // null: plain colour
    BlendFunc blend;
    ShaderProgram* program = nullptr;  // null: the ordinary one
};

// Takes what the nodes draw, in order, and joins neighbours into one draw call: those of one blending and
// one program, whatever pictures they show.
//
// One renderer draws with OpenGL ES 2, another draws nothing and needs no window.
class Renderer {
public:
    virtual ~Renderer() = default;

    virtual void beginFrame() = 0;
    virtual void endFrame() = 0;

    // Four corners each: lower left, lower right, upper left, upper right.
    virtual void quads(std::span<const Vertex> corners, const Material&) = 0;
    virtual void triangles(std::span<const Vertex> corners, const Material&) = 0;

    // Takes a picture to where it is drawn from, ahead of its first use: that can take as long as a frame.
    virtual void bring(Texture*) {}

    // Draws only inside the box, in points of the screen, until `popBox`. Boxes nest.
    virtual void pushBox(const Rect& box) = 0;
    virtual void popBox() = 0;

    // Draws `content` only where `stencil` draws, or, inverted, only where it does not. With a threshold
    // above 0 only pixels of more alpha count, else the shape does, whatever its opacity. Clips nest; a clip
    // within a stencil counts with its whole content.
    virtual void clip(bool inverted, float alphaThreshold, const std::function<void()>& stencil,
                      const std::function<void()>& content) = 0;

    // How many pixels of the frame a point of the design takes; 0 when nothing is drawn at all.
    virtual float pixelsPerPoint() const { return 0; }

    // The picture of the last frame as a PNG of the frame's size; false when there is none.
    virtual bool savePicture(const std::string&) { return false; }

    virtual int drawCalls() const { return 0; }  // of the last frame
};

// For the current GL context. It fills the frame of the `View`.
std::unique_ptr<Renderer> makeGlesRenderer();
std::unique_ptr<Renderer> makeBlankRenderer();

}  // namespace engine
