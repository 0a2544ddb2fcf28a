#include "Platform/AndroidTool.h"

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Platform/JavaSide.h"

namespace {

void tellActivity(const char* method, const std::vector<engine::JavaValue>& texts = {}) {
    java::call(java::activity, method, java::takesTexts(static_cast<int>(texts.size())).c_str(), texts);
}

}  // namespace

using Words = const std::string&;

void AndroidTool::setUserInfo() {
    tellActivity("setAccount", {CGameData::getInstance()->myMaster->uid});
}
void AndroidTool::setUserLevel(Words a, Words b, Words c, Words d) {
    tellActivity("setLevel", {a, b, c, d});
}
void AndroidTool::successPurchase() {
    tellActivity("paySuccess");
}
void AndroidTool::exitSdk() {
    tellActivity("exitSdk");
}
void AndroidTool::setbattleState(Words a, Words b) {
    tellActivity("setbattleState", {a, b});
}
void AndroidTool::setbattleLoseState(Words a, Words b, Words c) {
    tellActivity("setbattleLoseState", {a, b, c});
}
void AndroidTool::pay360SDK(Words a, Words b, Words c, Words d, Words e) {
    tellActivity("pay360Request", {a, b, c, d, e});
}
void AndroidTool::PurchaseItemState(Words a, Words b) {
    tellActivity("PurchaseItemState", {a, b});
}
void AndroidTool::consumeItemState(Words a, Words b) {
    tellActivity("setLevel", {a, b});
}

void AndroidTool::java_push(Words title, Words text, int x, int y, int z) {
    java::call(java::notices, "addNoticfy", "(Ljava/lang/String;Ljava/lang/String;III)V",
               {title, text, x, y, z});
}
void AndroidTool::java_removePush(int id) {
    java::call(java::notices, "cancelNotify", "(I)V", {id});
}
void AndroidTool::openUrl(Words url) {
    java::call(java::notices, "openUrl", "(Ljava/lang/String;)V", {url});
}
