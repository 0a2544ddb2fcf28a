// Calls between the game and Java, in both directions. The Java classes in this folder record the game's
// calls and call the game's native functions.
#include <gtest/gtest.h>

#include "NetWork/KeptPayments.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Platform/AndroidTool.h"
#include "Platform/ChannelSdk.h"
#include "Platform/DataAnalysis.h"
#include "Platform/PaySdkData.h"
#include "Platform/PlatformTools.h"
#include "StartJava.h"
#include "engine/base/NotificationCenter.h"
#include "engine/java/JavaMethod.h"
#include "engine/scene/Director.h"

// The game is linked into this program, where Java finds its functions by their names. This function makes
// `System.loadLibrary("pelmix")` succeed without a library file.
extern "C" JNIEXPORT jint JNICALL JNI_OnLoad_pelmix(JavaVM*, void*) {
    return JNI_VERSION_1_8;
}

namespace {

// The values that Java passes to the game's functions.
const std::string oddText = "Zoë 大地图 🐉 \"%s\"", secondText = "second";
const std::string app = "org.vantel.cpp.AppActivity.", mainActivity = "org.vantel.cpp.MainActivity.";

class JavaTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        if (env) return;  // a process can start Java only once
        env = startJava();
        env->GetJavaVM(&javaVM);
        engine::setJavaVM(javaVM);
        callJava("load", "(Ljava/lang/String;)V", {"pelmix"});
    }
    void SetUp() override {
        engine::setJavaVM(javaVM);
        takeRecordedCalls();
    }
    void TearDown() override { engine::setJavaVM(nullptr); }

    // Calls a method of `Calls`, the Java side of these tests.
    static void callJava(const char* name, const char* signature,
                         const std::vector<engine::JavaValue>& values = {}) {
        engine::JavaMethod method;
        ASSERT_TRUE(method.find("org/vantel/cpp/Calls", name, signature)) << name;
        method.call(values);
    }
    // Returns the calls that Java has received since the last time: "class.method[values]".
    static std::string takeRecordedCalls() {
        jclass calls = env->FindClass("org/vantel/cpp/Calls");
        jmethodID take = env->GetStaticMethodID(calls, "takeHeard", "()Ljava/lang/String;");
        return engine::textFromJava(env, env->CallStaticObjectMethod(calls, take));
    }

    static inline JavaVM* javaVM = nullptr;
    static inline JNIEnv* env = nullptr;
    PlatformTools* platform = PlatformTools::getInstance();
};

// Calls from the game to Java

class CallToJavaTest : public JavaTest {
protected:
    // Runs each function and compares the calls that Java receives from it.
    static void expectCalls(const std::vector<std::pair<std::function<void()>, std::string>>& functions) {
        for (const auto& [run, expectedCalls] : functions) {
            run();
            EXPECT_EQ(takeRecordedCalls(), expectedCalls);
        }
    }
};

TEST_F(CallToJavaTest, ThePlatformsSdkIsCalled) {
    const std::string facebook = "com.android.login.FacebookLogin.";
    platform->platform = "facebook";
    expectCalls({{[&] { platform->initSDK(); }, facebook + "initSDK[facebook]"},
                 {[&] { platform->loginSDK(); }, facebook + "LoginSdk[]"},
                 {[&] { platform->logOutSDK(); }, facebook + "ExitSdk[]"}});
    platform->platform = "lantern";  // has no SDK
    expectCalls({{[&] { platform->initSDK(); }, ""},
                 {[&] { platform->loginSDK(); }, ""},
                 {[&] { platform->logOutSDK(); }, ""}});
}

TEST_F(CallToJavaTest, TheActivityReceivesAllValues) {
    const std::string vantel = "org.vantel.lib.VantelActivity.";
    CGameData::getInstance()->myMaster->uid = "u1";
    expectCalls({
        {[&] { platform->jumpBrowser("http://a/b"); }, app + "jumpBrower[http://a/b]"},
        {[&] { platform->jumpAppStore("http://a/b"); }, ""},  // does nothing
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

TEST_F(CallToJavaTest, OrdersReachTheStore) {
    PaySdkData order;
    order.money = 6;
    order.order = "A1";
    order.shopId = "goods3";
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

TEST_F(CallToJavaTest, StatisticsReceiveAllValues) {
    auto* analysis = DataAnalysis::getInstance();
    expectCalls({
        {[&] { analysis->CountPlayerAccout("u1", 0); }, app + "TDCountPlayerAccout[u1, 0]"},
        {[&] { analysis->setPlayerLevel(3); }, app + "TDsetPlayerLevel[3]"},
        {[&] { analysis->PayRequest("A1", "p", 6.5, 60); },
         app + "TDPayRequest[A1, p, CNY, XXXXXXXX, 6.5, 60.0]"},
        {[&] { analysis->PaySuccess(""); }, app + "TDPaySuccess[]"},
        {[&] { analysis->startLoad(); }, app + "TDstartLoad[startLoad]"},
        {[&] { analysis->endLoad(); }, app + "TDendLoad[endLoad]"},
        {[&] { analysis->ConsumeItem("diamond", 1, 50); }, app + "TDConsumeItem[diamond, 1, 50.0]"},
    });
}

TEST_F(CallToJavaTest, AMissionEndsUnderTheNameWithWhichItBegan) {
    constexpr int begins = 1, ends = 2;
    constexpr const char* ignored = "X";
    auto* analysis = DataAnalysis::getInstance();
    expectCalls({
        {[&] { analysis->MissionState(ends, ignored, "r"); }, app + "TDMissionState[2, , r]"},
        {[&] { analysis->MissionState(begins, "PVP", ""); }, app + "TDMissionState[1, PVP, ]"},
        {[&] { analysis->MissionState(ends, ignored, "r"); }, app + "TDMissionState[2, PVP, r]"},
    });
}

// Java only has room for a limited number of references to objects until a call returns.
// The Java machine reuses the memory of released references, so the next new one is always in the same place.
TEST_F(CallToJavaTest, CallsReleaseTheirJavaReferences) {
    const auto placeOfNextReference = [] {
        env->PushLocalFrame(1);
        const jobject reference = env->NewStringUTF("a");
        env->PopLocalFrame(nullptr);
        return static_cast<const void*>(reference);
    };
    AndroidTool::openUrl("http://a");  // the first call also loads the Java class
    const void* const place = placeOfNextReference();
    for (int i = 0; i < 1000; ++i) AndroidTool::openUrl("http://a");
    EXPECT_EQ(placeOfNextReference(), place);
}

TEST_F(CallToJavaTest, MissingOrFailingMethodsDoNotBreakTheJavaVm) {
    engine::JavaMethod method;
    EXPECT_FALSE(method.find("org/vantel/cpp/Absent", "Pay", "()V"));
    AndroidTool::consumeItemState("a", "b");  // there is no such method
    AndroidTool::exitSdk();                   // this method throws an exception
    AndroidTool::successPurchase();
    EXPECT_EQ(takeRecordedCalls(), app + "paySuccess[]");
}

// Calls from Java to the game. They come from any thread and wait until the game's own thread handles them.

class CallFromJavaTest : public JavaTest {
protected:
    // Records the notifications that the game posts after a login or a failed payment.
    struct Observer : engine::Ref {
        Observer() {
            auto* center = engine::NotificationCenter::getInstance();
            center->addObserver(this, &Observer::loggedIn, "LoginSuccess");
            center->addObserver(this, &Observer::notPaid, "CMD_ShopFail");
        }
        ~Observer() override { engine::NotificationCenter::getInstance()->removeAllObservers(this); }
        void loggedIn(engine::Ref*) {
            const auto* platform = PlatformTools::getInstance();
            events += "login " + platform->token + " " + platform->openid;
        }
        void notPaid(engine::Ref*) { events += "not paid"; }
        std::string events;
    };

    struct Function {
        const char *type, *name;
    };

    CallFromJavaTest() { handleCalls(); }

    // Lets another thread call a function of the game. The first value is `oddText`. If there is a second
    // one, it is `secondText`.
    static void callFromAnotherThread(const Function& function) {
        callJava("fromAnotherThread",
                 "(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;)V",
                 {function.type, function.name, oddText, secondText});
    }
    static void handleCalls() { engine::Director::getInstance()->step(0); }

    // Calls each function, and expects these events when the game's thread handles the call.
    void expectEvents(const std::string& events, const std::vector<Function>& functions) {
        for (const Function& function : functions) {
            SCOPED_TRACE(testing::Message() << function.type << "." << function.name);
            observer.events.clear();
            callFromAnotherThread(function);
            EXPECT_EQ(observer.events, "");
            handleCalls();
            EXPECT_EQ(observer.events, events);
        }
    }

    Observer observer;
};

TEST_F(CallFromJavaTest, TheAccountIsStored) {
    const std::pair<const char*, std::string*> functions[] = {{"getPlayId", &platform->openid},
                                                              {"getPlayToken", &platform->token},
                                                              {"getPlatform", &platform->platform}};
    for (const auto& [name, stored] : functions) {
        SCOPED_TRACE(name);
        stored->clear();
        callFromAnotherThread({"org.vantel.cpp.JavaToCClass", name});
        EXPECT_EQ(*stored, "");
        handleCalls();
        EXPECT_EQ(*stored, oddText);
    }
}

TEST_F(CallFromJavaTest, ALoginIsReportedWithItsAccount) {
    expectEvents("login " + oddText + " " + secondText,
                 {{"org.vantel.cpp.AppActivity", "SdkLoginSuccess"},
                  {"com.android.login.FacebookLogin", "SdkLoginSuccess"},
                  {"org.vantel.cpp.sdkBack", "SdkLoginSuccess"}});
}

TEST_F(CallFromJavaTest, AFailedPaymentIsReported) {
    for (const char* type : {"org.vantel.cpp.AppActivity", "com.android.pay.PayGoogle",
                             "org.vantel.cpp.sdkBack", "org.vantel.cpp.sdk360", "org.vantel.cpp.sdkXIAOMI"}) {
        // The game waits for the store's answer to this order.
        const std::string& order = secondText;
        KeptPayments::save({{"diamond", "1", order, "", {}}});
        CGameData::getInstance()->openOrder = order;
        expectEvents("not paid", {{type, "PayBack"}});
    }
}

TEST_F(CallFromJavaTest, UnusedFunctionsExistAndDoNothing) {
    expectEvents("", {{"org.vantel.cpp.sdk360", "SdkLoginSuccess"},
                      {"org.vantel.cpp.sdkXIAOMI", "SdkLoginSuccess"},
                      {"org.vantel.cpp.sdk360", "sdkBack"},
                      {"org.vantel.cpp.sdkXIAOMI", "sdkBack"}});
}

TEST_F(CallFromJavaTest, ARequestForANewLoginIsIgnoredBeforeTheFirstScreen) {
    expectEvents("", {{"org.vantel.cpp.JavaToCClass", "stopToReLogin"}});
}

}  // namespace
