#pragma once

#include <string>

class PaySdkData;

// Calls to the SDKs of the app stores, which are in the Java part of the app. A call returns false if the app
// does not have the method.
struct Sdk_Android {
    static bool initSDk(const std::string& name);
    static bool Login(bool flag);
    static bool canPay();
    static bool Pay(const PaySdkData& order);  // the result follows in `ThirdSdkMgr::PayBack`
    static bool LogOut();
    static bool exitSdk();
};

struct Sdk_YYB {
    static bool initSDk(const std::string& name);
    static bool Login(const std::string& name);
    static bool Pay(const PaySdkData& order);
    static bool exitSdk();
};
