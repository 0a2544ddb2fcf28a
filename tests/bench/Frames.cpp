#include "Frames.h"

#include <GLES2/gl2.h>

#include "Bench.h"
#include "engine/draw/ColorLayer.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

using namespace engine;

void drawFrame(float seconds) {
    Director::getInstance()->step(seconds);
    if (Director::getInstance()->getRenderer()->pixelsPerPoint() > 0) glFinish();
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
