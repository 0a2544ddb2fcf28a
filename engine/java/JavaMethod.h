#pragma once

#include <functional>
#include <string>
#include <variant>
#include <vector>

namespace engine {

using JavaValue = std::variant<std::string, int, double>;

// A static method of the Java side.
class JavaMethod {
public:
    // False when there is no such method.
    bool find(const std::string& classPath, const std::string& name, const std::string& signature);
    // The values must fit the signature.
    void call(const std::vector<JavaValue>& values = {}) const;
    std::string callForText(const std::vector<JavaValue>& values = {}) const;

private:
    std::string classPath, name, signature;
};

// Where there is no Java: remembers the calls, and finds what the test says.
class JavaStandIn {
public:
    struct Call {
        std::string classPath, name, signature;
        std::vector<JavaValue> values;
    };
    static std::vector<Call>& calls();
    // Which methods exist; an empty function: all.
    static void setFinds(std::function<bool(const std::string& classPath, const std::string& name)> finds);
    static void setAnswers(std::function<std::string(const Call&)> answers);
};

// The Java machine as the platform's own type; null where there is none.
void setJavaVM(void* vm);
void* getJavaVM();
// A Java string's text in UTF-8. `environment` and `text` are the platform's own types.
std::string textFromJava(void* environment, void* text);

}  // namespace engine
