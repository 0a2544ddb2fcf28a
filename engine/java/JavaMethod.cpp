#include "engine/java/JavaMethod.h"

namespace engine {
namespace {

struct StandIn : JavaBridge {
    std::vector<JavaCall> calls;
    std::function<bool(const JavaCall&)> finds;
    std::function<std::string(const JavaCall&)> answers;

    bool find(const JavaCall& call) override { return !finds || finds(call); }
    std::string run(const JavaCall& call, bool wantsText) override {
        calls.push_back(call);
        const std::string answer = answers ? answers(call) : "";
        return wantsText ? answer : "";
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
    bridge().run({method.classPath, method.name, method.signature, values}, false);
}

std::string JavaMethod::callForText(const std::vector<JavaValue>& values) const {
    return bridge().run({method.classPath, method.name, method.signature, values}, true);
}

std::vector<JavaCall>& JavaStandIn::calls() {
    return standIn().calls;
}
void JavaStandIn::setFinds(std::function<bool(const JavaCall&)> finds) {
    standIn().finds = std::move(finds);
}
void JavaStandIn::setAnswers(std::function<std::string(const JavaCall&)> answers) {
    standIn().answers = std::move(answers);
}

}  // namespace engine
