/*
 * Draws the running scene into an offscreen context on request and saves it as a picture. The
 * context and the renderer are created by the first `shoot`. `film` only sets a name and restarts
 * the count, and `afterFrame` then calls `shoot` for one frame in six.
 */
#include "host/drive/Camera.h"

#include "engine/base/Format.h"
#include "engine/render/Offscreen.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/View.h"

namespace {

constexpr int framesPerPicture = 6;

// Creates the graphics context that all cameras share. Returns false if this machine cannot draw.
bool prepareGraphics() {
    const engine::Size size = engine::View::getFrameSize();
    // Never deleted: the graphics library frees it when the process ends.
    static const auto* screen =
        engine::Offscreen::create(static_cast<int>(size.width), static_cast<int>(size.height)).release();
    // The static pointer is set on the first call only, so a failure is remembered and creation is
    // not tried again.
    return screen;
}

}  // namespace

Camera::Camera(bool isOn) : isOn(isOn) {}

Camera::~Camera() = default;

std::string Camera::shoot(const std::string& file) {
    if (!isOn) return "";
    if (!renderer) {
        if (!prepareGraphics()) return "this machine cannot draw";
        renderer = engine::makeGlesRenderer();
    }
    renderer->beginFrame();
    if (engine::Node* scene = engine::Director::getInstance()->getRunningScene())
        scene->visit(*renderer, engine::DrawState());
    renderer->endFrame();
    return renderer->savePicture(file) ? "" : "cannot write the picture";
}

void Camera::film(const std::string& name) {
    filmName = name;
    filmedFrames = 0;
}

void Camera::afterFrame() {
    if (filmName.empty()) return;
    // At 60 frames per second, this gives ten pictures per second: frames 0, 6 and 12 become 0000,
    // 0001 and 0002.
    if (filmedFrames % framesPerPicture == 0)
        shoot(engine::format("%s%04d.png", filmName, filmedFrames / framesPerPicture));
    ++filmedFrames;
}
