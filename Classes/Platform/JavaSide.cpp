// Calls static methods of the app's Java part. The types of the values determine which method is called.
#include "Platform/JavaSide.h"

#include <iterator>
#include <variant>

#include "engine/base/Log.h"
#include "engine/scene/Director.h"

using namespace engine;

namespace {

// In the order of the types in `JavaValue`: String, int and double.
constexpr const char* typeNames[] = {"Ljava/lang/String;", "I", "D"};
static_assert(std::size(typeNames) == std::variant_size_v<JavaValue>);

// Returns the signature of a method, for example "(Ljava/lang/String;I)V".
std::string signatureFor(const std::vector<JavaValue>& values) {
    std::string types;
    for (const JavaValue& value : values) types += typeNames[value.index()];
    return "(" + types + ")V";
}

}  // namespace

bool java::call(const std::string& classPath, const std::string& method,
                const std::vector<JavaValue>& values) {
    return callAs(classPath + "::" + method, classPath, method, values);
}

bool java::callAs(const std::string& logged, const std::string& classPath, const std::string& method,
                  const std::vector<JavaValue>& values) {
    JavaMethod found;
    if (!found.find(classPath, method, signatureFor(values))) {
        log("error to get methodInfo : %s", logged.c_str());
        return false;
    }
    found.call(values);
    return true;
}

bool java::hasMethod(const std::string& classPath, const std::string& method, size_t stringCount) {
    return JavaMethod().find(classPath, method, signatureFor(std::vector<JavaValue>(stringCount, "")));
}

void java::runOnMainThread(std::function<void()> work) {
    Director* director = Director::getInstance();
    if (director->isMainThread()) return work();
    director->runOnMainThread(std::move(work));
}
