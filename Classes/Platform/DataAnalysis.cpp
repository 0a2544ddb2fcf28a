// Reports the player's actions to the analytics service in the app's Java part. The names of its methods
// start with "TD".
#include "Platform/DataAnalysis.h"

#include "Platform/JavaSide.h"
#include "engine/base/Log.h"

namespace {

// Returns false if the app has no such method.
bool report(const std::string& event, const std::vector<engine::JavaValue>& values) {
    const std::string nameInLog = "AndroidTool::" + event + "()";
    return java::callAs(nameInLog, java::activity, "TD" + event, values);
}

}  // namespace

DataAnalysis* DataAnalysis::getInstance() {
    static auto* analysis = new DataAnalysis;
    return analysis;
}

// Marks the login in the device's log: with two lines before the Java method is called, and a third one if
// the app has this method.
void DataAnalysis::CountPlayerAccout(const std::string& account, int n) {
    constexpr const char* marker = "RRRRRRRRRRRRRRRRRRRRRRRRRRR";
    engine::log("%s", marker);
    engine::log("%s", marker);
    if (report("CountPlayerAccout", {account, n})) engine::log("%s", marker);
}

void DataAnalysis::setPlayerLevel(int level) {
    report("setPlayerLevel", {level});
}

void DataAnalysis::PaySuccess(const std::string& order) {
    report("PaySuccess", {order});
}

void DataAnalysis::PayRequest(const std::string& order, const std::string& purchaseId, double amount,
                              double virtualAmount) {
    constexpr const char* currency = "CNY";
    constexpr const char* unknownPaymentType = "XXXXXXXX";
    report("PayRequest", {order, purchaseId, currency, unknownPaymentType, amount, virtualAmount});
}

// The service expects the name of the event as a value, too.
void DataAnalysis::startLoad() {
    report("startLoad", {"startLoad"});
}
void DataAnalysis::endLoad() {
    report("endLoad", {"endLoad"});
}

void DataAnalysis::ConsumeItem(const std::string& item, int count, double price) {
    report("ConsumeItem", {item, count, price});
}

// Only the start of a mission names it. The later events belong to the same mission.
void DataAnalysis::MissionState(int state, const std::string& mission, const std::string& reason) {
    constexpr int started = 1;
    if (state == started) missionId = mission;
    report("MissionState", {state, missionId, reason});
}
