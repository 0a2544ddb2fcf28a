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

DrawnFrames drawnFrames;

}  // namespace

void drawFrame(float seconds) {
    const double drawingSeconds = Bench::fastest(1, [seconds] {
        Director::getInstance()->step(seconds);
        const bool isDrawing = Director::getInstance()->getRenderer()->pixelsPerPoint() > 0;
        if (isDrawing) glFinish();
    });
    ++drawnFrames.count;
    drawnFrames.seconds += drawingSeconds;
    drawnFrames.longestSeconds = std::max(drawnFrames.longestSeconds, drawingSeconds);
}

DrawnFrames takeDrawnFrames() {
    return std::exchange(drawnFrames, {});
}

double plainFramesPerSecond() {
    Scene* scene = Scene::create();
    for (int i = 0; i < 6; ++i) scene->addChild(ColorLayer::create({20, 20, 200, 100}));
    Director::getInstance()->replaceScene(scene);
    drawFrame();
    constexpr int frames = 60;
    const double seconds = Bench::fastest(3, [] {
        for (int frame = 0; frame < frames; ++frame) drawFrame();
    });
    return frames / seconds;
}

void unloadFiles() {
    Director::getInstance()->replaceScene(Scene::create());
    drawFrame();
    Layouts::forget();
    Spine::forget();
    FrameCache::getInstance()->clear();
    TextureCache::getInstance()->removeAll();
}
