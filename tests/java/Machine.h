#pragma once

#include <jni.h>

#include <cstdio>
#include <cstdlib>

// The Java machine of this process, with the test's classes. It handles some faults by signals of its own.
inline JNIEnv* startJava(JavaVM*& machine) {
    JavaVMOption options[] = {{const_cast<char*>("-Djava.class.path=" PELMIX_JAVA_CLASSES), nullptr},
                              {const_cast<char*>("-Xrs"), nullptr}};
    JavaVMInitArgs arguments{JNI_VERSION_1_8, 2, options, JNI_FALSE};
    JNIEnv* env = nullptr;
    if (JNI_CreateJavaVM(&machine, reinterpret_cast<void**>(&env), &arguments) != JNI_OK) {
        std::fprintf(stderr, "no Java machine\n");
        std::exit(1);
    }
    return env;
}

#if defined(__SANITIZE_ADDRESS__)
extern "C" __attribute__((visibility("default"), used)) const char* __asan_default_options() {
    return "handle_segv=0:intercept_tls_get_addr=0";
}
extern "C" __attribute__((visibility("default"), used)) const char* __lsan_default_suppressions() {
    return "leak:libjvm.so\nleak:libjava.so\nleak:libjli.so\n";
}
#endif
