#pragma once

#include <string>

#include "Platform/PaySdkData.h"

// Logins and payments through the SDK of the app store.
class ThirdSdkMgr {
public:
    static ThirdSdkMgr* getInstance();

    static bool canPay();
    int sdkPay(PaySdkData order);  // returns 0, or -1 if the app cannot take payments
    void LoginSuccess(const std::string& token, const std::string& openid);
    // Receives the result of a payment. The store may send it twice, and with its own order number or none at
    // all.
    void PayBack(const std::string& result, const std::string& channel, const std::string& order);
    // Reports the current player's payments to the game server, once per login. Each payment stays saved
    // until the server has granted or rejected it, so nobody loses money if a report gets lost. Other
    // players' payments wait until those players log in.
    void reportPayments();
    // Call this before a purchase. If the player has already paid for the same goods and not received them,
    // reports that payment again and returns true.
    bool reportAgain(const std::string& kind, const std::string& goods);

    // These functions do nothing, because the app's Java part does their work by itself.
    int sdkLogin(bool) { return 0; }
    int sdkExit() { return 0; }
    int isSdkExit() { return 0; }
    void setUserInfo() {}
    void paySuccess() {}
    void getSdkName(const std::string&) {}
    void openurl() {}
};
