#ifdef PELMIX_JAVA

#include <jni.h>

#include "engine/java/JavaMethod.h"

namespace engine {
namespace {

JavaVM* machine = nullptr;

// The calling thread's view of the machine.
JNIEnv* environment() {
    JNIEnv* env = nullptr;
    if (machine->GetEnv(reinterpret_cast<void**>(&env), JNI_VERSION_1_6) == JNI_EDETACHED) {
#ifdef __ANDROID__
        machine->AttachCurrentThread(&env, nullptr);
#else
        machine->AttachCurrentThread(reinterpret_cast<void**>(&env), nullptr);
#endif
    }
    return env;
}

// Finds a method, holds its arguments, and gives every reference back.
class Invocation {
public:
    Invocation(const std::string& classPath, const std::string& name, const std::string& signature)
        : env(environment()) {
        if (!env || env->PushLocalFrame(32) != 0) return;
        framed = true;
        type = env->FindClass(classPath.c_str());
        if (type) method = env->GetStaticMethodID(type, name.c_str(), signature.c_str());
        if (!method) env->ExceptionClear();
    }
    ~Invocation() {
        if (framed) env->PopLocalFrame(nullptr);
    }
    Invocation(const Invocation&) = delete;
    Invocation& operator=(const Invocation&) = delete;

    bool found() const { return method; }

    std::string run(const std::vector<JavaValue>& values, bool wantsText) {
        std::vector<jvalue> arguments;
        for (const JavaValue& value : values) arguments.push_back(convert(value));
        std::string text;
        if (wantsText) {
            text = textFromJava(env, env->CallStaticObjectMethodA(type, method, arguments.data()));
        } else {
            env->CallStaticVoidMethodA(type, method, arguments.data());
        }
        if (env->ExceptionCheck()) {
            env->ExceptionDescribe();
            env->ExceptionClear();
        }
        return text;
    }

private:
    jvalue convert(const JavaValue& value) {
        jvalue result{};
        if (auto* text = std::get_if<std::string>(&value)) result.l = env->NewStringUTF(text->c_str());
        if (auto* whole = std::get_if<int>(&value)) result.i = *whole;
        if (auto* number = std::get_if<double>(&value)) result.d = *number;
        return result;
    }

    JNIEnv* env;
    jclass type = nullptr;
    jmethodID method = nullptr;
    bool framed = false;
};

// Calls go to the running Java machine.
class MachineBridge : public JavaBridge {
public:
    bool find(const JavaCall& call) override {
        return Invocation(call.classPath, call.name, call.signature).found();
    }
    std::string run(const JavaCall& call, bool wantsText) override {
        Invocation invocation(call.classPath, call.name, call.signature);
        return invocation.found() ? invocation.run(call.values, wantsText) : "";
    }
};

}  // namespace

void setJavaVM(void* vm) {
    static MachineBridge bridge;
    machine = static_cast<JavaVM*>(vm);
    setJavaBridge(vm ? &bridge : nullptr);
}

void* getJavaVM() {
    return machine;
}

std::string textFromJava(void* env, void* text) {
    if (!text) return "";
    auto* java = static_cast<JNIEnv*>(env);
    auto* string = static_cast<jstring>(text);
    const char* bytes = java->GetStringUTFChars(string, nullptr);
    std::string copy = bytes ? bytes : "";
    java->ReleaseStringUTFChars(string, bytes);
    return copy;
}

}  // namespace engine

#endif
