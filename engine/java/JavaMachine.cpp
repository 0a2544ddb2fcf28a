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

// Texts go over as bytes that Java itself reads as UTF-8: the interface's own functions take and give another
// form, which differs for the newer characters.
jobject utf8(JNIEnv* env) {
    jclass charsets = env->FindClass("java/nio/charset/StandardCharsets");
    return env->GetStaticObjectField(charsets,
                                     env->GetStaticFieldID(charsets, "UTF_8", "Ljava/nio/charset/Charset;"));
}

jobject textToJava(JNIEnv* env, const std::string& text) {
    auto length = static_cast<jsize>(text.size());
    jbyteArray bytes = env->NewByteArray(length);
    env->SetByteArrayRegion(bytes, 0, length, reinterpret_cast<const jbyte*>(text.data()));
    jclass type = env->FindClass("java/lang/String");
    jmethodID make = env->GetMethodID(type, "<init>", "([BLjava/nio/charset/Charset;)V");
    return env->NewObject(type, make, bytes, utf8(env));
}

// Finds a method, holds its arguments, and gives every reference back.
class Invocation {
public:
    Invocation(const std::string& classPath, const std::string& name, const std::string& signature)
        : env(environment()) {
        if (!env || env->PushLocalFrame(64) != 0) return;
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

    void run(const std::vector<JavaValue>& values) {
        std::vector<jvalue> arguments;
        for (const JavaValue& value : values) arguments.push_back(convert(value));
        env->CallStaticVoidMethodA(type, method, arguments.data());
        if (env->ExceptionCheck()) {
            env->ExceptionDescribe();
            env->ExceptionClear();
        }
    }

private:
    jvalue convert(const JavaValue& value) {
        jvalue result{};
        if (auto* text = std::get_if<std::string>(&value)) result.l = textToJava(env, *text);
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
    void run(const JavaCall& call) override {
        Invocation invocation(call.classPath, call.name, call.signature);
        if (invocation.found()) invocation.run(call.values);
    }
};

}  // namespace

void setJavaVM(void* vm) {
    static MachineBridge bridge;
    machine = static_cast<JavaVM*>(vm);
    setJavaBridge(vm ? &bridge : nullptr);
}

std::string textFromJava(void* env, void* text) {
    if (!text) return "";
    auto* java = static_cast<JNIEnv*>(env);
    if (java->PushLocalFrame(8) != 0) return "";
    jclass type = java->FindClass("java/lang/String");
    jmethodID get = java->GetMethodID(type, "getBytes", "(Ljava/nio/charset/Charset;)[B");
    auto* bytes =
        static_cast<jbyteArray>(java->CallObjectMethod(static_cast<jstring>(text), get, utf8(java)));
    std::string copy(static_cast<size_t>(java->GetArrayLength(bytes)), '\0');
    java->GetByteArrayRegion(bytes, 0, static_cast<jsize>(copy.size()),
                             reinterpret_cast<jbyte*>(copy.data()));
    java->PopLocalFrame(nullptr);
    return copy;
}

}  // namespace engine

#endif
