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

// A static method of the Java side.
class JavaMethod {
public:
    // False when there is no such method.
    bool find(const std::string& classPath, const std::string& name, const std::string& signature);
    // The values must fit the signature.
    void call(const std::vector<JavaValue>& values = {}) const;

private:
    JavaCall method;
};

// Where calls go: to the Java machine, or, where there is none, to the stand-in.
class JavaBridge {
public:
    virtual ~JavaBridge() = default;
    virtual bool find(const JavaCall&) = 0;
    virtual void run(const JavaCall&) = 0;
};
void setJavaBridge(JavaBridge*);  // null: the stand-in

// Remembers the calls and tells them on; by itself it finds every method.
class JavaStandIn {
public:
    static std::vector<JavaCall>& calls();
    static void setFinds(std::function<bool(const JavaCall&)> finds);
    static void setListener(std::function<void(const JavaCall&)> listener);
};

// Only where the library is built with Java (PELMIX_JAVA). The arguments are the platform's own types:
// a JavaVM, a JNIEnv and a jstring.
void setJavaVM(void* vm);
std::string textFromJava(void* environment, void* text);  // UTF-8

}  // namespace engine
