#pragma once

#include <jni.h>

#include <cstdio>
#include <cstdlib>

// Starts a Java virtual machine in this process, with the test's classes. Returns this thread's environment,
// through which it can call Java.
inline JNIEnv* startJava() {
    JavaVMOption options[] = {
        {const_cast<char*>("-Djava.class.path=" PELMIX_JAVA_CLASSES), nullptr},
        {const_cast<char*>("-Xrs"), nullptr}};  // leaves signals like Ctrl-C to the game
    JavaVMInitArgs arguments{JNI_VERSION_1_8, 2, options, JNI_FALSE};
    JavaVM* vm = nullptr;
    JNIEnv* env = nullptr;
    if (JNI_CreateJavaVM(&vm, reinterpret_cast<void**>(&env), &arguments) != JNI_OK) {
        std::fprintf(stderr, "The Java virtual machine cannot be started.\n");
        std::exit(1);
    }
    return env;
}

// Java uses the signal for invalid memory access itself, so the sanitizer must not handle it. Java also never
// frees some of its memory.
#if defined(__SANITIZE_ADDRESS__)
extern "C" __attribute__((visibility("default"), used)) const char* __asan_default_options() {
    return "handle_segv=0:intercept_tls_get_addr=0";
}
extern "C" __attribute__((visibility("default"), used)) const char* __lsan_default_suppressions() {
    return "leak:libjvm.so\nleak:libjava.so\nleak:libjli.so\n";
}
#endif
