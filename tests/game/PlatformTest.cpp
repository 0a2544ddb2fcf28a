#include "BattleFixture.h"
#include "NetWork/NetworkManager.h"
#include "NetWork/RequestData.h"
#include "Platform/LayoutNode.h"
#include "Platform/PlatformTools.h"
#include "Platform/ThirdSdkMgr.h"
#include "SceneManager.h"
#include "Tools/ParseData.h"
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

TEST_F(PlatformTest, OnlyAPaidOrderForDiamondsIsReported) {
    struct Shop : Ref {
        Shop() { NotificationCenter::getInstance()->addObserver(this, &Shop::fail, "CMD_ShopFail"); }
        ~Shop() override { NotificationCenter::getInstance()->removeAllObservers(this); }
        void fail(Ref*) { ++fails; }
        int fails = 0;
    } shop;
    struct Case {
        const char *result, *kind;
        int index;
        bool isReported;
        int fails;
    };
    const Case cases[] = {
        {"success", "diamond", 1, true, 0},   {"success", "diamond", 2, false, 0},
        {"success", "diamond", -1, false, 0}, {"success", "", 1, false, 0},
        {"fail", "diamond", 1, false, 1},     {"cancel", "", -1, false, 1},
    };
    data->rechargeGoods.resize(2);
    data->rechargeGoods[1].goodsId = "7";
    auto& sent = ParseData::getInstance()->requestText;
    for (const Case& one : cases) {
        SCOPED_TRACE(testing::Message() << one.result << " " << one.kind << " " << one.index);
        sent.clear();
        shop.fails = 0;
        data->payKind = one.kind;
        data->payGoodsIndex = one.index;
        ThirdSdkMgr::getInstance()->PayBack(one.result, "360", "A1");
        for (const char* part : {"\"diamond\"", "\"7\"", "\"lantern\"", "\"A1\""}) {
            EXPECT_EQ(sent.find(part) != std::string::npos, one.isReported) << sent;
        }
        EXPECT_EQ(shop.fails, one.fails);
        EXPECT_EQ(data->payKind, "");
        EXPECT_EQ(data->payGoodsIndex, -1);
    }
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
