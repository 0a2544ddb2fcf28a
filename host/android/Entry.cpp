// What the Android activity runs on the game's thread once the library is loaded.
#include <SDL.h>

#ifdef __ANDROID__
#include <jni.h>
extern "C" void appInitEntry(JNIEnv*);
#endif

#include "host/Window.h"

extern "C" __attribute__((visibility("default"))) int SDL_main(int, char**) {
#ifdef __ANDROID__
    appInitEntry(static_cast<JNIEnv*>(SDL_AndroidGetJNIEnv()));
#endif
    // The activity copies the packaged resources there before it loads this library.
    std::string folder = Session::ownFolder();
    return playInWindow({.data = folder, .server = "", .roots = {folder + "packaged"}, .seed = {}});
}
