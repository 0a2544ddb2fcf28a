#include <gmock/gmock.h>

#include "BattleFixture.h"
#include "Ear.h"
#include "NetWork/KeptPayments.h"
#include "NetWork/NetworkManager.h"
#include "NetWork/RequestData.h"
#include "Platform/LayoutNode.h"
#include "Platform/PlatformTools.h"
#include "Platform/ThirdSdkMgr.h"
#include "SceneManager.h"
#include "Tools/ParseData.h"
#include "WritableFolder.h"
#include "engine/java/JavaMethod.h"

using testing::HasSubstr;

namespace {

class PlatformTest : public BattleTest {
protected:
    PlatformTest() {
        PlatformTools::getInstance()->platform = "lantern";
        RequestData::getInstance()->isLoaded = true;  // the player has logged in
    }
    ~PlatformTest() override {
        RequestData::getInstance()->isLoaded = false;
        NetworkManager::getInstance()->forgetRequests();
        SceneManager::ReleaseSceneManager();
    }
};

// The phone's store reports the result of a payment. The game then requests the goods from the game server.
// While the latest payment has no result, the shop is locked.
TEST_F(PlatformTest, AResultFromTheStoreBelongsToThePaymentWithItsOrder) {
    constexpr const char *earlier = "A1", *latest = "A2", *ofAnotherPlayer = "B1", *unknown = "C1",
                         *none = "";
    struct Case {
        const char *result, *order;
        const char* requestedGoods;  // null if the game requests nothing
        const char* lockedBy;        // the order that still locks the shop
        int failures;                // shown to the player
    };
    const Case cases[] = {
        {"success", latest, "\"goods2\"", none, 0},  {"fail", latest, nullptr, none, 1},
        {"cancel", none, nullptr, none, 1},          {"success", earlier, "\"goods1\"", latest, 0},
        {"fail", earlier, nullptr, latest, 0},       {"success", ofAnotherPlayer, nullptr, latest, 0},
        {"success", unknown, "\"goods2\"", none, 0},  // the store can use its own name for an order
        {"fail", unknown, nullptr, latest, 0},       {"success", none, "\"goods2\"", none, 0},
    };
    Ear failures("CMD_ShopFail");
    data->myMaster->uid = "tansy";
    std::string& request = ParseData::getInstance()->requestText;
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << c.result << " " << c.order);
        request.clear();
        failures.heard = 0;
        data->reportedOrders.clear();
        KeptPayments::save({{"diamond", "goods1", earlier, "tansy", {}},
                            {"diamond", "goods3", ofAnotherPlayer, "cobb", {}},
                            {"diamond", "goods2", latest, "tansy", {}}});
        data->openOrder = latest;
        constexpr const char* store = "360";
        ThirdSdkMgr::getInstance()->PayBack(c.result, store, c.order);
        if (c.requestedGoods) {
            for (const char* part : {"\"diamond\"", c.requestedGoods, "\"lantern\"", c.order}) {
                EXPECT_THAT(request, HasSubstr(part));
            }
        } else {
            EXPECT_EQ(request, "");
        }
        EXPECT_EQ(failures.heard, c.failures);
        EXPECT_EQ(data->openOrder, c.lockedBy);
    }
}

// A phone can end the game while its store is open. After the restart, the store reports results under its
// own names, sometimes twice. The game assigns each new name to the latest payment without a result.
TEST_F(PlatformTest, ResultsAfterARestartCountOnceForTheLatestPayment) {
    const WritableFolder phone;  // stores the payments
    data->myMaster->uid = "tansy";
    KeptPayments::save({{"diamond", "goods1", "A1", "tansy", {{"diamond", 60, "diamond"}}},
                        {"diamond", "goods2", "A2", "tansy", {}}});
    std::string& request = ParseData::getInstance()->requestText;
    const struct {
        const char *order, *requestedGoods;
    } results[] = {
        {"S-1", "\"goods2\""}, {"S-1", nullptr}, {"A2", nullptr}, {"S-2", "\"goods1\""}, {"S-3", nullptr}};
    for (const auto& result : results) {
        SCOPED_TRACE(result.order);
        request.clear();
        KeyValueStore::getInstance()->close();  // as after a restart
        ThirdSdkMgr::getInstance()->PayBack("success", "", result.order);
        if (result.requestedGoods) {
            EXPECT_THAT(request, HasSubstr(result.requestedGoods));
            EXPECT_THAT(request, HasSubstr(result.order));
        } else {
            EXPECT_EQ(request, "");
        }
    }
    EXPECT_EQ(KeptPayments::all()[0].award, (std::vector<itemMap>{{"diamond", 60, "diamond"}}))
        << "The award is still known after the restarts.";
}

TEST_F(PlatformTest, APaymentFailsWithoutAStore) {
    constexpr int started = 0, failed = -1;
    EXPECT_EQ(ThirdSdkMgr::getInstance()->sdkPay({}), started);
    JavaStandIn::setMethodExists([](const JavaCall& call) { return call.name != "Pay"; });
    EXPECT_EQ(ThirdSdkMgr::getInstance()->sdkPay({}), failed);
    JavaStandIn::setMethodExists(nullptr);
}

TEST_F(PlatformTest, ChangingTheLanguageShowsTheLoginInTheNextFrame) {
    auto* platform = PlatformTools::getInstance();
    SceneManager::getInctanse()->RunScece(Stage::Tasks);
    playFor(0.02);
    platform->changeLanguage("en");
    platform->compelToLoad();
    auto* screen = Director::getInstance()->getRunningScene();
    EXPECT_EQ(screen->getChildren().size(), 2u) << "the old screen and one cover";
    EXPECT_TRUE(screen->getChildByTag(LayoutNode::reloginTag));
    EXPECT_EQ(SceneManager::getInctanse()->m_curStage, Stage::Tasks);
    playFor(0.02);
    EXPECT_EQ(SceneManager::getInctanse()->m_curStage, Stage::Login2);
    EXPECT_FALSE(RequestData::getInstance()->isLoaded);
    EXPECT_TRUE(data->isNewPlayer);
    playFor(0.1);
    EXPECT_FALSE(Director::getInstance()->getRunningScene()->getChildByTag(LayoutNode::reloginTag));
    EXPECT_EQ(KeyValueStore::getInstance()->getString("language"), "en");
    EXPECT_FALSE(KeyValueStore::getInstance()->getBool("isdown", true));

    Director::getInstance()->reset();
    platform->compelToLoad();  // does nothing without a running scene
    playFor(0.1);
    EXPECT_EQ(Director::getInstance()->getRunningScene(), nullptr);
}

}  // namespace
