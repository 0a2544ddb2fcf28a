/*
 * Tracks the most recently constructed application; once that one is destroyed, `getInstance`
 * returns null, even if an older one still exists.
 */
#include "engine/scene/Application.h"

#include "engine/base/Log.h"

namespace engine {
namespace {

Application* current = nullptr;

}  // namespace

Application::Application() {
    if (current) log("A second application replaces the first one.");
    current = this;
}

Application::~Application() {
    // A replaced application must not clear its successor's registration.
    if (current == this) current = nullptr;
}

Application* Application::getInstance() {
    return current;
}

}  // namespace engine
