// Calls Java methods in a virtual machine that is already running, such as an Android app's.
#ifdef PELMIX_JAVA

#include <jni.h>

#include "engine/base/Faults.h"
#include "engine/java/JavaMethod.h"

namespace engine {
namespace {

JavaVM* machine = nullptr;

#ifdef __ANDROID__  // the headers declare the parameter of `AttachCurrentThread` with different types
using AttachedEnvironment = JNIEnv*;
#else
using AttachedEnvironment = void*;
#endif

// Returns the environment of the current thread. Threads are never detached, so only the main thread and
// others that run until the program ends may call Java.
JNIEnv* environment() {
    JNIEnv* env = nullptr;
    const bool isDetached = machine->GetEnv(reinterpret_cast<void**>(&env), JNI_VERSION_1_6) == JNI_EDETACHED;
    if (isDetached) machine->AttachCurrentThread(reinterpret_cast<AttachedEnvironment*>(&env), nullptr);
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
    jmethodID constructor = env->GetMethodID(type, "<init>", "([BLjava/nio/charset/Charset;)V");
    return env->NewObject(type, constructor, bytes, utf8(env));  // new String(bytes, UTF_8)
}

// Frees all references to Java objects that are created while it exists.
class LocalFrame {
public:
    LocalFrame(JNIEnv* env, int maxReferences)
        : env(env), isOpen(env && env->PushLocalFrame(maxReferences) == 0) {}
    ~LocalFrame() {
        if (isOpen) env->PopLocalFrame(nullptr);
    }
    LocalFrame(const LocalFrame&) = delete;
    LocalFrame& operator=(const LocalFrame&) = delete;

    explicit operator bool() const { return isOpen; }  // false if Java has no memory left

private:
    JNIEnv* env;
    bool isOpen;
};

// Finds and calls a static void method. Its parameters can be strings, ints and doubles.
class StaticMethod {
public:
    StaticMethod(const std::string& classPath, const std::string& name, const std::string& signature)
        : env(environment()), frame(env, maxReferences) {
        if (!frame) return;  // Java has no memory left, so the method counts as missing
        type = env->FindClass(classPath.c_str());
        if (type) method = env->GetStaticMethodID(type, name.c_str(), signature.c_str());
        if (!method) env->ExceptionClear();
    }

    bool found() const { return method; }

    // The values must match the signature in number and type, because JNI does not check them.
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
    static constexpr int maxReferences = 64;  // enough for 12 texts, which need 5 references each

    jvalue convert(const JavaValue& value) {
        jvalue result{};
        if (auto* text = std::get_if<std::string>(&value)) {
            result.l = textToJava(env, *text);
        } else if (auto* whole = std::get_if<int>(&value)) {
            result.i = *whole;
        } else {
            result.d = std::get<double>(value);
        }
        return result;
    }

    JNIEnv* env;
    LocalFrame frame;
    jclass type = nullptr;
    jmethodID method = nullptr;
};

// Passes calls to the running Java virtual machine.
class MachineBridge : public JavaBridge {
public:
    bool find(const JavaCall& call) override {
        return StaticMethod(call.classPath, call.name, call.signature).found();
    }
    void run(const JavaCall& call) override {
        StaticMethod method(call.classPath, call.name, call.signature);
        if (method.found()) {
            method.run(call.values);
        } else {
            Faults::report("Java method", call.name + call.signature, call.classPath);
        }
    }
};

}  // namespace

void setJavaVM(void* vm) {
    static MachineBridge bridge;
    machine = static_cast<JavaVM*>(vm);
    setJavaBridge(vm ? &bridge : nullptr);
}

std::string textFromJava(void* jniEnv, void* javaString) {
    if (!javaString) return "";
    auto* env = static_cast<JNIEnv*>(jniEnv);
    constexpr int maxReferences = 8;  // this function creates 4 references
    const LocalFrame frame(env, maxReferences);
    if (!frame) return "";
    jclass type = env->FindClass("java/lang/String");
    jmethodID getBytes = env->GetMethodID(type, "getBytes", "(Ljava/nio/charset/Charset;)[B");
    auto* bytes =
        static_cast<jbyteArray>(env->CallObjectMethod(static_cast<jstring>(javaString), getBytes, utf8(env)));
    std::string text;
    if (bytes) {  // null if Java has thrown an exception, which continues when the native method returns
        text.resize(static_cast<size_t>(env->GetArrayLength(bytes)));
        env->GetByteArrayRegion(bytes, 0, static_cast<jsize>(text.size()),
                                reinterpret_cast<jbyte*>(text.data()));
    }
    return text;
}

}  // namespace engine

#endif
