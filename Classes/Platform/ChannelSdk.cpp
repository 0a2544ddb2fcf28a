// Calls the SDKs of the app stores: login, payment and exit. A function returns false if the app has no such
// method.
#include "Platform/ChannelSdk.h"

#include "Platform/JavaSide.h"
#include "Platform/PaySdkData.h"

namespace {

constexpr const char* payMethod = "Pay";
constexpr size_t payArguments = 3;

bool pay(const char* classPath, const PaySdkData& order) {
    return java::call(classPath, payMethod,
                      {std::to_string(order.getMoney()), order.getOrder(), order.getshopId()});
}

// All SDKs are started by the same method.
bool start(const std::string& sdk) {
    return java::call(java::activity, "initSDK", {sdk});
}

}  // namespace

// --- The usual SDK

bool Sdk_Android::initSDk(const std::string& name) {
    return start(name);
}
bool Sdk_Android::Login(bool) {
    return java::call(java::activity, "LoginSdk");
}
bool Sdk_Android::canPay() {
    return java::hasMethod(java::activity, payMethod, payArguments);
}
bool Sdk_Android::Pay(const PaySdkData& order) {
    return pay(java::activity, order);
}
bool Sdk_Android::LogOut() {
    return java::call(java::activity, "LogOutSdk");
}
bool Sdk_Android::exitSdk() {
    return java::call(java::activity, "ExitSdk");
}

// --- The SDK of the app store "YYB", which uses another Java class (`mainActivity`)

bool Sdk_YYB::initSDk(const std::string& name) {
    return start(name);
}
bool Sdk_YYB::Login(const std::string& name) {
    return java::call(java::mainActivity, "LoginSdk", {name});
}
bool Sdk_YYB::Pay(const PaySdkData& order) {
    return pay(java::mainActivity, order);
}
bool Sdk_YYB::exitSdk() {
    return java::call(java::mainActivity, "ExitSdk");
}
