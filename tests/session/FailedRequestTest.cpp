// Requests that cost the player something and fail. The game explains each error, and the player pays at most
// once.
#include "FailedRequestFixture.h"
#include "SceneManager.h"
#include "Tools/LocalMultiLanguage.h"
#include "Tools/MultiLanguageTools.h"
#include "engine/scene/Director.h"

namespace {

// One request and the balances of `currency` to expect: `before` if the server did not carry it
// out, `after` if it did so once. Each test picks the one that fits its fault.
struct CostlyRequest {
    const char* path;
    void (*send)(RequestData*);
    const char* currency;
    int before, after;
    // Entries that leave this out expect `after`. The battle differs: 60 - 5 = 55, then 55 + 4 =
    // 59.
    int afterLogin = after;  // if the player logs in again after the request
};
// `before` has to match what `startAsRichPlayer` gives, because the tests for refusals and serious
// errors compare the balance with it.
constexpr CostlyRequest costlyRequests[] = {
    {.path = "api/dungeon/start",
     .send = [](RequestData* to) { to->send_fightStart(0, "0"); },
     .currency = "stamina",
     .before = 60,
     .after = 55,
     .afterLogin = 59},  // The login returns 4 of the 5 points, because the battle was not fought.
    {.path = "api/shop/shopping",
     .send = [](RequestData* to) { to->send_storeShopping("item", "7", "", ""); },
     .currency = "diamond",
     .before = 500,
     .after = 440},
    {.path = "api/gacha/gacha",
     .send = [](RequestData* to) { to->send_DrawCards("coin"); },
     .currency = "gachacoin_item",
     .before = 2,
     .after = 1},
    {.path = "api/login/login",
     .send = [](RequestData* to) { to->send_getConfig(); },
     .currency = "coin",
     .before = 5000,
     .after = 5000},  // A login costs nothing.
};

constexpr const char* notJson = R"({"do":"text","text":"not json"})";
constexpr const char* arrivesTwice = R"({"do":"twice"})";
// Overwrites `data` with null, so the reply is still valid JSON but has nothing to read.
constexpr const char* replyWithoutData = R"({"do":"merge","patch":{"data":null}})";
constexpr const char* seriousError = R"({"do":"error","code":3,"msg":"Full moon"})";

class FailedRequestTest : public FailedRequestFixture {
protected:
    // The fault is set only after the player has started, so that nothing sent by
    // `startAsRichPlayer` can use it up. This matters for the entry whose path is the login
    // itself.
    void sendWithFault(const CostlyRequest& request, const char* fault) {
        startAsRichPlayer();
        spoil(request.path, fault);
        request.send(requests);
        settle();
    }
    // Sends the request without a fault, to show that the failure left nothing blocked. It checks
    // no balance, as this request may be charged again: 2 gachacoin_item become 1 and then 0.
    static void expectSameRequestToWork(const CostlyRequest& request) {
        request.send(requests);
        settle();
        expectFinished();
    }
};

TEST_F(FailedRequestTest, ARequestRepeatedAfterAConnectionErrorIsChargedOnce) {
    for (const CostlyRequest& request : costlyRequests) {
        // Whatever the fault, the balance must be the same `after`. The shop has to end at 440
        // diamonds: 500 would mean that the repeat was free, 380 that it was paid for twice.
        for (const char* fault : {loseRequest, loseReply, cutReply, notJson}) {
            SCOPED_TRACE(std::string(request.path) + " " + fault);
            sendWithFault(request, fault);
            sendAgain();
            EXPECT_EQ(stage(), Stage::Hub);
            expectFinishedWith(request.currency, request.after);
            expectSameRequestToWork(request);
        }
    }
}

TEST_F(FailedRequestTest, ARequestRepeatedAfterATimeoutIsChargedOnce) {
    for (const CostlyRequest& request : costlyRequests) {
        SCOPED_TRACE(request.path);
        // Lives until the end of the pass, so it covers the repeated request as well as the first.
        const ShortTimeout timeout;
        sendWithFault(request, noReplyInTime);
        sendAgain();
        expectFinishedWith(request.currency, request.after);
    }
}

TEST_F(FailedRequestTest, ARequestThatArrivesTwiceIsChargedOnce) {
    for (const CostlyRequest& request : costlyRequests) {
        SCOPED_TRACE(request.path);
        sendWithFault(request, arrivesTwice);
        // There is no `sendAgain` before this, so the request has to finish without a tap by the
        // player.
        expectFinishedWith(request.currency, request.after);
        expectSameRequestToWork(request);
    }
}

TEST_F(FailedRequestTest, ARefusedRequestCostsNothing) {
    for (const CostlyRequest& request : costlyRequests) {
        SCOPED_TRACE(request.path);
        sendWithFault(request, refusal);
        closeRefusal();
        EXPECT_EQ(stage(), Stage::Hub);
        expectFinishedWith(request.currency, request.before);
        expectSameRequestToWork(request);
    }
}

// The server has carried out the request, but the game cannot read the reply. A new login shows the result.
TEST_F(FailedRequestTest, AnIncompleteReplyLeadsToTheLogin) {
    for (const CostlyRequest& request : costlyRequests) {
        SCOPED_TRACE(request.path);
        sendWithFault(request, replyWithoutData);
        EXPECT_TRUE(isShown(translated("网络解析错误")));
        tapAndWait(cancelButton);
        EXPECT_EQ(stage(), Stage::Login);
        logInAgain();
        expectFinishedWith(request.currency, request.afterLogin);
        expectSameRequestToWork(request);
    }
}

TEST_F(FailedRequestTest, ASeriousServerErrorLeadsToTheLoginButNothingIsLost) {
    for (const CostlyRequest& request : costlyRequests) {
        SCOPED_TRACE(request.path);
        sendWithFault(request, seriousError);
        EXPECT_TRUE(isShown("Full moon"));
        tapAndWait(cancelButton);
        EXPECT_EQ(stage(), Stage::Login);
        logInAgain();
        // Nothing was carried out, so `afterLogin` would be wrong here: the battle leaves 60
        // stamina, not 59.
        expectFinishedWith(request.currency, request.before);
        expectSameRequestToWork(request);
    }
}

TEST_F(FailedRequestTest, ThePlayerCanReturnToTheLoginInsteadOfSendingARequestAgain) {
    startAsRichPlayer();
    spoil(pathOfPack, loseReply);
    buyPack();
    settle();
    cancelRequest();
    logInAgain();
    // The pack was sold although its reply got lost, so the price is gone once, even without a
    // repeat.
    expectFinishedWith("coin", goldAtStart - packPrice);
}

TEST_F(FailedRequestTest, AnErrorIsExplainedAfterASwitchToAnotherScreen) {
    startAsRichPlayer();
    // In the second pass, a purchase is still under way when the screen changes, so the failing
    // request joins one that is already being waited for.
    for (bool isWaitingForReply : {false, true}) {
        open(Stage::Hub);
        if (isWaitingForReply) buyPack();
        SceneManager::getInctanse()->RunScece(Stage::CardDraw);  // `open` would wait for the reply
        spoil("api/gacha/gacha", loseRequest);
        requests->send_DrawCards("coin");
        settle();
        sendAgain();  // expects the message about the lost connection
        EXPECT_FALSE(isWaiting());
    }
}

// The update screen comes before the login screen, so there is no screen to return to.
TEST_F(FailedRequestTest, CancellingOnTheUpdateScreenEndsTheGame) {
    const std::string noConnection = LocalMultiLanguage::getInstance()->ConvertByLanguage("key_L22");
    SceneManager::getInctanse()->m_curStage = Stage::Updater;
    const auto loseRequestAndTap = [&](const char* button) {
        spoil("notice", loseRequest);
        requests->send_GetNotice();
        awaitShown(noConnection);
        tapAndWait(button);
    };
    // The button that repeats the request comes first. Once the game is ending, nothing could show
    // that this button leaves it running.
    loseRequestAndTap(okButton);
    EXPECT_FALSE(Director::getInstance()->isEnding());
    loseRequestAndTap(cancelButton);
    EXPECT_TRUE(Director::getInstance()->isEnding());
}

}  // namespace
