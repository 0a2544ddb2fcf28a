// Passes calls on to the Java part of the Android app: SDKs of certain app stores, notifications and web
// pages. Only apps that use the game as a library call these functions. The header explains the parameters.
#include "Platform/AndroidTool.h"

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Platform/JavaSide.h"

using std::string;

// --- SDKs of app stores

void AndroidTool::setUserInfo() {
    java::call(java::activity, "setAccount", {CGameData::getInstance()->myMaster->uid});
}
void AndroidTool::setUserLevel(const string& a, const string& b, const string& c, const string& d) {
    java::call(java::activity, "setLevel", {a, b, c, d});
}
void AndroidTool::successPurchase() {
    java::call(java::activity, "paySuccess");
}
void AndroidTool::exitSdk() {
    java::call(java::activity, "exitSdk");
}
void AndroidTool::setbattleState(const string& a, const string& b) {
    java::call(java::activity, "setbattleState", {a, b});
}
void AndroidTool::setbattleLoseState(const string& a, const string& b, const string& c) {
    java::call(java::activity, "setbattleLoseState", {a, b, c});
}
void AndroidTool::pay360SDK(const string& a, const string& b, const string& c, const string& d,
                            const string& e) {
    java::call(java::activity, "pay360Request", {a, b, c, d, e});
}
void AndroidTool::PurchaseItemState(const string& a, const string& b) {
    java::call(java::activity, "PurchaseItemState", {a, b});
}
// Not supported. Logs an error, because the Java part has no "setLevel" with two strings.
void AndroidTool::consumeItemState(const string& a, const string& b) {
    java::call(java::activity, "setLevel", {a, b});
}

// --- Notifications and web pages

void AndroidTool::java_push(const string& title, const string& text, int a, int b, int c) {
    java::call(java::notices, "addNoticfy", {title, text, a, b, c});
}
void AndroidTool::java_removePush(int id) {
    java::call(java::notices, "cancelNotify", {id});
}
void AndroidTool::openUrl(const string& url) {
    java::call(java::notices, "openUrl", {url});
}
