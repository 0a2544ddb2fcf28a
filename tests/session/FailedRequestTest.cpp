// Requests that cost the player something and fail. The game explains each error, and the player pays at most
// once.
#include "NetWork/WaittingLayer.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "SystemManager.h"
#include "Tools/LocalMultiLanguage.h"
#include "Tools/MultiLanguageTools.h"
#include "engine/net/Http.h"
#include "engine/scene/Director.h"

namespace {

struct CostlyRequest {
    const char* path;
    void (*send)(RequestData*);
    const char* currency;
    int before, after;
    int afterLogin = after;  // if the player logs in again after the request
};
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

// As long as this object exists, a connection is closed after 3 s without a reply.
struct ShortTimeout {
    static constexpr int usualSeconds = 20;

    ShortTimeout() { Http::setTimeoutForRead(3); }
    ~ShortTimeout() { Http::setTimeoutForRead(usualSeconds); }
    ShortTimeout(const ShortTimeout&) = delete;
    ShortTimeout& operator=(const ShortTimeout&) = delete;
};
constexpr const char* noReplyInTime = R"({"do":"late","seconds":60})";
constexpr const char* notJson = R"({"do":"text","text":"not json"})";
constexpr const char* arrivesTwice = R"({"do":"twice"})";
constexpr const char* replyWithoutData = R"({"do":"merge","patch":{"data":null}})";
constexpr const char* seriousError = R"({"do":"error","code":3,"msg":"Full moon"})";

class FailedRequestTest : public SessionTest {
protected:
    void startAsRichPlayer() {
        open(Stage::Hub);
        logInAs({R"({"coin":5000,"diamond":500,"stamina":60,"items":{"gachacoin_item":2}})"});
        ASSERT_EQ(game->myMaster->coin, goldAtStart);
    }
    void sendWithFault(const CostlyRequest& request, const char* fault) {
        startAsRichPlayer();
        spoil(request.path, fault);
        request.send(requests);
        settle();
    }
    void expectFinished() const {
        while (requests->isLoginReply) requests->loadingDisplyLogic();  // reads the rest of a login's reply
        EXPECT_FALSE(isWaiting());
        expectServerAgrees();
    }
    void expectFinishedWith(const char* currency, int amount) const {
        expectFinished();
        EXPECT_EQ(ownedInGame()[currency], amount);
    }
    void expectSameRequestToWork(const CostlyRequest& request) {
        request.send(requests);
        settle();
        expectFinished();
    }
    static bool isWaiting() { return SystemManager::getInstance()->waitOverlay; }

    // A simple request for tests that need only one.
    static constexpr const char* pathOfPack = "api/gacha/buy_gacha_item";
    static constexpr int goldAtStart = 5000, packPrice = 500;
    void buyPack() const { requests->send_DrawCardsBag("coin"); }
};

TEST_F(FailedRequestTest, ARequestRepeatedAfterAConnectionErrorIsChargedOnce) {
    for (const CostlyRequest& request : costlyRequests) {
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

TEST_F(FailedRequestTest, AfterASeriousServerErrorThePlayerLogsInAgainAndHasLostNothing) {
    for (const CostlyRequest& request : costlyRequests) {
        SCOPED_TRACE(request.path);
        sendWithFault(request, seriousError);
        EXPECT_TRUE(isShown("Full moon"));
        tapAndWait(cancelButton);
        EXPECT_EQ(stage(), Stage::Login);
        logInAgain();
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
    expectFinishedWith("coin", goldAtStart - packPrice);
}

TEST_F(FailedRequestTest, AnErrorIsExplainedAfterASwitchToAnotherScreen) {
    startAsRichPlayer();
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
    loseRequestAndTap(okButton);
    EXPECT_FALSE(Director::getInstance()->isEnding());
    loseRequestAndTap(cancelButton);
    EXPECT_TRUE(Director::getInstance()->isEnding());
}

// --- The spinner, which shows that the game is waiting

constexpr const char* spinner = "spinner";
constexpr float secondsUntilSpinner = 3, moment = 0.2f;

TEST_F(FailedRequestTest, ASpinnerAppearsAfterThreeSecondsWithoutAReply) {
    startAsRichPlayer();
    ownServer.halt();
    buyPack();
    playWithoutReplies(secondsUntilSpinner - moment);
    EXPECT_FALSE(isShown(spinner));
    playWithoutReplies(2 * moment);
    EXPECT_TRUE(isShown(spinner));
    ownServer.wake();
    settle();
    EXPECT_FALSE(isWaiting());
}

TEST_F(FailedRequestTest, ASlowSecondAttemptShowsTheSpinner) {
    startAsRichPlayer();
    spoil(pathOfPack, loseRequest);
    buyPack();
    settle();
    spoil(pathOfPack, noReplyInTime);
    const ShortTimeout timeout;
    tapWithoutWaiting(okButton);
    constexpr float secondsUntilMessageHasClosed = 1;
    playWithoutReplies(secondsUntilMessageHasClosed + secondsUntilSpinner + moment);
    EXPECT_TRUE(isShown(spinner));
    settle();
    sendAgain();
    EXPECT_FALSE(isWaiting());
}

// --- Two requests at the same time

// The game does not block the screen while it reports the end of a guide, so the player can start a battle.
TEST_F(FailedRequestTest, TwoRequestsGetTheirOwnReplies) {
    for (const char* slower : {"api/charactor/turn_guide_flags", "api/dungeon/start"}) {
        SCOPED_TRACE(slower);
        startAsRichPlayer();
        game->guideEndBlocked = true;  // until the server knows that the player has seen the guide
        game->guideFlagName = "city";
        Ear guideEnd("newbiesetmaincity"), battleStart("cmd_startfight");
        spoil(slower, late);
        requests->send_NewBieEndFlag("city");
        EXPECT_FALSE(isWaiting());
        requests->send_fightStart(0, "0");
        EXPECT_TRUE(isWaiting());
        settle();
        EXPECT_EQ(guideEnd.heard, 1);
        EXPECT_EQ(battleStart.heard, 1);
        EXPECT_FALSE(isWaiting());
        expectServerAgrees();
    }
}

TEST_F(FailedRequestTest, AnOldReplyDoesNotRestoreSpentGold) {
    for (const char* fault : {late, loseReply}) {
        SCOPED_TRACE(fault);
        startAsRichPlayer();
        spoil(pathOfPack, fault);
        buyPack();
        buyPack();
        settle();
        if (isShown(connectionLost)) sendAgain();  // the first purchase
        expectFinishedWith("coin", goldAtStart - 2 * packPrice);
    }
}

TEST_F(FailedRequestTest, OnlyTheFailedRequestIsSentAgain) {
    startAsRichPlayer();
    spoil(pathOfPack, noReplyInTime);
    const ShortTimeout timeout;
    buyPack();
    requests->send_NewBieEndFlag("conquer");
    EXPECT_TRUE(SystemManager::getInstance()->waitOverlay->isVisible());
    settle();
    forgetRequests();
    sendAgain();
    EXPECT_EQ(lastRequest(), R"({SENDER,"gacha_type":"coin"})");
    expectFinishedWith("coin", goldAtStart - packPrice);
}

}  // namespace
