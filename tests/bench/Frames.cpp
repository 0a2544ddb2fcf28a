#include "Frames.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <utility>

#include "Bench.h"
#include "engine/draw/ColorLayer.h"
#include "engine/render/FrameCache.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"

using namespace engine;

namespace {

DrawnFrames drawn;

}  // namespace

void drawFrame(float seconds) {
    const double taken = Bench::fastest(1, [seconds] {
        Director::getInstance()->step(seconds);
        if (Director::getInstance()->getRenderer()->pixelsPerPoint() > 0) glFinish();
    });
    ++drawn.count;
    drawn.seconds += taken;
    drawn.longest = std::max(drawn.longest, taken);
}

DrawnFrames takeDrawnFrames() {
    return std::exchange(drawn, {});
}

double plainFrames() {
    Scene* scene = Scene::create();
    for (int i = 0; i < 6; ++i) scene->addChild(ColorLayer::create({20, 20, 200, 100}));
    Director::getInstance()->replaceScene(scene);
    drawFrame();
    return 60 / Bench::fastest(3, [] {
               for (int frame = 0; frame < 60; ++frame) drawFrame();
           });
}

void forgetFiles() {
    Director::getInstance()->replaceScene(Scene::create());
    drawFrame();
    Layouts::forget();
    Spine::forget();
    FrameCache::getInstance()->clear();
    TextureCache::getInstance()->removeAll();
}
