#pragma once

#include <string>

#include "engine/base/Geometry.h"

// The commands of `pelmix-drive` that these tests use, each as a line of a script. Join them with "+".
// `host/README.md` describes them in detail. The names of buttons are in `tests/support/LayoutNames.h`.
namespace script {

// Logs in a new player. The file contains changes to the player's record, as JSON.
inline std::string logInAs(const std::string& file) {
    return "login " + file + "\n";
}
inline std::string openScreen(int stage) {  // a `Stage`
    return "stage " + std::to_string(stage) + "\n";
}
// Waits until a button, text or layout is visible.
inline std::string until(const std::string& nameOrText) {
    return "until " + nameOrText + "\n";
}
// Lets game time pass.
inline std::string wait(double seconds) {
    return "step " + std::to_string(seconds) + "\n";
}
// Fails if this button, text or layout is not visible.
inline std::string expect(const std::string& nameOrText) {
    return "expect " + nameOrText + "\n";
}
inline std::string tap(const std::string& nameOrText) {
    return "tap " + nameOrText + "\n";
}
inline std::string tap(engine::Vec2 place) {
    return "tap " + std::to_string(place.x) + " " + std::to_string(place.y) + "\n";
}
// Types into the open text field.
inline std::string type(const std::string& text) {
    return "text " + text + "\n";
}
// Plays the battle until this happens: "swap", "cast", "win" and so on.
inline std::string play(const std::string& event) {
    return "play " + event + "\n";
}
// Plays the tutorial until this text appears.
inline std::string learnUntil(const std::string& text) {
    return "learn " + text + "\n";
}
// Performs only the next touch that the tutorial asks for.
inline std::string learnOneStep() {
    return "learn\n";
}

}  // namespace script
