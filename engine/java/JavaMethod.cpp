#include "engine/java/JavaMethod.h"

namespace engine {
namespace {

struct Stub : JavaBridge {
    std::vector<JavaCall> calls;
    std::function<bool(const JavaCall&)> finds;
    std::function<void(const JavaCall&)> listener;

    bool find(const JavaCall& call) override { return !finds || finds(call); }
    void run(const JavaCall& call) override {
        calls.push_back(call);
        if (listener) listener(call);
    }
};

Stub& stub() {
    static auto* instance = new Stub;
    return *instance;
}

JavaBridge* currentBridge = nullptr;

JavaBridge& bridge() {
    return currentBridge ? *currentBridge : stub();
}

}  // namespace

void setJavaBridge(JavaBridge* bridge) {
    currentBridge = bridge;
}

bool JavaMethod::find(const std::string& classPath, const std::string& name, const std::string& signature) {
    method = {classPath, name, signature, {}};
    return bridge().find(method);
}

void JavaMethod::call(const std::vector<JavaValue>& values) const {
    bridge().run({method.classPath, method.name, method.signature, values});
}

std::vector<JavaCall>& JavaStandIn::calls() {
    return stub().calls;
}
void JavaStandIn::setMethodExists(std::function<bool(const JavaCall&)> finds) {
    stub().finds = std::move(finds);
}
void JavaStandIn::setListener(std::function<void(const JavaCall&)> listener) {
    stub().listener = std::move(listener);
}

}  // namespace engine
