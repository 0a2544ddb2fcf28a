// Calls static Java methods through a bridge. On Android, `setJavaVM` in JavaMachine.cpp sets the real
// bridge. On other systems, a stand-in records the calls.
#include "engine/java/JavaMethod.h"

namespace engine {
namespace {

struct RecordingBridge : JavaBridge {
    std::vector<JavaCall> calls;
    std::function<bool(const JavaCall&)> methodExists;  // if empty, all methods exist
    std::function<void(const JavaCall&)> listener;

    bool find(const JavaCall& call) override { return !methodExists || methodExists(call); }
    void run(const JavaCall& call) override {
        calls.push_back(call);
        if (listener) listener(call);
    }
};

RecordingBridge& standIn() {
    static auto* bridge = new RecordingBridge;  // never deleted, so that it outlives all static objects
    return *bridge;
}

JavaBridge* realBridge = nullptr;

JavaBridge& currentBridge() {
    return realBridge ? *realBridge : standIn();
}

}  // namespace

void setJavaBridge(JavaBridge* bridge) {
    realBridge = bridge;
}

bool JavaMethod::find(const std::string& classPath, const std::string& name, const std::string& signature) {
    method = {classPath, name, signature, {}};
    return currentBridge().find(method);
}

void JavaMethod::call(const std::vector<JavaValue>& values) const {
    JavaCall call = method;
    call.values = values;
    currentBridge().run(call);
}

std::vector<JavaCall>& JavaStandIn::calls() {
    return standIn().calls;
}
void JavaStandIn::setMethodExists(std::function<bool(const JavaCall&)> test) {
    standIn().methodExists = std::move(test);
}
void JavaStandIn::setListener(std::function<void(const JavaCall&)> listener) {
    standIn().listener = std::move(listener);
}

}  // namespace engine
