#pragma once

#include <functional>
#include <string>
#include <variant>
#include <vector>

namespace engine {

using JavaValue = std::variant<std::string, int, double>;

struct JavaCall {
    std::string classPath, name, signature;
    std::vector<JavaValue> values;
};

// Calls a static Java method. Use it only on the main thread.
class JavaMethod {
public:
    // Returns false if the method does not exist.
    bool find(const std::string& classPath, const std::string& name, const std::string& signature);
    // The values must match the signature.
    void call(const std::vector<JavaValue>& values = {}) const;

private:
    JavaCall method;
};

// Receives the calls of all `JavaMethod` objects. There are two implementations: one for a real Java virtual
// machine, and a stand-in for programs without one.
class JavaBridge {
public:
    virtual ~JavaBridge() = default;
    virtual bool find(const JavaCall&) = 0;
    virtual void run(const JavaCall&) = 0;
};
void setJavaBridge(JavaBridge*);  // null: use the stand-in

// The stand-in, which is used by default. It records all calls, so that tests can check them. Unless
// `setMethodExists` is called, it pretends that every method exists.
class JavaStandIn {
public:
    static std::vector<JavaCall>& calls();
    static void setMethodExists(std::function<bool(const JavaCall&)> test);
    static void setListener(std::function<void(const JavaCall&)> listener);
};

// Both functions exist only if the engine is built with Java (PELMIX_JAVA). `vm` is a `JavaVM*`,
// `environment` a `JNIEnv*` and `javaString` a `jstring`. These types are not used here, so that other files
// do not need the Java headers.
void setJavaVM(void* vm);
std::string textFromJava(void* environment, void* javaString);  // returns UTF-8

}  // namespace engine
