#pragma once

#include <memory>
#include <string>

namespace engine {
class Renderer;
}

// Takes pictures of what the game shows. Nothing is drawn in between.
class Camera {
public:
    explicit Camera(bool isOn);  // else there are no pictures, and that is no fault
    ~Camera();

    // Tells what went wrong; "" when nothing did.
    std::string shoot(const std::string& file);

    // A picture every 0.1 s from here on, NAME0000.png and so on; "" ends it.
    void film(const std::string& name);
    void pass();  // a frame

private:
    bool isOn;
    std::unique_ptr<engine::Renderer> painter;
    std::string reel;
    int filmed = 0;  // frames
};
