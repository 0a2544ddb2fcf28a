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
    return playInWindow({.data = Session::ownFolder(), .roots = {"app:"}});
}
