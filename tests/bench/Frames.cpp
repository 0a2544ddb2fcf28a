// Draws frames for the benchmarks and measures how long each takes.
#include "Frames.h"

#include <GLES2/gl2.h>

#include <algorithm>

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

DrawnFrames drawnFrames;  // since the start of `measureFrames`

void drawWithoutCounting(float gameSeconds) {
    Director::getInstance()->step(gameSeconds);
    const bool hasScreen = Director::getInstance()->getRenderer()->pixelsPerPoint() > 0;
    if (hasScreen) glFinish();  // waits for the graphics card, which otherwise draws in the background
}

// Returns how many frames a second this machine can draw if each frame fills the whole screen six times.
double simpleFramesPerSecond() {
    constexpr int layers = 6, frames = 60;
    constexpr float sixtieth = 1.0f / 60;
    Scene* scene = Scene::create();
    for (int i = 0; i < layers; ++i) scene->addChild(ColorLayer::create({20, 20, 200, 100}));
    Director::getInstance()->replaceScene(scene);
    drawWithoutCounting(sixtieth);
    const double seconds = Bench::fastest(3, [] {
        for (int frame = 0; frame < frames; ++frame) drawWithoutCounting(sixtieth);
    });
    return frames / seconds;
}

}  // namespace

void drawFrame(float gameSeconds) {
    const double drawingSeconds = Bench::seconds([gameSeconds] { drawWithoutCounting(gameSeconds); });
    ++drawnFrames.count;
    drawnFrames.seconds += drawingSeconds;
    drawnFrames.longestSeconds = std::max(drawnFrames.longestSeconds, drawingSeconds);
}

DrawnFrames measureFrames(const std::function<void()>& work) {
    drawnFrames = {};
    work();
    return drawnFrames;
}

double measureFrameRateGoal() {
    return std::min(60.0, simpleFramesPerSecond() / 2);  // a frame of the game may take twice as long
}

void unloadFiles() {
    Director::getInstance()->replaceScene(Scene::create());
    drawWithoutCounting(0);  // deletes the last scene
    Layouts::forget();
    Spine::forget();
    FrameCache::getInstance()->clear();
    TextureCache::getInstance()->removeAll();
}
