// The functions of the library that the Android activity calls.
#include <SDL.h>

#include "host/Session.h"
#include "host/Window.h"

#ifdef PELMIX_JAVA
#include <jni.h>

extern "C" void appInitEntry(JNIEnv*);  // creates the game

extern "C" JNIEXPORT void JNICALL Java_org_vantel_cpp_AppActivity_loseTouches(JNIEnv*, jclass) {
    Window::loseTouches();
}
#endif

// Runs the game. SDL calls this in a thread of its own after it has loaded the library.
extern "C" __attribute__((visibility("default"))) int SDL_main(int, char**) {
#ifdef __ANDROID__
    appInitEntry(static_cast<JNIEnv*>(SDL_AndroidGetJNIEnv()));
#endif
    const std::string problem = playInWindow({.data = Session::userFolder(), .roots = {"app:"}});
    return problem.empty() ? 0 : 1;
}
