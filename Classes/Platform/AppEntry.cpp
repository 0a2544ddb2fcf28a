// The app's Java part must call this function before all others.
#ifdef PELMIX_JAVA

#include <jni.h>

#include "GameApplication.h"
#include "engine/base/Log.h"
#include "engine/java/JavaMethod.h"

extern "C" JNIEXPORT void JNICALL appInitEntry(JNIEnv* env) {
    engine::log("the library starts");
    new GameApplication;  // registers itself, and lives until the process ends
    JavaVM* machine = nullptr;
    if (env->GetJavaVM(&machine) == JNI_OK) engine::setJavaVM(machine);
}

#endif
