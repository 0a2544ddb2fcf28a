#pragma once

#include <initializer_list>

#include "engine/Canvas.h"
#include "engine/draw/ColorLayer.h"
#include "engine/render/Pictures.h"

constexpr engine::Color4B red(255, 0, 0, 255), green(0, 255, 0, 255), blue(0, 0, 255, 255),
    black(0, 0, 0, 255);

// Allows for rounding errors of the graphics driver.
inline void expectNear(engine::Color4B seen, engine::Color4B expected, const std::string& what = "") {
    const int difference = std::max(
        {std::abs(seen.r - expected.r), std::abs(seen.g - expected.g), std::abs(seen.b - expected.b)});
    EXPECT_LE(difference, 2) << what << ": " << int(seen.r) << " " << int(seen.g) << " " << int(seen.b);
    EXPECT_EQ(seen.a, 255) << what;
}

// Draws nodes on a black canvas of 100 x 100 pixels, whose origin is the lower left corner.
struct DrawingTest : testing::Test {
    static engine::ColorLayer* makeBox(engine::Color4B color, float x, float y, float width, float height) {
        auto* box = engine::ColorLayer::create(color, width, height);
        box->setPosition(x, y);
        return box;
    }
    static engine::ColorLayer* addBox(engine::Node* parent, engine::Color4B color, float x, float y,
                                      float width, float height) {
        auto* box = makeBox(color, x, y, width, height);
        parent->addChild(box);
        return box;
    }
    struct Pixel {
        int x, y;
        engine::Color4B color;
    };
    // Draws all nodes and checks the colours of some pixels.
    void expectPixels(std::initializer_list<Pixel> pixels) {
        canvas.draw(root);
        for (const Pixel& pixel : pixels) {
            expectNear(canvas.at(pixel.x, pixel.y), pixel.color,
                       std::to_string(pixel.x) + ", " + std::to_string(pixel.y));
        }
    }

    Resources files;
    Canvas canvas;
    engine::RefPtr<engine::Node> root = engine::Node::create();
};
