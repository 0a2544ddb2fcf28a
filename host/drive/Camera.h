#pragma once

#include <memory>
#include <string>

namespace engine {
class Renderer;
}

// Saves screenshots of the game. Frames without a screenshot are not drawn at all, which makes the run much
// faster.
class Camera {
public:
    explicit Camera(bool isOn);  // a camera that is off ignores all calls
    ~Camera();

    // Returns "", or the reason if the screenshot could not be saved.
    std::string shoot(const std::string& file);

    // From now on, saves a screenshot every 0.1 s of game time: NAME0000.png, NAME0001.png and so on. An
    // empty name stops the recording.
    void film(const std::string& name);
    void afterFrame();  // must be called after each frame of the game

private:
    bool isOn;
    std::unique_ptr<engine::Renderer> renderer;  // created for the first screenshot
    std::string filmName;
    int filmedFrames = 0;
};
