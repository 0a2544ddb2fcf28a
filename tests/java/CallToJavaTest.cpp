// The game calls Java methods: those of the app's activity, of the stores and of the statistics.
#include "JavaFixture.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Platform/AndroidTool.h"
#include "Platform/ChannelSdk.h"
#include "Platform/DataAnalysis.h"
#include "Platform/PaySdkData.h"

namespace {

// Each test runs functions of the game and compares the calls that Java recorded, as text, with
// the expected text. Most do this through a table of cases, whose rows run from top to bottom on
// shared objects such as `platform` and the analysis object, so a row can depend on what an
// earlier one has set. An empty expected text means that nothing may reach Java. The last two
// tests look at the bridge itself: whether it gives back references, and whether it still works
// after a failed call.
const std::string app = "org.vantel.cpp.AppActivity.", mainActivity = "org.vantel.cpp.MainActivity.";

class CallToJavaTest : public JavaTest {
protected:
    struct Case {
        std::function<void()> callGame;
        std::string callsToJava;  // as `takeRecordedCalls` returns them
    };
    // Reading the record also empties it, so each row is compared with its own calls only. A
    // mismatch does not stop the loop, and the remaining rows still run.
    static void expectCalls(const std::vector<Case>& cases) {
        for (const Case& c : cases) {
            c.callGame();
            EXPECT_EQ(takeRecordedCalls(), c.callsToJava);
        }
    }
};

TEST_F(CallToJavaTest, ThePlatformSdkIsCalled) {
    const std::string facebook = "com.android.login.FacebookLogin.";
    platform->platform = "facebook";
    expectCalls({{[&] { platform->initSDK(); }, facebook + "initSDK[facebook]"},
                 {[&] { platform->loginSDK(); }, facebook + "LoginSdk[]"},
                 {[&] { platform->logOutSDK(); }, facebook + "ExitSdk[]"}});
    // The same three functions reached Java under the previous name, so the empty texts below
    // result from this name alone.
    platform->platform = "lantern";  // has no SDK
    expectCalls({{[&] { platform->initSDK(); }, ""},
                 {[&] { platform->loginSDK(); }, ""},
                 {[&] { platform->logOutSDK(); }, ""}});
}

TEST_F(CallToJavaTest, TheActivityReceivesAllValues) {
    const std::string vantel = "org.vantel.lib.VantelActivity.";
    // `setUserInfo` takes no arguments. The "u1" expected from `setAccount` is the value stored
    // here.
    CGameData::getInstance()->myMaster->uid = "u1";
    // The values within a call differ from each other, so two swapped arguments would change the
    // recorded text.
    expectCalls({
        {[&] { platform->jumpBrowser("http://a/b"); }, app + "jumpBrower[http://a/b]"},
        {[] { AndroidTool::setUserInfo(); }, app + "setAccount[u1]"},
        {[] { AndroidTool::setUserLevel("a", "b", "c", "d"); }, app + "setLevel[a, b, c, d]"},
        {[] { AndroidTool::successPurchase(); }, app + "paySuccess[]"},
        {[] { AndroidTool::setbattleState("a", "b"); }, app + "setbattleState[a, b]"},
        {[] { AndroidTool::setbattleLoseState("a", "b", "c"); }, app + "setbattleLoseState[a, b, c]"},
        {[] { AndroidTool::pay360SDK("a", "b", "c", "d", "e"); }, app + "pay360Request[a, b, c, d, e]"},
        {[] { AndroidTool::PurchaseItemState("a", "b"); }, app + "PurchaseItemState[a, b]"},
        {[] { AndroidTool::java_push("a", oddText, 1, 2, -3); },
         vantel + "addNoticfy[a, " + oddText + ", 1, 2, -3]"},
        {[] { AndroidTool::java_removePush(7); }, vantel + "cancelNotify[7]"},
        {[] { AndroidTool::openUrl("http://a"); }, vantel + "openUrl[http://a]"},
    });
}

// `SetUp` has emptied the record, so a text found here could only come from this call.
TEST_F(CallToJavaTest, JumpAppStoreDoesNothing) {
    platform->jumpAppStore("http://a/b");
    EXPECT_EQ(takeRecordedCalls(), "");
}

TEST_F(CallToJavaTest, OrdersReachTheStore) {
    // Both stores get this same order. Its money, 6, is expected with six decimals, as "6.000000".
    PaySdkData order;
    order.money = 6;
    order.order = "A1";
    order.shopId = "goods3";
    // `Sdk_YYB` is split between two Java classes: `initSDk` goes to the app's activity, its other
    // functions to `mainActivity`.
    expectCalls({
        {[] { Sdk_Android::initSDk("360"); }, app + "initSDK[360]"},
        {[] { Sdk_Android::Login(true); }, app + "LoginSdk[]"},
        {[&] { Sdk_Android::Pay(order); }, app + "Pay[6.000000, A1, goods3]"},
        {[] { Sdk_Android::LogOut(); }, app + "LogOutSdk[]"},
        {[] { Sdk_Android::exitSdk(); }, app + "ExitSdk[]"},
        {[] { Sdk_YYB::initSDk("qq"); }, app + "initSDK[qq]"},
        {[] { Sdk_YYB::Login("qq"); }, mainActivity + "LoginSdk[qq]"},
        {[&] { Sdk_YYB::Pay(order); }, mainActivity + "Pay[6.000000, A1, goods3]"},
        {[] { Sdk_YYB::exitSdk(); }, mainActivity + "ExitSdk[]"},
    });
}

TEST_F(CallToJavaTest, AnalyticsReceiveAllValues) {
    // `PayRequest` is given four values but Java receives six: "CNY" and this text are added on
    // the way.
    const std::string unknownPaymentType = "XXXXXXXX";
    auto* analysis = DataAnalysis::getInstance();
    // Amounts arrive as floating-point numbers, so 60 is recorded as "60.0", while counts and
    // levels stay whole: 3 is recorded as "3".
    expectCalls({
        {[&] { analysis->CountPlayerAccout("u1", 0); }, app + "TDCountPlayerAccout[u1, 0]"},
        {[&] { analysis->setPlayerLevel(3); }, app + "TDsetPlayerLevel[3]"},
        {[&] { analysis->PayRequest("A1", "p", 6.5, 60); },
         app + "TDPayRequest[A1, p, CNY, " + unknownPaymentType + ", 6.5, 60.0]"},
        {[&] { analysis->PaySuccess(""); }, app + "TDPaySuccess[]"},
        {[&] { analysis->startLoad(); }, app + "TDstartLoad[startLoad]"},
        {[&] { analysis->endLoad(); }, app + "TDendLoad[endLoad]"},
        {[&] { analysis->ConsumeItem("diamond", 1, 50); }, app + "TDConsumeItem[diamond, 1, 50.0]"},
    });
}

TEST_F(CallToJavaTest, AMissionEndsWithTheNameItStartedWith) {
    constexpr int begins = 1, ends = 2;
    constexpr const char* ignored = "X";
    auto* analysis = DataAnalysis::getInstance();
    // The order of the rows matters. The first end comes before any start and so has an empty
    // name, which requires that no earlier test in this process has begun a mission. After "PVP"
    // has begun, the second end passes "X", but Java still receives "PVP".
    expectCalls({
        {[&] { analysis->MissionState(ends, ignored, "r"); }, app + "TDMissionState[2, , r]"},
        {[&] { analysis->MissionState(begins, "PVP", ""); }, app + "TDMissionState[1, PVP, ]"},
        {[&] { analysis->MissionState(ends, ignored, "r"); }, app + "TDMissionState[2, PVP, r]"},
    });
}

// Java has room for only a limited number of local references, so each call must release its own. Java reuses
// their memory, so the next reference is then always in the same place.
TEST_F(CallToJavaTest, CallsReleaseTheirJavaReferences) {
    // The frame releases the probe's own reference again, so measuring does not move the next
    // place. The returned pointer is no longer a valid reference and may only be compared.
    const auto placeOfNextReference = [] {
        env->PushLocalFrame(1);
        const jobject reference = env->NewStringUTF("a");
        env->PopLocalFrame(nullptr);
        return static_cast<const void*>(reference);
    };
    AndroidTool::openUrl("http://a");  // the first call also loads the Java class
    const void* const place = placeOfNextReference();
    // If each call kept even one reference, the next one would land somewhere else after 1000
    // calls.
    for (int i = 0; i < 1000; ++i) AndroidTool::openUrl("http://a");
    EXPECT_EQ(placeOfNextReference(), place);
}

TEST_F(CallToJavaTest, MissingOrFailingMethodsDoNotBreakTheJavaVm) {
    engine::JavaMethod method;
    EXPECT_FALSE(method.find("org/vantel/cpp/Absent", "Pay", "()V"));
    AndroidTool::consumeItemState("a", "b");  // there is no such method
    // JNI forbids most calls while an exception is pending, so the purchase below can only be
    // recorded if the exception has been cleared.
    AndroidTool::exitSdk();                   // the test's Java method throws an exception
    AndroidTool::successPurchase();
    EXPECT_EQ(takeRecordedCalls(), app + "paySuccess[]");
}

}  // namespace
