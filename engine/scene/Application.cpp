#include "engine/scene/Application.h"

#include "engine/base/Log.h"

namespace engine {
namespace {

Application* theApplication = nullptr;

}  // namespace

Application::Application() {
    if (theApplication) log("A second application takes the place of the first.");
    theApplication = this;
}

Application::~Application() {
    if (theApplication == this) theApplication = nullptr;
}

Application* Application::getInstance() {
    return theApplication;
}

}  // namespace engine
