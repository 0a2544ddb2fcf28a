#ifdef PELMIX_JAVA

#include <jni.h>

#include "engine/java/JavaMethod.h"

namespace engine {
namespace {

JavaVM* machine = nullptr;

// Returns the environment of the current thread.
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

// Returns the Java object for the UTF-8 encoding. Texts are passed as bytes in this encoding, because JNI's
// own text functions use a different one for emoji and other characters above U+FFFF.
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

// Finds and calls a method. The destructor frees all Java references that were created.
class Invocation {
public:
    Invocation(const std::string& classPath, const std::string& name, const std::string& signature)
        : env(environment()) {
        if (!env || env->PushLocalFrame(64) != 0) return;
        hasFrame = true;
        type = env->FindClass(classPath.c_str());
        if (type) method = env->GetStaticMethodID(type, name.c_str(), signature.c_str());
        if (!method) env->ExceptionClear();
    }
    ~Invocation() {
        if (hasFrame) env->PopLocalFrame(nullptr);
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
    bool hasFrame = false;  // of local references
};

// Passes calls to the running Java machine.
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
