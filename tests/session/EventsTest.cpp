#include <algorithm>
#include <cstdlib>
#include <functional>
#include <set>
#include <utility>

#include "NetWork/KeptRequests.h"
#include "Parse/GameRecords.h"
#include "Platform/ThirdSdkMgr.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/java/JavaMethod.h"
#include "engine/scene/Touch.h"
#include "host/NodeTree.h"
#include "host/Payment.h"

namespace {

constexpr int day = 24 * 60 * 60;
constexpr Vec2 firstGoods{325, 67}, secondGoods{675, 67}, thirdGoods{1025, 67}, firstClaim{1120, 570},
    secondClaim{1120, 400};

// What brings a player back tomorrow, and what he buys, with the server behind it.
class EventsTest : public SessionTest {
protected:
    EventsTest() { logInAs({R"({"lv":20,"coin":1000,"diamond":100})"}); }
    ~EventsTest() override { usePayment(""); }

    void openShop(int tab) {
        game->storeTab = tab;
        requests->send_getStoreConfig();
        play(1.5f);
    }
    void comeBackTomorrow() {
        control("clock", "{\"add\":" + std::to_string(day) + "}");
        logIn();
    }
    void openDrawAwards(int drawn = 9) {
        change(format(R"({"drawnCards":%d,"drawAwardEnds":1999999999})", drawn));
        logIn();
        open(Stage::Activities);
        tap("btn_JL");
        play(0.5f);
    }
    // He is told of what has come to him, and not of another award.
    static void expectToldOfGain(Belongings before) {
        std::set<int> gains;
        for (const auto& [what, amount] : ownedHere()) gains.insert(amount - before[what]);
        const int told = std::atoi(textOf(shown("Text_JL0")).c_str());
        EXPECT_TRUE(told > 0 && gains.contains(told)) << told;
    }
    // The last award in the row of this button or title, and in the box that tells of it.
    static std::string promisedBeside(const std::string& nameOrText) {
        Node* row = shown(nameOrText)->getParent();
        for (const char* amount : {"Text_JL3", "Text_JL2", "Text_JL1"}) {
            if (Node* last = findShown(row, amount)) return textOf(last);
        }
        return textOf(findShown(row, "Text_JL0"));
    }
    static void claimWhatIsPromised() {
        const Belongings before = ownedHere();
        const std::string promised = promisedBeside("btn_LQ");
        tap("btn_LQ");
        play(0.5f);
        EXPECT_EQ(textOf(shown("Text_JL0")), promised);
        expectToldOfGain(before);
    }
    static void closeAward() {
        play(0.7f);
        tap("btn_GM");
        play(0.5f);
    }
};

TEST_F(EventsTest, GoodsAreBoughtAtTheirExactPriceAndNotOneBelow) {
    for (auto [diamonds, isBought] : {std::pair(39, false), {40, true}}) {  // of the gold pack
        logInAs({"{\"lv\":20,\"diamond\":" + std::to_string(diamonds) + "}"});
        openShop(2);
        const int before = game->allItems.gachaCoinItem;
        tap(firstGoods);
        EXPECT_EQ(isShown(textOf("key615")), !isBought);
        play(1);
        EXPECT_EQ(game->allItems.gachaCoinItem - before, isBought ? 1 : 0);
        EXPECT_EQ(game->myMaster->diamond, isBought ? 0 : diamonds);
        expectBothSidesAgree();
    }
}

TEST_F(EventsTest, ABargainShowsWhatItCostBefore) {
    openShop(3);
    for (const char* words : {"45", "90"}) EXPECT_TRUE(isShown(words)) << words;
}

TEST_F(EventsTest, ABargainHoldsWhatItTellsAndIsSoldOnce) {
    logInAs({R"({"lv":20,"diamond":165})"});
    openShop(3);
    EXPECT_TRUE(isShown("2 gold packs, 200 hero souls and 1000 gold. The wick is free."));
    for (const Vec2 goods : {secondGoods, thirdGoods}) {
        const Belongings before = ownedHere();
        tap(goods);
        expectToldOfGain(before);
        closeAward();
    }
    EXPECT_EQ(game->myMaster->diamond, 0);
    tap(thirdGoods);
    play(0.5f);
    EXPECT_TRUE(isShown("This is sold out for you.")) << "no diamonds would help";
    expectBothSidesAgree();
}

TEST_F(EventsTest, TwoFingersBuyOneThing) {
    logInAs({R"({"lv":20,"diamond":900})"});
    openShop(2);
    for (TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended}) {
        Input::touch(0, phase, firstGoods);
        Input::touch(1, phase, firstGoods + Vec2(350, 0));
        play(0.1f);
    }
    EXPECT_EQ(game->myMaster->diamond, 860);
    expectBothSidesAgree();
}

TEST_F(EventsTest, MoneyBringsDiamondsOnceAndOnlyWhenItWasPaid) {
    struct Case {
        const char *payment, *what;
        int diamonds;
    };
    // 60 and, the first time, 60 more.
    for (const Case& one :
         {Case{"", "nobody can pay", 0}, {"fail", "refused", 0}, {"success", "paid", 120}}) {
        SCOPED_TRACE(one.what);
        usePayment(one.payment);
        open(Stage::Activities);
        EXPECT_EQ(isShown("btn_SC"), *one.payment != '\0') << "the offer for a first purchase";
        openShop(1);
        tap(firstGoods);
        EXPECT_EQ(isShown("Diamonds are not sold in this version.\nTasks, events and the war bring some."),
                  !*one.payment);
        tap(firstGoods);  // once more while the phone's store thinks
        play(2);
        EXPECT_EQ(game->myMaster->diamond, 100 + one.diamonds);
        expectBothSidesAgree();
        if (one.diamonds > 0) {
            closeAward();
            tap(firstGoods);  // within the same second
            play(2);
            EXPECT_EQ(game->myMaster->diamond, 160 + one.diamonds);
            closeAward();
            tap(secondGoods);
            play(2);
            EXPECT_EQ(game->myMaster->diamond, 760 + one.diamonds) << "300 and, the first time, 300 more";
            EXPECT_EQ(textOf(shown("Text_JL0")), "300");
            closeAward();
        }
        tap("bnt_FH");  // nothing lies over the shop any more
        play(1);
        EXPECT_EQ(stage(), Stage::Hub);
    }
}

// The phone's store takes its time. Meanwhile he has left, and his sister plays.
TEST_F(EventsTest, AnAnswerForSomebodyElseWaitsForHim) {
    JavaStandIn::setFinds([](const JavaCall&) { return true; });
    JavaStandIn::setListener(nullptr);
    const std::string payer = game->myMaster->uid;
    openShop(1);
    tap(firstGoods);
    const std::string first = game->openOrder;
    ASSERT_FALSE(first.empty());
    play(24);
    tap(firstGoods);  // he has waited long enough
    EXPECT_TRUE(isShown(translated("The last payment is still under way.")));
    EXPECT_EQ(game->openOrder, first);
    play(3);
    tap("bnt_FH");
    play(1);
    EXPECT_EQ(stage(), Stage::Hub);

    SceneManager::getInctanse()->RunScece(Stage::Login);
    logInAs({R"({"lv":20,"diamond":100})"});
    open(Stage::Hub);
    ThirdSdkMgr::getInstance()->PayBack("success", "", first);
    play(1);
    EXPECT_EQ(game->myMaster->diamond, 100);
    expectBothSidesAgree();

    SceneManager::getInctanse()->RunScece(Stage::Login);
    game->myMaster->uid = payer;
    logIn();
    for (int visit = 0; visit < 2; ++visit) {
        open(Stage::Hub);
        EXPECT_EQ(game->myMaster->diamond, 220);
        EXPECT_EQ(isShown(textOf("key567")), visit == 0) << "he is told once";
        if (visit == 0) tap("OK");
        openShop(1);
    }
    tap(firstGoods);
    EXPECT_FALSE(game->openOrder.empty()) << "the shelf is open again";
    expectBothSidesAgree();
}

// A guest's uid is his only key: whoever reads it has his account.
TEST_F(EventsTest, NobodyOutsideTheGameIsToldAPlayersKey) {
    std::string told;
    JavaStandIn::setFinds([](const JavaCall&) { return true; });
    JavaStandIn::setListener([&told](const JavaCall& call) {
        for (const JavaValue& value : call.values) {
            if (const auto* text = std::get_if<std::string>(&value)) told += *text + '\n';
        }
    });
    logIn();
    openShop(1);
    tap(secondGoods);
    EXPECT_NE(told.find(game->openOrder), std::string::npos);
    for (const char* chosen : {"lamp_300", "30.00"})
        EXPECT_NE(told.find(chosen), std::string::npos) << chosen;
    EXPECT_EQ(told.find(game->myMaster->uid), std::string::npos) << told;
}

// The report of a payment may never arrive, its answer may not, or the server has no time for it. Whoever got
// nothing comes back later or taps the same goods again.
TEST_F(EventsTest, APaymentOutlivesALostLine) {
    const std::function<void()> comeBack = [this] {
        SceneManager::getInctanse()->RunScece(Stage::Login);  // he gives up on it
        play(0.5f);
        logIn();
        open(Stage::Hub);
        play(1);
    };
    const std::function<void()> tapAgain = [] {
        tap("OK");
        play(1);
        tap(firstGoods);
        play(2);
    };
    for (const auto& [fault, goOn] :
         {std::pair(R"({"do":"refuse"})", comeBack), {R"({"do":"lose"})", comeBack}, {refusal, tapAgain}}) {
        SCOPED_TRACE(fault);
        logInAs({R"({"lv":20,"diamond":100})"});
        usePayment("success");
        openShop(1);
        tap(firstGoods);
        const std::string order = game->openOrder;
        ASSERT_FALSE(order.empty());
        spoil("api/shop/shopping", fault);
        play(2);
        EXPECT_EQ(game->myMaster->diamond, 100);
        goOn();
        EXPECT_EQ(game->myMaster->diamond, 220);
        expectBothSidesAgree();
        EXPECT_EQ(KeptRequests::payments().back().state, Payment::Granted);
        EXPECT_EQ(KeptRequests::payments().back().order, order) << "he has paid once";
    }
}

TEST_F(EventsTest, SevenDaysOfGiftsWaitForWhoMissesOne) {
    for (int gift = 1; gift <= 8; ++gift) {
        SCOPED_TRACE(gift);
        open(Stage::Activities);
        EXPECT_EQ(game->signValue.nowSignDay, gift == 8 ? 1 : gift);
        ASSERT_TRUE(isShown("btn_LQ"));
        const Belongings before = ownedHere();
        tap("btn_LQ");
        play(0.5f);
        expectToldOfGain(before);
        expectBothSidesAgree();
        closeAward();
        EXPECT_FALSE(isShown("btn_LQ"));
        comeBackTomorrow();
        if (gift == 3) comeBackTomorrow();  // a day off: the next gift is still there
    }
}

TEST_F(EventsTest, WhoPlaysPastMidnightHasHisNextAwards) {
    open(Stage::Activities);
    for (int yesterdays : {0, 1, 2}) {  // at the page itself, and after a while elsewhere
        SCOPED_TRACE(yesterdays);
        tap("btn_KZH");
        const int signedDay = game->signValue.nowSignDay, gift = game->newServerGift.giftIndex;
        tap("btn_LQ");
        closeAward();
        EXPECT_FALSE(game->signValue.canSignToday);
        tap("btn_YY");
        tap("btn_LQ");
        closeAward();
        control("clock", format(R"({"add":%d})", day));
        game->serverTimeOffset += day;
        if (yesterdays > 0) open(Stage::Activities);
        play(1.1f);
        EXPECT_TRUE(game->signValue.canSignToday);
        EXPECT_EQ(game->signValue.nowSignDay, signedDay + 1);
        EXPECT_EQ(game->newServerGift.giftIndex, gift + 1);
    }
    expectBothSidesAgree();
}

TEST_F(EventsTest, WhatASinglePanelSaysLiesOverTheWholeScreen) {
    open(Stage::Activities);
    tap("btn_LQ");
    play(0.7f);
    tap("btn_YY");  // the menu lies under the award: the tap closes it
    play(0.5f);
    EXPECT_FALSE(isShown("btn_GM"));
    EXPECT_TRUE(isShown("Text_CZSJ")) << "still the calendar";

    open(Stage::Profile);
    tap("bnt_SYCZ");
    play(0.3f);
    Node* words = shown(textOf("key524"));
    ASSERT_TRUE(words);
    const Size size = words->getContentSize();
    EXPECT_NEAR(words->convertToWorldSpace({size.width / 2, 0}).x, 667, 1);
}

TEST_F(EventsTest, TheGiftsOfTheFirstDaysComeOneADay) {
    for (int gift = 1; gift <= 6; ++gift) {
        SCOPED_TRACE(gift);
        open(Stage::Activities);
        tap("btn_YY");
        play(0.5f);
        claimWhatIsPromised();
        expectBothSidesAgree();
        closeAward();
        EXPECT_FALSE(isShown("btn_LQ"));
        comeBackTomorrow();
    }
    open(Stage::Activities);
    tap("btn_YY");
    tap("btn_LQ");
    closeAward();
    for (int midnights = 0; midnights < 2; ++midnights) {  // of the last day, at the open page
        control("clock", format(R"({"add":%d})", day));
        game->serverTimeOffset += day;
        play(1.1f);
        EXPECT_TRUE(isShown("Image_YJLQ"));
        EXPECT_FALSE(isShown("btn_LQ") || isShown("Text_SJ"));
    }
    logIn();
    EXPECT_TRUE(game->newServerGift.days.empty());
}

TEST_F(EventsTest, MidnightBringsOtherTasksAndTheCapitalsNextAward) {
    change(R"({"capital_city":"0","buy_stamina_cnt":2,"stamina":5})");
    logIn();
    game->capitalAwardPending = false;
    requests->send_taskInfo();
    play(1);
    const RefPtr<TaskInfo> ofYesterday = game->dailyTaskList.front();
    control("clock", format(R"({"add":%d})", day));
    game->serverTimeOffset += day;
    play(2);
    EXPECT_EQ(stage(), Stage::Tasks);
    EXPECT_NE(game->dailyTaskList.front(), ofYesterday.get());
    EXPECT_TRUE(isShown(format("%d/%d", game->myMaster->maxStamina, game->myMaster->maxStamina)));
    EXPECT_EQ(game->staminaPricesLeft().size(), game->buyStaminaCostDiamond.size());
    EXPECT_TRUE(game->capitalAwardPending);
}

TEST_F(EventsTest, TheOpenShopCountsAnewFromMidnight) {
    logInAs({R"({"lv":20,"diamond":300})"});
    openShop(2);
    const Vec2 jarOfSouls = thirdGoods;
    tap(jarOfSouls + Vec2(0, 300));
    EXPECT_TRUE(isShown("They hum a little at night.")) << "the picture tells what is inside";
    tap("OK");
    play(0.5f);
    for (const char* left : {"4/5", "3/5", "2/5", "1/5", "0/5"}) {
        const Belongings before = ownedHere();
        tap(jarOfSouls);
        expectToldOfGain(before);
        closeAward();
        EXPECT_TRUE(isShown(left));
    }
    tap(jarOfSouls);
    play(0.5f);
    EXPECT_TRUE(isShown("This is sold out for today. Come back tomorrow!")) << "no diamonds would help";
    tap("OK");
    control("clock", format(R"({"add":%d})", day));
    game->serverTimeOffset += day;
    play(1.5f);
    EXPECT_TRUE(isShown("5/5"));
}

TEST_F(EventsTest, DrawnCardsEarnTheirAwardOnce) {
    openDrawAwards(30);
    const int coins = game->myMaster->coin;
    for (int gold : {0, 300}) {  // the lower one first: a diamond pack
        claimWhatIsPromised();
        EXPECT_EQ(game->allItems.gachaDiamondItem, 1);
        EXPECT_EQ(game->myMaster->coin, coins + gold);
        closeAward();
    }
    EXPECT_FALSE(isShown("btn_LQ"));
    EXPECT_TRUE(isShown("30/60"));
    tap("btn_QW");
    play(1);
    EXPECT_EQ(stage(), Stage::CardDraw);
}

TEST_F(EventsTest, AnEventThatIsOverMakesRoomForTheNext) {
    openDrawAwards();
    control("clock", format(R"({"add":%d})", 20 * day));
    game->serverTimeOffset += 20 * day;
    tap("btn_LQ");
    play(0.5f);
    EXPECT_TRUE(isShown("This event is over. Your rewards are in your mail."));
    tap("OK");
    play(1.5f);
    EXPECT_FALSE(isShown("btn_LQ"));
    EXPECT_TRUE(isShown("0/9")) << "the next one has begun";
    EXPECT_FALSE(isShown("0s"));
}

TEST_F(EventsTest, ARefusedClaimCanBeTriedAgain) {
    open(Stage::Activities);
    spoil("api/activity/get_sign_award", refusal);
    tap("btn_LQ");
    play(0.5f);
    tap("OK");
    play(1.5f);
    const int coins = game->myMaster->coin;
    tap("btn_LQ");
    play(0.5f);
    EXPECT_EQ(game->myMaster->coin, coins + 500);
}

TEST_F(EventsTest, AFinishedTaskIsClaimedAndAnOpenOneLeadsToItsPlace) {
    requests->send_taskInfo();
    play(1);
    ASSERT_EQ(stage(), Stage::Tasks);
    const Belongings before = ownedHere();
    tap("btn_LQ");  // the level
    play(0.5f);
    EXPECT_NE(ownedHere(), before);
    expectBothSidesAgree();

    struct Case {
        const char* taskId;
        int stage;
    };
    const Case cases[] = {{"F00", Stage::ConquestMap}, {"G", Stage::ArenaDraft}, {"H", Stage::ArenaDraft},
                          {"I", Stage::TeamFormation}, {"K", Stage::CityWar},    {"b", Stage::CityWar},
                          {"c", Stage::TeamFormation}, {"A", Stage::Tasks},      {"F99", Stage::Tasks},
                          {"", Stage::Tasks}};
    change(R"({"cities":{"0":{"status":1,"cur_conquer":1}},"capital_city":"0"})");
    logIn();
    for (const Case& one : cases) {
        SCOPED_TRACE(one.taskId);
        auto* task = handOut(new TaskInfo);
        task->taskId = one.taskId;
        game->taskList = {};
        game->taskList.pushBack(handOut(new TaskInfo));  // another one stands above it
        game->taskList.pushBack(task);
        game->arenaSubMode = ArenaOpponent::Player;  // where he was last
        open(Stage::Tasks);
        tap("btn_QW");
        play(2);
        EXPECT_EQ(stage(), one.stage);
        EXPECT_EQ(game->arenaSubMode == ArenaOpponent::Computer, one.stage == Stage::ArenaDraft);
        EXPECT_EQ(game->arenaSubMode == 0, one.stage == Stage::TeamFormation) << "the ladder";
    }
}

TEST_F(EventsTest, EachKindOfTaskPaysOnceItIsDone) {
    change(
        R"({"capital_city":"0","counts":{"arena_won":1,"duel_won":1,"war_won":1},"cities":{"0":{"status":2,"cur_conquer":9}},
               "cards":{"1_card":{"num":1},"2_card":{"num":1},"3_card":{"num":1},"5_card":{"num":1},
                        "6_card":{"num":1},"9_card":{"num":1}}})");
    requests->send_taskInfo();
    play(1);
    std::set<std::string> claimed;
    for (int i = 0; i < 20 && game->taskList.front()->completed; ++i) {
        const bool isSecond = game->taskList.size() > 1 && game->taskList[1]->completed;
        const std::string task = game->taskList[isSecond]->taskId;
        claimed.insert(task);
        const Belongings before = ownedHere();
        const std::string promised = promisedBeside(game->taskList[isSecond]->title);
        tap(isSecond ? secondClaim : firstClaim);
        play(0.5f);
        EXPECT_EQ(textOf(shown("Text_JL0")), promised);
        EXPECT_TRUE(ownedHere() != before || task == "Kwin") << "war tokens are counted in the war";
        if (!task.ends_with("win")) expectToldOfGain(before);
        expectBothSidesAgree();
        closeAward();
    }
    EXPECT_EQ(claimed, (std::set<std::string>{"Acard", "Alv", "F00s", "Gwin", "Iwin", "Kwin"}));
}

TEST_F(EventsTest, ATaskOfTheDayIsExchangedOnce) {
    change(R"({"dailyTasks":[{"task":1,"canRefresh":true},{"task":0,"canRefresh":true}]})");
    requests->send_taskInfo();
    play(1);
    tap("btn_MRRW");
    play(0.5f);
    for (int place : {1, 0}) {
        const std::string before = game->dailyTaskList[place]->taskId;
        tap("btn_SXRW");  // the lowest one
        play(0.5f);
        EXPECT_NE(game->dailyTaskList[place]->taskId, before);
    }
    EXPECT_FALSE(isShown("btn_SXRW"));
}

TEST_F(EventsTest, ElementPointsAreNeverMadeOrLost) {
    change(R"({"nature":[3,0,0,0,0,0],"nature_remain":2,"items":{"elementrefresh_item":1}})");
    logIn();
    auto points = [this] {
        std::string text;
        for (int owned : game->myMaster->nature) text += std::to_string(owned) + " ";
        return text + "+" + std::to_string(game->myMaster->natureRemain);
    };
    open(Stage::Profile);
    tap("btn_YSL");
    play(1.5f);
    EXPECT_EQ(points(), "3 0 0 0 0 1 +1");

    tap("bnt_SYCZ");  // all of them anew, and away in the middle of it
    play(0.5f);
    tap("btn_J");
    EXPECT_TRUE(isShown("bnt_QD"));
    SceneManager::getInctanse()->RunScece(Stage::Hub);
    play(0.5f);
    EXPECT_EQ(points(), "3 0 0 0 0 1 +1");

    open(Stage::Profile);
    tap("bnt_SYCZ");
    play(0.5f);
    tap("btn_J");
    tap("bnt_QD");
    play(1.5f);
    EXPECT_EQ(points(), "0 0 0 0 0 1 +4");
    EXPECT_EQ(game->allItems.elementRefreshItem, 0);
    tap("bnt_SYCZ");
    play(0.5f);
    EXPECT_TRUE(isShown(textOf("key525"))) << "it takes one each time";
    expectBothSidesAgree();
}

TEST_F(EventsTest, TheLeaderboardKnowsTheFirstTheLastAndWhoHasNotFought) {
    for (const char* points : {"40", "30", "20"})
        logInAs({format(R"({"name":"Rival %s","lv":20,"ladder":{"points":%s,"duels":1}})", points, points)});
    for (const auto& [ladder, rank] : {std::pair(R"({"points":50,"duels":1})", 1),
                                       {R"({"points":10,"duels":1})", 5},
                                       {R"({"points":0,"duels":0})", 0}}) {
        SCOPED_TRACE(ladder);
        logInAs({R"({"lv":20,"ladder":)" + std::string(ladder) + "}"});
        requests->send_checkPvp();
        play(1.5f);
        tap("btn_PHB");
        play(1);
        EXPECT_EQ(game->selfRank, rank);
        EXPECT_EQ(isShown("Text_PMDJ"), rank > 3) << "the first three have medals";
        EXPECT_EQ(isShown(textOf("key50")), rank == 0);
        EXPECT_TRUE(isShown("Rival 20"));
        tap("btn_FH");
        play(1);
        EXPECT_FALSE(isShown("Rival 20"));
    }
}

}  // namespace
