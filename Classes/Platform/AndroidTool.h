#pragma once

#include <string>

// Calls to the app's Java part, for apps that use the game as a library and are sold in certain app stores.
// The game itself does not need them. Parameters named `a` to `e` are passed on in this order; their meaning
// is only known to the Java part.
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
    static void java_push(const std::string& title, const std::string& text, int a, int b, int c);
    static void java_removePush(int id);
    static void openUrl(const std::string& url);
};
