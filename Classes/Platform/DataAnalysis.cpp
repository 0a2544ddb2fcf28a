#include "Platform/DataAnalysis.h"

#include "Platform/JavaSide.h"
#include "engine/base/Log.h"

namespace {

// Calls the Java method "TD" + `name`.
bool tell(const std::string& name, const char* signature, const std::vector<engine::JavaValue>& values) {
    return java::callAs("AndroidTool::" + name + "()", java::activity, ("TD" + name).c_str(), signature,
                        values);
}

void mark() {
    engine::log("RRRRRRRRRRRRRRRRRRRRRRRRRRR");
}

}  // namespace

DataAnalysis* DataAnalysis::getInstance() {
    static auto* analysis = new DataAnalysis;
    return analysis;
}

void DataAnalysis::CountPlayerAccout(const std::string& account, int n) {
    mark();
    mark();
    if (tell("CountPlayerAccout", "(Ljava/lang/String;I)V", {account, n})) mark();
}

void DataAnalysis::setPlayerLevel(int level) {
    tell("setPlayerLevel", "(I)V", {level});
}

void DataAnalysis::PaySuccess(const std::string& order) {
    tell("PaySuccess", "(Ljava/lang/String;)V", {order});
}

void DataAnalysis::PayRequest(const std::string& order, const std::string& purchaseId, double amount,
                              double virtualAmount) {
    tell("PayRequest", "(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;DD)V",
         {order, purchaseId, "CNY", "XXXXXXXX", amount, virtualAmount});
}

void DataAnalysis::startLoad() {
    tell("startLoad", "(Ljava/lang/String;)V", {"startLoad"});
}
void DataAnalysis::endLoad() {
    tell("endLoad", "(Ljava/lang/String;)V", {"endLoad"});
}

void DataAnalysis::ConsumeItem(const std::string& item, int count, double price) {
    tell("ConsumeItem", "(Ljava/lang/String;ID)V", {item, count, price});
}

void DataAnalysis::MissionState(int state, const std::string& mission, const std::string& reason) {
    if (state == 1) missionId = mission;
    tell("MissionState", "(ILjava/lang/String;Ljava/lang/String;)V", {state, missionId, reason});
}
