#include "engine/java/JavaMethod.h"

namespace engine {
namespace {

struct StandIn : JavaBridge {
    std::vector<JavaCall> calls;
    std::function<bool(const JavaCall&)> finds;
    std::function<void(const JavaCall&)> listener;

    bool find(const JavaCall& call) override { return !finds || finds(call); }
    void run(const JavaCall& call) override {
        calls.push_back(call);
        if (listener) listener(call);
    }
};

StandIn& standIn() {
    static auto* record = new StandIn;
    return *record;
}

JavaBridge* other = nullptr;

JavaBridge& bridge() {
    return other ? *other : standIn();
}

}  // namespace

void setJavaBridge(JavaBridge* used) {
    other = used;
}

bool JavaMethod::find(const std::string& classPath, const std::string& name, const std::string& signature) {
    method = {classPath, name, signature, {}};
    return bridge().find(method);
}

void JavaMethod::call(const std::vector<JavaValue>& values) const {
    bridge().run({method.classPath, method.name, method.signature, values});
}

std::vector<JavaCall>& JavaStandIn::calls() {
    return standIn().calls;
}
void JavaStandIn::setFinds(std::function<bool(const JavaCall&)> finds) {
    standIn().finds = std::move(finds);
}
void JavaStandIn::setListener(std::function<void(const JavaCall&)> listener) {
    standIn().listener = std::move(listener);
}

}  // namespace engine
