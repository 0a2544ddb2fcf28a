#include "Platform/JavaSide.h"

#include "engine/base/Log.h"
#include "engine/scene/Director.h"

using namespace engine;

bool java::call(const char* classPath, const char* method, const char* signature,
                const std::vector<JavaValue>& values) {
    return callAs(std::string(classPath) + "::" + method, classPath, method, signature, values);
}

bool java::callAs(const std::string& logged, const char* classPath, const char* method, const char* signature,
                  const std::vector<JavaValue>& values) {
    JavaMethod found;
    if (!found.find(classPath, method, signature)) {
        log("error to get methodInfo : %s", logged.c_str());
        return false;
    }
    found.call(values);
    return true;
}

std::string java::takesTexts(int count) {
    std::string types;
    for (int i = 0; i < count; ++i) types += "Ljava/lang/String;";
    return "(" + types + ")V";
}

void java::runOnMainThread(std::function<void()> work) {
    Director* director = Director::getInstance();
    if (director->isMainThread()) return work();
    director->runOnMainThread(std::move(work));
}
