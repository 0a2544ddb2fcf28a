// Java calls functions of the game. The calls come from any thread and wait until the game's own thread
// handles them.
#include "JavaFixture.h"
#include "NetWork/KeptPayments.h"
#include "Parse/CGameData.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Director.h"

namespace {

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
    static inline const std::string secondText = "second";

    void SetUp() override {
        JavaTest::SetUp();
        handleCalls();  // those that an earlier test has left
    }

    // Calls a function of the game from another thread. The arguments are `oddText` and, if the function has
    // a second parameter, `secondText`.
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
    struct Case {
        const char* function;
        std::string& stored;
    };
    const Case cases[] = {{"getPlayId", platform->openid},
                          {"getPlayToken", platform->token},
                          {"getPlatform", platform->platform}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.function);
        c.stored.clear();
        callFromAnotherThread({"org.vantel.cpp.JavaToCClass", c.function});
        EXPECT_EQ(c.stored, "");
        handleCalls();
        EXPECT_EQ(c.stored, oddText);
    }
}

TEST_F(CallFromJavaTest, ALoginIsReportedWithItsAccount) {
    expectEvents("login " + oddText + " " + secondText,
                 {{"org.vantel.cpp.AppActivity", "SdkLoginSuccess"},
                  {"com.android.login.FacebookLogin", "SdkLoginSuccess"},
                  {"org.vantel.cpp.sdkBack", "SdkLoginSuccess"}});
}

// The first value of "PayBack" is the result. Everything but "success" means that the payment has failed.
TEST_F(CallFromJavaTest, AFailedPaymentIsReported) {
    for (const char* type : {"org.vantel.cpp.AppActivity", "com.android.pay.PayGoogle",
                             "org.vantel.cpp.sdkBack", "org.vantel.cpp.sdk360", "org.vantel.cpp.sdkXIAOMI"}) {
        // The game waits for the store's answer to this order.
        const std::string& order = secondText;
        KeptPayments::save(
            {{.payKind = "diamond", .payGoodsIndex = "1", .order = order, .uid = "", .award = {}}});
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
