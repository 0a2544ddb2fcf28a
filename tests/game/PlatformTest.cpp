#include "BattleFixture.h"
#include "NetWork/KeptRequests.h"
#include "NetWork/NetworkManager.h"
#include "NetWork/RequestData.h"
#include "Platform/LayoutNode.h"
#include "Platform/PlatformTools.h"
#include "Platform/ThirdSdkMgr.h"
#include "SceneManager.h"
#include "Tools/ParseData.h"
#include "WritableFolder.h"
#include "engine/base/NotificationCenter.h"
#include "engine/java/JavaMethod.h"

namespace {

class PlatformTest : public BattleTest {
protected:
    PlatformTest() { PlatformTools::getInstance()->platform = "lantern"; }
    ~PlatformTest() override {
        NetworkManager::getInstance()->forgetRequests();
        SceneManager::ReleaseSceneManager();
    }
};

TEST_F(PlatformTest, AnAnswerOfTheStoreMeansItsOwnPaymentAndItsPayer) {
    struct Shop : Ref {
        Shop() { NotificationCenter::getInstance()->addObserver(this, &Shop::fail, "CMD_ShopFail"); }
        ~Shop() override { NotificationCenter::getInstance()->removeAllObservers(this); }
        void fail(Ref*) { ++fails; }
        int fails = 0;
    } shop;
    struct Case {
        const char *result, *order;
        const char* reported;  // the goods
        const char* open;      // order that still closes the shelf
        int fails;
    };
    // The first is from his last visit, the second from this one, the third is somebody else's.
    const Case cases[] = {
        {"success", "A2", "\"goods2\"", "", 0}, {"fail", "A2", nullptr, "", 1},
        {"cancel", "", nullptr, "", 1},         {"success", "A1", "\"goods1\"", "A2", 0},
        {"fail", "A1", nullptr, "A2", 0},       {"success", "B1", nullptr, "A2", 0},
        {"success", "C1", "\"goods2\"", "", 0},  // a name of the store's own
        {"fail", "C1", nullptr, "A2", 0},       {"success", "", "\"goods2\"", "", 0},
    };
    RequestData::getInstance()->isLoaded = true;
    data->myMaster->uid = "tansy";
    auto& sent = ParseData::getInstance()->requestText;
    for (const Case& one : cases) {
        SCOPED_TRACE(testing::Message() << one.result << " " << one.order);
        sent.clear();
        shop.fails = 0;
        data->reportedOrders.clear();
        KeptRequests::keepPayments({{"diamond", "goods1", "A1", "tansy", {}},
                                    {"diamond", "goods3", "B1", "cobb", {}},
                                    {"diamond", "goods2", "A2", "tansy", {}}});
        data->openOrder = "A2";
        ThirdSdkMgr::getInstance()->PayBack(one.result, "360", one.order);
        EXPECT_EQ(sent.empty(), !one.reported);
        if (one.reported) {
            for (const char* part : {"\"diamond\"", one.reported, "\"lantern\"", one.order}) {
                EXPECT_NE(sent.find(part), std::string::npos) << sent;
            }
        }
        EXPECT_EQ(shop.fails, one.fails);
        EXPECT_EQ(data->openOrder, one.open);
    }
    RequestData::getInstance()->isLoaded = false;
}

// A phone may end the game under its own store, and the store may say twice what it calls a payment.
TEST_F(PlatformTest, AnAnswerAfterANewStartMeansTheLastPaymentAndCountsOnce) {
    const WritableFolder phone;
    RequestData::getInstance()->isLoaded = true;
    data->myMaster->uid = "tansy";
    KeptRequests::keepPayments({{"diamond", "goods1", "A1", "tansy", {{"diamond", 60, "diamond"}}},
                                {"diamond", "goods2", "A2", "tansy", {}}});
    auto& sent = ParseData::getInstance()->requestText;
    const std::pair<const char*, const char*> answers[] = {
        {"S-1", "\"goods2\""}, {"S-1", ""}, {"A2", ""}, {"S-2", "\"goods1\""}, {"S-3", ""}};
    for (const auto& [order, reported] : answers) {
        SCOPED_TRACE(order);
        sent.clear();
        KeyValueStore::getInstance()->close();
        ThirdSdkMgr::getInstance()->PayBack("success", "", order);
        EXPECT_EQ(sent.empty(), !*reported) << sent;
        for (const char* part : {reported, *reported ? order : ""})
            EXPECT_NE(sent.find(part), std::string::npos) << sent;
    }
    EXPECT_EQ(KeptRequests::payments()[0].award, (std::vector<itemMap>{{"diamond", 60, "diamond"}}));
    RequestData::getInstance()->isLoaded = false;
}

TEST_F(PlatformTest, APaymentThatCannotBeginSaysSo) {
    EXPECT_EQ(ThirdSdkMgr::getInstance()->sdkPay({}), 0);
    JavaStandIn::setFinds([](const JavaCall& call) { return call.name != "Pay"; });
    EXPECT_EQ(ThirdSdkMgr::getInstance()->sdkPay({}), -1);
    JavaStandIn::setFinds(nullptr);
}

TEST_F(PlatformTest, AnotherLanguageLeadsToTheLoginOnceAndInTheNextFrame) {
    auto* platform = PlatformTools::getInstance();
    SceneManager::getInctanse()->RunScece(Stage::Tasks);
    seconds(0.02);
    RequestData::getInstance()->isLoaded = true;
    platform->changeLanguage("en");
    platform->compelToLoad();
    auto* screen = Director::getInstance()->getRunningScene();
    EXPECT_EQ(screen->getChildren().size(), 2u);
    EXPECT_TRUE(screen->getChildByTag(LayoutNode::reloginTag));
    EXPECT_EQ(SceneManager::getInctanse()->m_curStage, Stage::Tasks);
    seconds(0.02);
    EXPECT_EQ(SceneManager::getInctanse()->m_curStage, Stage::Login2);
    EXPECT_FALSE(RequestData::getInstance()->isLoaded);
    EXPECT_TRUE(data->isNewPlayer);
    seconds(0.1);
    EXPECT_FALSE(Director::getInstance()->getRunningScene()->getChildByTag(LayoutNode::reloginTag));
    EXPECT_EQ(KeyValueStore::getInstance()->getString("language"), "en");
    EXPECT_FALSE(KeyValueStore::getInstance()->getBool("isdown", true));

    Director::getInstance()->reset();
    platform->compelToLoad();  // nothing runs: nothing happens, now or later
    seconds(0.1);
    EXPECT_EQ(Director::getInstance()->getRunningScene(), nullptr);
}

}  // namespace
