#pragma once

#include <string>

class PaySdkData;

// The steps of the store channels' SDKs, as the Java side offers them.
struct Sdk_Android {
    static bool initSDk(const std::string& name);
    static bool Login(bool flag);
    static bool canPay();
    static bool Pay(const PaySdkData& order);  // false: there is no such method, no result will come
    static bool LogOut();
    static bool exitSdk();
};

struct Sdk_YYB {
    static bool initSDk(const std::string& name);
    static bool Login(const std::string& name);
    static bool Pay(const PaySdkData& order);
    static bool exitSdk();
};
