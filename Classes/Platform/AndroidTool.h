#pragma once

#include <string>

// More calls to the app's Java part, for the editions of the game in certain app stores. The names of the
// parameters are not documented; the Java part receives them in this order.
struct AndroidTool {
    static void setUserInfo();
    static void setUserLevel(const std::string& a, const std::string& b, const std::string& c,
                             const std::string& d);
    static void successPurchase();
    static void exitSdk();
    static void setbattleState(const std::string& a, const std::string& b);
    static void setbattleLoseState(const std::string& a, const std::string& b, const std::string& c);
    static void pay360SDK(const std::string& a, const std::string& b, const std::string& c,
                          const std::string& d, const std::string& e);
    static void PurchaseItemState(const std::string& a, const std::string& b);
    static void consumeItemState(const std::string& a, const std::string& b);
    static void java_push(const std::string& title, const std::string& text, int x, int y, int z);
    static void java_removePush(int id);
    static void openUrl(const std::string& url);
};
