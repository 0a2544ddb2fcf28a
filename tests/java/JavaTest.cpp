#include <gtest/gtest.h>

#include "Machine.h"
#include "NetWork/KeptRequests.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Platform/AndroidTool.h"
#include "Platform/ChannelSdk.h"
#include "Platform/DataAnalysis.h"
#include "Platform/PaySdkData.h"
#include "Platform/PlatformTools.h"
#include "engine/base/NotificationCenter.h"
#include "engine/java/JavaMethod.h"
#include "engine/scene/Director.h"

// The game is linked into this program. The machine finds its functions here, by their names, as it would in
// a library that is called so.
extern "C" JNIEXPORT jint JNICALL JNI_OnLoad_pelmix(JavaVM*, void*) {
    return JNI_VERSION_1_8;
}

namespace {

const std::string oddText = "Zoë 大地图 🐉 \"%s\"";

class JavaTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        startJava(machine);
        engine::setJavaVM(machine);
        call("load", "(Ljava/lang/String;)V", {"pelmix"});
    }
    void SetUp() override { engine::setJavaVM(machine); }
    void TearDown() override { engine::setJavaVM(nullptr); }

    static void call(const char* name, const char* signature,
                     const std::vector<engine::JavaValue>& values = {}) {
        engine::JavaMethod method;
        ASSERT_TRUE(method.find("org/vantel/cpp/Calls", name, signature)) << name;
        method.call(values);
    }
    static std::string heard() {
        JNIEnv* env = nullptr;
        machine->GetEnv(reinterpret_cast<void**>(&env), JNI_VERSION_1_6);
        jclass calls = env->FindClass("org/vantel/cpp/Calls");
        jmethodID take = env->GetStaticMethodID(calls, "takeHeard", "()Ljava/lang/String;");
        return engine::textFromJava(env, env->CallStaticObjectMethod(calls, take));
    }

    static inline JavaVM* machine = nullptr;
};

TEST_F(JavaTest, EveryCallReachesItsMethodWithItsValues) {
    CGameData::getInstance()->myMaster->uid = "u1";
    PaySdkData order;
    order.money = 6;
    order.order = "A1";
    order.shopId = "goods3";
    auto* platform = PlatformTools::getInstance();
    auto* analysis = DataAnalysis::getInstance();
    platform->platform = "facebook";
    const std::string app = "org.vantel.cpp.AppActivity.", main = "org.vantel.cpp.MainActivity.",
                      facebook = "com.android.login.FacebookLogin.",
                      vantel = "org.vantel.lib.VantelActivity.";
    const std::pair<std::function<void()>, std::string> calls[] = {
        {[&] { platform->initSDK(); }, facebook + "initSDK[facebook]"},
        {[&] { platform->loginSDK(); }, facebook + "LoginSdk[]"},
        {[&] { platform->logOutSDK(); }, facebook + "ExitSdk[]"},
        {[&] { platform->jumpBrowser("http://a/b"); }, app + "jumpBrower[http://a/b]"},
        {[&] { platform->jumpAppStore("http://a/b"); }, ""},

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

        {[] { Sdk_Android::initSDk("360"); }, app + "initSDK[360]"},
        {[] { Sdk_Android::Login(true); }, app + "LoginSdk[]"},
        {[&] { Sdk_Android::Pay(order); }, app + "Pay[6.000000, A1, goods3]"},
        {[] { Sdk_Android::LogOut(); }, app + "LogOutSdk[]"},
        {[] { Sdk_Android::exitSdk(); }, app + "ExitSdk[]"},
        {[] { Sdk_YYB::initSDk("qq"); }, app + "initSDK[qq]"},
        {[] { Sdk_YYB::Login("qq"); }, main + "LoginSdk[qq]"},
        {[&] { Sdk_YYB::Pay(order); }, main + "Pay[6.000000, A1, goods3]"},
        {[] { Sdk_YYB::exitSdk(); }, main + "ExitSdk[]"},

        {[&] { analysis->CountPlayerAccout("u1", 0); }, app + "TDCountPlayerAccout[u1, 0]"},
        {[&] { analysis->setPlayerLevel(3); }, app + "TDsetPlayerLevel[3]"},
        {[&] { analysis->PayRequest("A1", "p", 6.5, 60); },
         app + "TDPayRequest[A1, p, CNY, XXXXXXXX, 6.5, 60.0]"},
        {[&] { analysis->PaySuccess(""); }, app + "TDPaySuccess[]"},
        {[&] { analysis->startLoad(); }, app + "TDstartLoad[startLoad]"},
        {[&] { analysis->endLoad(); }, app + "TDendLoad[endLoad]"},
        {[&] { analysis->ConsumeItem("diamond", 1, 50); }, app + "TDConsumeItem[diamond, 1, 50.0]"},
        {[&] { analysis->MissionState(2, "X", "r"); }, app + "TDMissionState[2, , r]"},
        {[&] { analysis->MissionState(1, "PVP", ""); }, app + "TDMissionState[1, PVP, ]"},
        {[&] { analysis->MissionState(2, "X", "r"); }, app + "TDMissionState[2, PVP, r]"},
    };
    for (const auto& [act, expected] : calls) {
        act();
        EXPECT_EQ(heard(), expected);
    }
    for (int i = 0; i < 1000; ++i) AndroidTool::openUrl("more than a machine holds references for one call");
    heard();

    platform->platform = "lantern";
    platform->initSDK();
    platform->loginSDK();
    platform->logOutSDK();
    EXPECT_EQ(heard(), "");
}

TEST_F(JavaTest, MissingOrFailingMethodsDoNotBreakTheJavaVm) {
    engine::JavaMethod method;
    EXPECT_FALSE(method.find("org/vantel/cpp/Absent", "Pay", "()V"));
    AndroidTool::consumeItemState("a", "b");  // there is no such method
    AndroidTool::exitSdk();                   // it throws
    AndroidTool::successPurchase();
    EXPECT_EQ(heard(), "org.vantel.cpp.AppActivity.paySuccess[]");
}

// Everything waits for the game's own thread, and keeps its order there.
TEST_F(JavaTest, EveryFunctionCanBeCalledFromAnotherThread) {
    struct Observer : engine::Ref {
        Observer() {
            auto* center = engine::NotificationCenter::getInstance();
            center->addObserver(this, &Observer::loggedIn, "LoginSuccess");
            center->addObserver(this, &Observer::notPaid, "CMD_ShopFail");
        }
        ~Observer() override { engine::NotificationCenter::getInstance()->removeAllObservers(this); }
        void loggedIn(engine::Ref*) {
            said +=
                "login " + PlatformTools::getInstance()->token + " " + PlatformTools::getInstance()->openid;
        }
        void notPaid(engine::Ref*) { said += "not paid"; }
        std::string said;
    } observer;
    auto* platform = PlatformTools::getInstance();
    const std::string login = "login " + oddText + " second";
    struct Case {
        const char *type, *method;
        std::string said;
        std::string* kept = nullptr;
    };
    const Case cases[] = {
        {"org.vantel.cpp.JavaToCClass", "getPlayId", "", &platform->openid},
        {"org.vantel.cpp.JavaToCClass", "getPlayToken", "", &platform->token},
        {"org.vantel.cpp.JavaToCClass", "getPlatform", "", &platform->platform},
        {"org.vantel.cpp.AppActivity", "SdkLoginSuccess", login},
        {"com.android.login.FacebookLogin", "SdkLoginSuccess", login},
        {"org.vantel.cpp.sdkBack", "SdkLoginSuccess", login},
        {"org.vantel.cpp.sdk360", "SdkLoginSuccess", ""},
        {"org.vantel.cpp.sdkXIAOMI", "SdkLoginSuccess", ""},
        {"org.vantel.cpp.AppActivity", "PayBack", "not paid"},
        {"com.android.pay.PayGoogle", "PayBack", "not paid"},
        {"org.vantel.cpp.sdkBack", "PayBack", "not paid"},
        {"org.vantel.cpp.sdk360", "PayBack", "not paid"},
        {"org.vantel.cpp.sdkXIAOMI", "PayBack", "not paid"},
        {"org.vantel.cpp.sdk360", "sdkBack", ""},
        {"org.vantel.cpp.sdkXIAOMI", "sdkBack", ""},
        {"org.vantel.cpp.JavaToCClass", "stopToReLogin", ""},
    };
    engine::Director::getInstance()->step(0);
    for (const Case& one : cases) {
        SCOPED_TRACE(testing::Message() << one.type << "." << one.method);
        observer.said.clear();
        platform->openid = platform->token = platform->platform = "";
        KeptRequests::keepPayments({{"diamond", "1", "second", "", {}}});  // the store's answer is waited for
        CGameData::getInstance()->openOrder = "second";
        std::string nothing, &kept = one.kept ? *one.kept : nothing;
        call("fromAnotherThread",
             "(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;)V",
             {one.type, one.method, oddText, "second"});
        EXPECT_EQ(observer.said + kept, "");
        engine::Director::getInstance()->step(0);
        EXPECT_EQ(observer.said, one.said);
        EXPECT_EQ(kept, one.kept ? oddText : "");
    }
}

}  // namespace
