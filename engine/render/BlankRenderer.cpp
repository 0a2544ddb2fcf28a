#include "engine/render/Renderer.h"

namespace engine {
namespace {

// The nodes run their drawing code as usual, but nothing is drawn.
class BlankRenderer : public Renderer {
public:
    void beginFrame() override {}
    void endFrame() override {}
    void quads(std::span<const Vertex>, const Material&) override {}
    void triangles(std::span<const Vertex>, const Material&) override {}
    void pushClipBox(const Rect&) override {}
    void popClipBox() override {}
    void clip(bool, float, const std::function<void()>& stencil,
              const std::function<void()>& content) override {
        stencil();
        content();
    }
};

}  // namespace

std::unique_ptr<Renderer> makeBlankRenderer() {
    return std::make_unique<BlankRenderer>();
}

}  // namespace engine
