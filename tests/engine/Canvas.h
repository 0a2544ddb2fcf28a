#pragma once

#include <GLES2/gl2.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <memory>

#include "engine/render/Offscreen.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/View.h"

// Draws nodes into memory, so that tests can check the colours of single pixels.
struct Canvas {
    explicit Canvas(int width = 100, int height = 100, engine::Size design = {100, 100})
        : frameBefore(engine::View::getFrameSize()),
          designBefore(engine::Director::getInstance()->getVisibleSize()) {
        // All tests share a context, because the driver loads slowly and leaks memory when a context is
        // deleted.
        static auto* context = engine::Offscreen::create(largest, largest).release();
        EXPECT_TRUE(context);
        EXPECT_LE(std::max(width, height), largest);
        engine::View::setFrameSize({float(width), float(height)});
        engine::Director::getInstance()->setDesignSize(design);
        renderer = engine::makeGlesRenderer();
    }
    ~Canvas() {
        renderer.reset();
        engine::View::setFrameSize(frameBefore);
        engine::Director::getInstance()->setDesignSize(designBefore);
        engine::AutoreleasePool::drain();
    }

    void draw(engine::Node* node) {
        renderer->beginFrame();
        node->visit(*renderer, engine::DrawState());
        renderer->endFrame();
    }

    // Returns the colour of a pixel. The position is relative to the lower left corner.
    engine::Color4B at(int x, int y) const {
        uint8_t rgba[4] = {};
        glReadPixels(x, y, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, rgba);
        return {rgba[0], rgba[1], rgba[2], rgba[3]};
    }

    std::unique_ptr<engine::Renderer> renderer;

private:
    static constexpr int largest = 400;      // pixels
    engine::Size frameBefore, designBefore;  // restored afterwards
};
