#pragma once

#include <string>

#include "Platform/PaySdkData.h"

// Login and payment through the store channel's SDK on the Java side.
class ThirdSdkMgr {
public:
    static ThirdSdkMgr* getInstance();

    static bool canPay();
    int sdkPay(PaySdkData order);  // 0, or -1 when there is no way to pay and no result will come
    void LoginSuccess(const std::string& token, const std::string& openid);
    // How a payment went. The store may call it by a name of its own, or by none, and may say so twice.
    void PayBack(const std::string& result, const std::string& channel, const std::string& order);
    // Tells the game server what the player who is logged in has paid for, once in each login; the payments
    // of others wait for them. Each stays until the server has judged it, so a report that is lost loses no
    // money.
    void reportPayments();
    // He wants the same goods again: those that he has paid for and not got come first. False: there are
    // none.
    bool reportAgain(const std::string& kind, const std::string& goods);

    // The app's Java part does these by itself on every channel.
    int sdkLogin(bool) { return 0; }
    int sdkExit() { return 0; }
    int isSdkExit() { return 0; }
    void setUserInfo() {}
    void paySuccess() {}
    void getSdkName(const std::string&) {}
    void openurl() {}
};
