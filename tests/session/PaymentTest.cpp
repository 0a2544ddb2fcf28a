// Buying diamonds with real money. The phone's payment service answers late, or the report to the game's
// server fails. The player must get the diamonds exactly once.
#include <functional>

#include "AwardFixture.h"
#include "NetWork/KeptPayments.h"
#include "Parse/GameRecords.h"
#include "Platform/ThirdSdkMgr.h"
#include "Tools/MultiLanguageTools.h"
#include "engine/base/Format.h"
#include "engine/java/JavaMethod.h"
#include "host/Payment.h"

namespace {

// These are places on the screen, so they fit only the present layout of the shop's diamond tab.
constexpr Vec2 sixtyDiamonds{325, 67}, threeHundredDiamonds{675, 67};
// Most tests compare with this number without setting it, so it has to equal what the fixture's
// player owns at the start.
constexpr int diamondsAtStart = 100;
// The first purchase of each kind brings twice as many diamonds.
constexpr int diamondsOfFirstPurchase = 2 * 60;
constexpr const char* noService = "";

class PaymentTest : public AwardFixture {
protected:
    // The payment service outlives this object, so it is reset here. Otherwise the next test would
    // inherit the last choice.
    ~PaymentTest() override { usePayment(noService); }

    int diamonds() const { return game->myMaster->diamond; }
    // The result arrives some time after the tap, so check the diamonds only after this call.
    static void awaitPayment() {
        constexpr float secondsUntilResult = 2;
        play(secondsUntilResult);
    }

    // Payments start, but no result arrives.
    static void usePaymentWithoutResult() {
        // Every Java method seems to exist, so the game starts the payment, but without a listener
        // nobody answers it.
        JavaStandIn::setMethodExists([](const JavaCall&) { return true; });
        JavaStandIn::setListener(nullptr);
    }
    void returnToLogin() { open(Stage::Login); }
    // The login uses the uid in game->myMaster, so set that first to return as a certain player.
    void logInAndOpenHub() {
        logInAgain();
        open(Stage::Hub);
    }
};

TEST_F(PaymentTest, TheBoughtDiamondsAreShown) {
    usePayment("success");
    openShop(ShopTab::Diamonds);
    tap(threeHundredDiamonds);
    awaitPayment();
    // The box names the 300 diamonds that were ordered, although a first purchase adds 600 to the
    // account.
    EXPECT_EQ(textIn(awardText), "300") << "without the bonus for the first purchase";
}

TEST_F(PaymentTest, DiamondsAreNotSoldWithoutAPaymentService) {
    usePayment(noService);
    open(Stage::Activities);
    EXPECT_FALSE(isShown(firstPurchaseTab)) << "the offer for a first purchase";
    openShop(ShopTab::Diamonds);
    tapAndWait(sixtyDiamonds);
    EXPECT_TRUE(isShown("Diamonds are not sold in this version.\nTasks, events and the war bring some."));
    EXPECT_EQ(diamonds(), diamondsAtStart);
}

TEST_F(PaymentTest, AFailedPaymentChangesNothing) {
    usePayment("fail");
    open(Stage::Activities);
    EXPECT_TRUE(isShown(firstPurchaseTab));
    openShop(ShopTab::Diamonds);
    tap(sixtyDiamonds);
    awaitPayment();
    EXPECT_EQ(diamonds(), diamondsAtStart);
    tapAndWait(barBackButton);
    // The back button can be reached only if the box that covers the shop during a payment has
    // gone.
    EXPECT_EQ(stage(), Stage::Hub) << "No box covers the shop any more.";
}

TEST_F(PaymentTest, ASecondTapDuringThePaymentBuysNothing) {
    usePayment("success");
    openShop(ShopTab::Diamonds);
    tap(sixtyDiamonds);
    // Comes before the first payment has a result. If it bought something too, the player would
    // have more than 100 + 120 = 220 diamonds.
    tap(sixtyDiamonds);
    awaitPayment();
    EXPECT_EQ(diamonds(), diamondsAtStart + diamondsOfFirstPurchase);
}

TEST_F(PaymentTest, OnlyTheFirstPurchaseOfEachKindGivesDoubleDiamonds) {
    usePayment("success");
    openShop(ShopTab::Diamonds);
    int expected = diamondsAtStart;
    // `expected` carries over from one purchase to the next: 100, 220, 280, 880, 1180. The award
    // has to be closed each time, so that the next tap reaches the goods.
    const auto buyAndExpect = [&](Vec2 goods, int gain) {
        tap(goods);
        awaitPayment();
        expected += gain;
        EXPECT_EQ(diamonds(), expected);
        closeAward();
    };
    buyAndExpect(sixtyDiamonds, 2 * 60);
    buyAndExpect(sixtyDiamonds, 60);
    buyAndExpect(threeHundredDiamonds, 2 * 300);
    buyAndExpect(threeHundredDiamonds, 300);
}

// A guest's uid works like a password, so payment services and statistics must not receive it.
TEST_F(PaymentTest, OtherServicesNeverReceiveTheUid) {
    // No result is needed, because the test examines only what the game passes to Java during the
    // login and the order.
    usePaymentWithoutResult();
    logInAgain();
    openShop(ShopTab::Diamonds);
    tap(threeHundredDiamonds);
    std::string sent;
    for (const JavaCall& call : JavaStandIn::calls()) {
        for (const JavaValue& value : call.values) {
            // Values that are not text are skipped. The line break keeps two neighbouring values
            // from forming a match together.
            if (const auto* text = std::get_if<std::string>(&value)) sent += *text + '\n';
        }
    }
    // These details must be found, or the check for the uid would also pass if no call had been
    // recorded at all.
    for (const std::string& detail : {game->openOrder, std::string("lamp_300"), std::string("30.00")})
        EXPECT_NE(sent.find(detail), std::string::npos) << detail;
    EXPECT_EQ(sent.find(game->myMaster->uid), std::string::npos) << sent;
}

// --- Late results

TEST_F(PaymentTest, NothingElseCanBeBoughtUntilThePaymentHasAResult) {
    constexpr float secondsOfCover = 20;  // how long a box covers the shop after an order
    usePaymentWithoutResult();
    openShop(ShopTab::Diamonds);
    tap(sixtyDiamonds);
    const std::string order = game->openOrder;
    ASSERT_FALSE(order.empty());
    // Waits until the cover has gone, so that the second tap reaches the goods and is turned down
    // because of the open order, not because a box is in the way.
    play(secondsOfCover);
    letMessageFade();
    tap(sixtyDiamonds);
    EXPECT_TRUE(isShown(translated("The last payment is still under way.")));
    // The same number shows that the second tap has not created another order.
    EXPECT_EQ(game->openOrder, order);
    letMessageFade();
    tapAndWait(barBackButton);
    EXPECT_EQ(stage(), Stage::Hub);
}

class LatePaymentTest : public PaymentTest {
protected:
    // The result arrives while another player is logged in. Then the payer logs in again.
    void payLate() {
        usePaymentWithoutResult();
        // Remembered here, because logInAs() puts another player in the payer's place.
        const std::string payer = game->myMaster->uid;
        openShop(ShopTab::Diamonds);
        tap(sixtyDiamonds);
        const std::string order = game->openOrder;
        returnToLogin();

        logInAs({format(R"({"lv":20,"diamond":%d})", diamondsAtStart)});
        open(Stage::Hub);
        // The order number is all in this call that ties the result to the payer.
        ThirdSdkMgr::getInstance()->PayBack("success", "", order);
        awaitPayment();
        // The other player starts with the same 100 diamonds, so a wrong delivery would show as a
        // higher number.
        EXPECT_EQ(diamonds(), diamondsAtStart) << "The other player gets nothing.";
        expectServerAgrees();
        returnToLogin();

        // The next login goes by this uid, so it brings back the payer instead of the other
        // player.
        game->myMaster->uid = payer;
        logInAndOpenHub();
    }
};

TEST_F(LatePaymentTest, ThePayerGetsTheDiamondsAfterTheNextLogin) {
    payLate();
    EXPECT_EQ(diamonds(), diamondsAtStart + diamondsOfFirstPurchase);
    EXPECT_TRUE(isShown("Rewards"));
    tap("OK");
    // Leaves the hub for the shop, so that the hub really opens anew on the next line.
    openShop(ShopTab::Diamonds);
    open(Stage::Hub);  // a second time
    EXPECT_FALSE(isShown("Rewards")) << "The message appears once.";
    EXPECT_EQ(diamonds(), diamondsAtStart + diamondsOfFirstPurchase);
}

TEST_F(LatePaymentTest, TheShopAcceptsNewPaymentsAfterALateOne) {
    payLate();
    tap("OK");
    openShop(ShopTab::Diamonds);
    // Payments still get no result, as payLate() has arranged, so the new order stays open and can
    // be seen below.
    tap(sixtyDiamonds);
    EXPECT_FALSE(game->openOrder.empty());
}

// --- Failed reports to the game's server

class PaymentReportTest : public PaymentTest {
protected:
    // The payment itself succeeds and only the report to the game's server fails. The player has
    // then paid but does not see any diamonds yet.
    void payWithFault(const char* fault) {
        usePayment("success");
        openShop(ShopTab::Diamonds);
        spoil("api/shop/shopping", fault);
        tap(sixtyDiamonds);
        // Read while the payment is still under way. expectPaidOnce() later compares the kept
        // payment with it.
        order = game->openOrder;
        awaitPayment();
        EXPECT_EQ(diamonds(), diamondsAtStart);
    }
    void expectPaidOnce() const {
        EXPECT_EQ(diamonds(), diamondsAtStart + diamondsOfFirstPurchase);
        const std::vector<Payment> payments = KeptPayments::all();
        // Stops here if nothing was kept, because back() must not be called on an empty vector.
        ASSERT_FALSE(payments.empty());
        const Payment& last = payments.back();
        EXPECT_EQ(last.state, Payment::Granted);
        EXPECT_EQ(last.order, order) << "The player has not ordered a second time.";
    }

    std::string order;
};

TEST_F(PaymentReportTest, ALostReportIsSentAgainAfterTheNextLogin) {
    payWithFault(loseRequest);
    returnToLogin();
    logInAndOpenHub();
    expectPaidOnce();
}

TEST_F(PaymentReportTest, DiamondsAreDeliveredOnceIfTheReplyIsLost) {
    // Here the server has handled the report, but the game does not know it. The report after the
    // next login must therefore not add the diamonds again.
    payWithFault(loseReply);
    returnToLogin();
    logInAndOpenHub();
    expectPaidOnce();
}

TEST_F(PaymentReportTest, ARefusedReportIsSentAgainWhenThePlayerTapsTheSameGoods) {
    payWithFault(refusal);
    closeRefusal();
    // This tap must send the kept report instead of starting a new order. expectPaidOnce() sees
    // the difference in the order number.
    tap(sixtyDiamonds);
    awaitPayment();
    expectPaidOnce();
}

}  // namespace
