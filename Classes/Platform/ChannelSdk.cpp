#include "Platform/ChannelSdk.h"

#include "Platform/JavaSide.h"
#include "Platform/PaySdkData.h"

using engine::JavaMethod;

namespace {

constexpr const char* payMethod = "Pay";

bool pay(const char* classPath, const PaySdkData& order) {
    return java::call(classPath, payMethod, java::takesTexts(3).c_str(),
                      {std::to_string(order.getMoney()), order.getOrder(), order.getshopId()});
}

}  // namespace

bool Sdk_Android::initSDk(const std::string& name) {
    return java::call(java::activity, "initSDK", "(Ljava/lang/String;)V", {name});
}
bool Sdk_Android::Login(bool) {
    return java::call(java::activity, "LoginSdk", "()V");
}
bool Sdk_Android::canPay() {
    return JavaMethod().find(java::activity, payMethod, java::takesTexts(3));
}
bool Sdk_Android::Pay(const PaySdkData& order) {
    return pay(java::activity, order);
}
bool Sdk_Android::LogOut() {
    return java::call(java::activity, "LogOutSdk", "()V");
}
bool Sdk_Android::exitSdk() {
    return java::call(java::activity, "ExitSdk", "()V");
}

bool Sdk_YYB::initSDk(const std::string& name) {
    return java::call(java::activity, "initSDK", "(Ljava/lang/String;)V", {name});
}
bool Sdk_YYB::Login(const std::string& name) {
    return java::call(java::mainActivity, "LoginSdk", "(Ljava/lang/String;)V", {name});
}
bool Sdk_YYB::Pay(const PaySdkData& order) {
    return pay(java::mainActivity, order);
}
bool Sdk_YYB::exitSdk() {
    return java::call(java::mainActivity, "ExitSdk", "()V");
}
