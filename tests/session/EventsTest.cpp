#include <algorithm>
#include <cstdlib>
#include <functional>
#include <set>
#include <utility>

#include "NetWork/KeptPayments.h"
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

// Daily awards, tasks and the shop, connected to a real server.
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
        tap(drawsTab);
        play(0.5f);
    }
    // The award on screen must be something that the player has received since `before`.
    static void expectShownAward(Belongings before) {
        std::set<int> gains;
        for (const auto& [what, amount] : ownedHere()) gains.insert(amount - before[what]);
        const int shownAmount = std::atoi(textOf(shown(awardText)).c_str());
        EXPECT_TRUE(shownAmount > 0 && gains.contains(shownAmount)) << shownAmount;
    }
    // Returns the amount of the last award in the row of this button or title.
    static std::string promisedBeside(const std::string& nameOrText) {
        Node* row = shown(nameOrText)->getParent();
        for (const char* amount : {"Text_JL3", "Text_JL2", "Text_JL1"}) {
            if (Node* last = findShown(row, amount)) return textOf(last);
        }
        return textOf(findShown(row, awardText));
    }
    static void claimPromisedAward() {
        const Belongings before = ownedHere();
        const std::string promised = promisedBeside(claimButton);
        tap(claimButton);
        play(0.5f);
        EXPECT_EQ(textOf(shown(awardText)), promised);
        expectShownAward(before);
    }
    static void closeAward() {
        play(0.7f);
        tap(closeGiftButton);
        play(0.5f);
    }
};

TEST_F(EventsTest, GoodsCostExactlyTheirPrice) {
    for (auto [diamonds, isBought] : {std::pair(39, false), {40, true}}) {  // a gold pack costs 40
        logInAs({"{\"lv\":20,\"diamond\":" + std::to_string(diamonds) + "}"});
        openShop(2);
        const int before = game->allItems.gachaCoinItem;
        tap(firstGoods);
        EXPECT_EQ(isShown("You need more diamonds."), !isBought);
        play(1);
        EXPECT_EQ(game->allItems.gachaCoinItem - before, isBought ? 1 : 0);
        EXPECT_EQ(game->myMaster->diamond, isBought ? 0 : diamonds);
        expectBothSidesAgree();
    }
}

TEST_F(EventsTest, ABargainShowsItsOldPrice) {
    openShop(3);
    for (const char* price : {"45", "90"}) EXPECT_TRUE(isShown(price)) << price;
}

TEST_F(EventsTest, ABargainContainsTheListedGoodsAndIsSoldOnce) {
    logInAs({R"({"lv":20,"diamond":165})"});
    openShop(3);
    EXPECT_TRUE(isShown("2 gold packs, 200 hero souls and 1000 gold. The wick is free."));
    for (const Vec2 goods : {secondGoods, thirdGoods}) {
        const Belongings before = ownedHere();
        tap(goods);
        expectShownAward(before);
        closeAward();
    }
    EXPECT_EQ(game->myMaster->diamond, 0);
    tap(thirdGoods);
    play(0.5f);
    EXPECT_TRUE(isShown("This is sold out for you.")) << "The message must not ask for diamonds.";
    expectBothSidesAgree();
}

TEST_F(EventsTest, TwoFingersBuyOnlyOneThing) {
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

TEST_F(EventsTest, DiamondsComeOnlyAfterASuccessfulPayment) {
    struct Case {
        const char *payment, *what;
        int diamonds;
    };
    constexpr int diamondsOfFirstPurchase = 60 + 60;  // the first purchase of each kind pays twice as much
    for (const Case& one : {Case{"", "no payment service", 0},
                            {"fail", "refused", 0},
                            {"success", "paid", diamondsOfFirstPurchase}}) {
        SCOPED_TRACE(one.what);
        usePayment(one.payment);
        open(Stage::Activities);
        EXPECT_EQ(isShown(firstPurchaseTab), *one.payment != '\0') << "the offer for a first purchase";
        openShop(1);
        tap(firstGoods);
        EXPECT_EQ(isShown("Diamonds are not sold in this version.\nTasks, events and the war bring some."),
                  !*one.payment);
        tap(firstGoods);  // a second tap during the payment
        play(2);
        EXPECT_EQ(game->myMaster->diamond, 100 + one.diamonds);
        expectBothSidesAgree();
        if (one.diamonds > 0) {
            closeAward();
            tap(firstGoods);  // another purchase within the same second
            play(2);
            EXPECT_EQ(game->myMaster->diamond, 160 + one.diamonds);
            closeAward();
            tap(secondGoods);
            play(2);
            EXPECT_EQ(game->myMaster->diamond, 760 + one.diamonds) << "300 diamonds, twice the first time";
            EXPECT_EQ(textOf(shown(awardText)), "300");
            closeAward();
        }
        tap(barBackButton);  // no box covers the shop any more
        play(1);
        EXPECT_EQ(stage(), Stage::Hub);
    }
}

// A payment completes late, when another player is using the phone.
TEST_F(EventsTest, ALatePaymentWaitsForItsPlayer) {
    JavaStandIn::setMethodExists([](const JavaCall&) { return true; });
    JavaStandIn::setListener(nullptr);
    const std::string payer = game->myMaster->uid;
    openShop(1);
    tap(firstGoods);
    const std::string order = game->openOrder;
    ASSERT_FALSE(order.empty());
    play(24);
    tap(firstGoods);
    EXPECT_TRUE(isShown(translated("The last payment is still under way.")));
    EXPECT_EQ(game->openOrder, order);
    play(3);
    tap(barBackButton);
    play(1);
    EXPECT_EQ(stage(), Stage::Hub);

    SceneManager::getInctanse()->RunScece(Stage::Login);
    logInAs({R"({"lv":20,"diamond":100})"});
    open(Stage::Hub);
    ThirdSdkMgr::getInstance()->PayBack("success", "", order);
    play(1);
    EXPECT_EQ(game->myMaster->diamond, 100);
    expectBothSidesAgree();

    SceneManager::getInctanse()->RunScece(Stage::Login);
    game->myMaster->uid = payer;
    logIn();
    for (int visit = 0; visit < 2; ++visit) {
        open(Stage::Hub);
        EXPECT_EQ(game->myMaster->diamond, 220);
        EXPECT_EQ(isShown("Rewards"), visit == 0) << "The message appears once.";
        if (visit == 0) tap("OK");
        openShop(1);
    }
    tap(firstGoods);
    EXPECT_FALSE(game->openOrder.empty()) << "The shop accepts new payments again.";
    expectBothSidesAgree();
}

// A guest's uid works like a password, so payment services and statistics must not receive it.
TEST_F(EventsTest, OtherServicesNeverReceiveTheUid) {
    std::string sent;
    JavaStandIn::setMethodExists([](const JavaCall&) { return true; });
    JavaStandIn::setListener([&sent](const JavaCall& call) {
        for (const JavaValue& value : call.values) {
            if (const auto* text = std::get_if<std::string>(&value)) sent += *text + '\n';
        }
    });
    logIn();
    openShop(1);
    tap(secondGoods);
    EXPECT_NE(sent.find(game->openOrder), std::string::npos);
    for (const char* detail : {"lamp_300", "30.00"})
        EXPECT_NE(sent.find(detail), std::string::npos) << detail;
    EXPECT_EQ(sent.find(game->myMaster->uid), std::string::npos) << sent;
}

// The report of a payment is lost, its reply is lost, or the server refuses it. The player gets the diamonds
// after the next login, or by tapping the same goods again.
TEST_F(EventsTest, APaymentSurvivesAFailedReport) {
    const std::function<void()> logInAgain = [this] {
        SceneManager::getInctanse()->RunScece(Stage::Login);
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
    for (const auto& [fault, recover] :
         {std::pair(R"({"do":"refuse"})", logInAgain), {loseReply, logInAgain}, {refusal, tapAgain}}) {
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
        recover();
        EXPECT_EQ(game->myMaster->diamond, 220);
        expectBothSidesAgree();
        EXPECT_EQ(KeptPayments::all().back().state, Payment::Granted);
        EXPECT_EQ(KeptPayments::all().back().order, order) << "The player has paid only once.";
    }
}

TEST_F(EventsTest, NoCalendarGiftIsLostAfterAMissedDay) {
    for (int gift = 1; gift <= 8; ++gift) {
        SCOPED_TRACE(gift);
        open(Stage::Activities);
        EXPECT_EQ(game->signValue.nowSignDay, gift == 8 ? 1 : gift);
        ASSERT_TRUE(isShown(claimButton));
        const Belongings before = ownedHere();
        tap(claimButton);
        play(0.5f);
        expectShownAward(before);
        expectBothSidesAgree();
        closeAward();
        EXPECT_FALSE(isShown(claimButton));
        comeBackTomorrow();
        if (gift == 3) comeBackTomorrow();  // a day without a claim
    }
}

TEST_F(EventsTest, NewAwardsAppearAtMidnight) {
    open(Stage::Activities);
    for (int night : {0, 1, 2}) {
        SCOPED_TRACE(night);
        tap(signInTab);
        const int signedDay = game->signValue.nowSignDay, gift = game->newServerGift.giftIndex;
        tap(claimButton);
        closeAward();
        EXPECT_FALSE(game->signValue.canSignToday);
        tap(giftsTab);
        tap(claimButton);
        closeAward();
        control("clock", format(R"({"add":%d})", day));
        game->serverTimeOffset += day;
        if (night > 0) open(Stage::Activities);  // in the first night, the page stays open
        play(1.1f);
        EXPECT_TRUE(game->signValue.canSignToday);
        EXPECT_EQ(game->signValue.nowSignDay, signedDay + 1);
        EXPECT_EQ(game->newServerGift.giftIndex, gift + 1);
    }
    expectBothSidesAgree();
}

TEST_F(EventsTest, PanelMessagesCoverTheWholeScreen) {
    open(Stage::Activities);
    tap(claimButton);
    play(0.7f);
    tap(giftsTab);  // the award covers this button, so the tap closes the award
    play(0.5f);
    EXPECT_FALSE(isShown(closeGiftButton));
    EXPECT_TRUE(isShown(calendarText)) << "The calendar is still open.";

    open(Stage::Profile);
    tap(reassignButton);
    play(0.3f);
    Node* message = shown("You have no element points to move yet.");
    ASSERT_TRUE(message);
    const Size size = message->getContentSize();
    EXPECT_NEAR(message->convertToWorldSpace({size.width / 2, 0}).x, 667, 1);
}

TEST_F(EventsTest, NewPlayersGetOneGiftADay) {
    for (int gift = 1; gift <= 6; ++gift) {
        SCOPED_TRACE(gift);
        open(Stage::Activities);
        tap(giftsTab);
        play(0.5f);
        claimPromisedAward();
        expectBothSidesAgree();
        closeAward();
        EXPECT_FALSE(isShown(claimButton));
        comeBackTomorrow();
    }
    open(Stage::Activities);
    tap(giftsTab);
    tap(claimButton);
    closeAward();
    for (int nights = 0; nights < 2; ++nights) {  // after the last gift, while the page is open
        control("clock", format(R"({"add":%d})", day));
        game->serverTimeOffset += day;
        play(1.1f);
        EXPECT_TRUE(isShown(giftsFinishedSign));
        EXPECT_FALSE(isShown(claimButton) || isShown(nextGiftText));
    }
    logIn();
    EXPECT_TRUE(game->newServerGift.days.empty());
}

TEST_F(EventsTest, MidnightRenewsTasksStaminaAndTheCapitalsAward) {
    change(R"({"capital_city":"0","buy_stamina_cnt":2,"stamina":5})");
    logIn();
    game->capitalAwardPending = false;
    requests->send_taskInfo();
    play(1);
    const RefPtr<TaskInfo> oldTask = game->dailyTaskList.front();
    control("clock", format(R"({"add":%d})", day));
    game->serverTimeOffset += day;
    play(2);
    EXPECT_EQ(stage(), Stage::Tasks);
    EXPECT_NE(game->dailyTaskList.front(), oldTask.get());
    EXPECT_TRUE(isShown(format("%d/%d", game->myMaster->maxStamina, game->myMaster->maxStamina)));
    EXPECT_EQ(game->staminaPricesLeft().size(), game->buyStaminaCostDiamond.size());
    EXPECT_TRUE(game->capitalAwardPending);
}

TEST_F(EventsTest, TheShopsDailyLimitsResetAtMidnight) {
    logInAs({R"({"lv":20,"diamond":300})"});
    openShop(2);
    const Vec2 jarOfSouls = thirdGoods;
    tap(jarOfSouls + Vec2(0, 300));
    EXPECT_TRUE(isShown("They hum a little at night.")) << "Tapping the picture describes the goods.";
    tap("OK");
    play(0.5f);
    for (const char* left : {"4/5", "3/5", "2/5", "1/5", "0/5"}) {
        const Belongings before = ownedHere();
        tap(jarOfSouls);
        expectShownAward(before);
        closeAward();
        EXPECT_TRUE(isShown(left));
    }
    tap(jarOfSouls);
    play(0.5f);
    EXPECT_TRUE(isShown("This is sold out for today. Come back tomorrow!"));
    tap("OK");
    control("clock", format(R"({"add":%d})", day));
    game->serverTimeOffset += day;
    play(1.5f);
    EXPECT_TRUE(isShown("5/5"));
}

TEST_F(EventsTest, EachAwardForDrawnCardsIsPaidOnce) {
    openDrawAwards(30);
    const int coins = game->myMaster->coin;
    for (int gold : {0, 300}) {  // the first award is a diamond pack, the second one is gold
        claimPromisedAward();
        EXPECT_EQ(game->allItems.gachaDiamondItem, 1);
        EXPECT_EQ(game->myMaster->coin, coins + gold);
        closeAward();
    }
    EXPECT_FALSE(isShown(claimButton));
    EXPECT_TRUE(isShown("30/60"));
    tap(goButton);
    play(1);
    EXPECT_EQ(stage(), Stage::CardDraw);
}

TEST_F(EventsTest, ANewEventReplacesAFinishedOne) {
    openDrawAwards();
    control("clock", format(R"({"add":%d})", 20 * day));
    game->serverTimeOffset += 20 * day;
    tap(claimButton);
    play(0.5f);
    EXPECT_TRUE(isShown("This event is over. Your rewards are in your mail."));
    tap("OK");
    play(1.5f);
    EXPECT_FALSE(isShown(claimButton));
    EXPECT_TRUE(isShown("0/9")) << "The next event has begun.";
    EXPECT_FALSE(isShown("0s"));
}

TEST_F(EventsTest, AClaimCanBeRetriedAfterARefusal) {
    open(Stage::Activities);
    spoil("api/activity/get_sign_award", refusal);
    tap(claimButton);
    play(0.5f);
    tap("OK");
    play(1.5f);
    const int coins = game->myMaster->coin;
    tap(claimButton);
    play(0.5f);
    EXPECT_EQ(game->myMaster->coin, coins + 500);
}

TEST_F(EventsTest, AnUnfinishedTaskOpensItsScreen) {
    requests->send_taskInfo();
    play(1);
    ASSERT_EQ(stage(), Stage::Tasks);
    const Belongings before = ownedHere();
    tap(claimButton);  // claims the finished task for the player's level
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
        auto* task = autoreleased(new TaskInfo);
        task->taskId = one.taskId;
        game->taskList = {};
        game->taskList.pushBack(autoreleased(new TaskInfo));  // another task above it
        game->taskList.pushBack(task);
        game->arenaSubMode = ArenaOpponent::Player;  // left over from an earlier visit to the arena
        open(Stage::Tasks);
        tap(goButton);
        play(2);
        EXPECT_EQ(stage(), one.stage);
        EXPECT_EQ(game->arenaSubMode == ArenaOpponent::Computer, one.stage == Stage::ArenaDraft);
        EXPECT_EQ(game->arenaSubMode == 0, one.stage == Stage::TeamFormation) << "the ladder";
    }
}

TEST_F(EventsTest, EachTypeOfTaskPaysThePromisedAward) {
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
        EXPECT_EQ(textOf(shown(awardText)), promised);
        EXPECT_TRUE(ownedHere() != before || task == "Kwin") << "War tokens are not part of `ownedHere`.";
        if (!task.ends_with("win")) expectShownAward(before);
        expectBothSidesAgree();
        closeAward();
    }
    EXPECT_EQ(claimed, (std::set<std::string>{"Acard", "Alv", "F00s", "Gwin", "Iwin", "Kwin"}));
}

TEST_F(EventsTest, EachDailyTaskCanBeReplacedOnce) {
    change(R"({"dailyTasks":[{"task":1,"canRefresh":true},{"task":0,"canRefresh":true}]})");
    requests->send_taskInfo();
    play(1);
    tap(dailyTab);
    play(0.5f);
    for (int place : {1, 0}) {
        const std::string before = game->dailyTaskList[place]->taskId;
        tap(replaceTaskButton);  // the button of the lowest task
        play(0.5f);
        EXPECT_NE(game->dailyTaskList[place]->taskId, before);
    }
    EXPECT_FALSE(isShown(replaceTaskButton));
}

TEST_F(EventsTest, ReassigningElementPointsKeepsTheirSum) {
    change(R"({"nature":[3,0,0,0,0,0],"nature_remain":2,"items":{"elementrefresh_item":1}})");
    logIn();
    auto points = [this] {
        std::string text;
        for (int owned : game->myMaster->nature) text += std::to_string(owned) + " ";
        return text + "+" + std::to_string(game->myMaster->natureRemain);
    };
    open(Stage::Profile);
    tap(addPointButton);
    play(1.5f);
    EXPECT_EQ(points(), "3 0 0 0 0 1 +1");

    tap(reassignButton);  // starts to reassign the points, then leaves without saving
    play(0.5f);
    tap(plusButton);
    EXPECT_TRUE(isShown(savePointsButton));
    SceneManager::getInctanse()->RunScece(Stage::Hub);
    play(0.5f);
    EXPECT_EQ(points(), "3 0 0 0 0 1 +1");

    open(Stage::Profile);
    tap(reassignButton);
    play(0.5f);
    tap(plusButton);
    tap(savePointsButton);
    play(1.5f);
    EXPECT_EQ(points(), "0 0 0 0 0 1 +4");
    EXPECT_EQ(game->allItems.elementRefreshItem, 0);
    tap(reassignButton);
    play(0.5f);
    EXPECT_TRUE(isShown("You need element powder.")) << "Each change costs an item.";
    expectBothSidesAgree();
}

TEST_F(EventsTest, TheLeaderboardShowsThePlayersRank) {
    for (const char* points : {"40", "30", "20"})
        logInAs({format(R"({"name":"Rival %s","lv":20,"ladder":{"points":%s,"duels":1}})", points, points)});
    for (const auto& [ladder, rank] : {std::pair(R"({"points":50,"duels":1})", 1),
                                       {R"({"points":10,"duels":1})", 5},
                                       {R"({"points":0,"duels":0})", 0}}) {
        SCOPED_TRACE(ladder);
        logInAs({R"({"lv":20,"ladder":)" + std::string(ladder) + "}"});
        requests->send_checkPvp();
        play(1.5f);
        tap(rankingButton);
        play(1);
        EXPECT_EQ(game->selfRank, rank);
        EXPECT_EQ(isShown(rankText), rank > 3) << "The first three have medals instead of a number.";
        EXPECT_EQ(isShown("Unranked"), rank == 0);
        EXPECT_TRUE(isShown("Rival 20"));
        tap(backButton);
        play(1);
        EXPECT_FALSE(isShown("Rival 20"));
    }
}

}  // namespace
