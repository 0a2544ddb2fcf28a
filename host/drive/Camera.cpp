#include "host/drive/Camera.h"

#include "engine/base/Format.h"
#include "engine/render/Offscreen.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/View.h"

namespace {

constexpr int framesOfPicture = 6;

}  // namespace

Camera::Camera(bool isOn) : isOn(isOn) {}

Camera::~Camera() = default;

std::string Camera::shoot(const std::string& file) {
    if (!isOn) return "";
    if (!painter) {
        const engine::Size size = engine::View::getFrameSize();
        // It is left open when the driver ends: the graphics library goes with the process.
        static auto* screen =
            engine::Offscreen::create(static_cast<int>(size.width), static_cast<int>(size.height)).release();
        if (!screen) return "this machine cannot draw";
        painter = engine::makeGlesRenderer();
    }
    painter->beginFrame();
    if (engine::Node* scene = engine::Director::getInstance()->getRunningScene())
        scene->visit(*painter, engine::DrawState());
    painter->endFrame();
    return painter->savePicture(file) ? "" : "the picture cannot be written";
}

void Camera::film(const std::string& name) {
    reel = name;
    filmed = 0;
}

void Camera::pass() {
    if (!reel.empty() && filmed++ % framesOfPicture == 0)
        shoot(engine::format("%s%04d.png", reel, filmed / framesOfPicture));
}
