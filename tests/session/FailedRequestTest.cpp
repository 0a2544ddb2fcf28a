// Requests that cost the player something and fail. The game explains each error, and the player pays once or
// not at all.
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
    int left;            // after the request
    int leftAfterLogin;  // a login refunds the stamina for a battle that was not fought, minus one point
};
constexpr CostlyRequest costlyRequests[] = {
    {"api/dungeon/start", [](RequestData* to) { to->send_fightStart(0, "0"); }, "stamina", 55, 59},
    {"api/shop/shopping", [](RequestData* to) { to->send_storeShopping("item", "7", "", ""); }, "diamond",
     440, 440},
    {"api/gacha/gacha", [](RequestData* to) { to->send_DrawCards("coin"); }, "gachacoin_item", 1, 1},
    // The login itself costs nothing.
    {"api/login/login", [](RequestData* to) { to->send_getConfig(); }, "coin", 5000, 5000}};

// While it exists, a connection breaks after 3 s without a reply.
struct ShortTimeout {
    ShortTimeout() { Http::setTimeoutForRead(3); }
    ~ShortTimeout() { Http::setTimeoutForRead(20); }
    ShortTimeout(const ShortTimeout&) = delete;
    ShortTimeout& operator=(const ShortTimeout&) = delete;
};
constexpr const char* tooLate = R"({"do":"late","seconds":60})";  // after any timeout

class FailedRequestTest : public SessionTest {
protected:
    void startAsRichPlayer() {
        open(Stage::Hub);
        logInAs({R"({"coin":5000,"diamond":500,"stamina":60,"items":{"gachacoin_item":2}})"});
    }
    void sendWithFault(const CostlyRequest& request, const char* fault) {
        startAsRichPlayer();
        spoil(request.path, fault);
        request.send(requests);
        settle();
    }
    void readLoginReply() const {  // if there is one
        while (requests->isLoginReply) requests->loadingDisplyLogic();
    }
    void expectLeft(const char* currency, int amount) const {
        readLoginReply();
        EXPECT_FALSE(isWaiting());
        EXPECT_EQ(ownedInGame()[currency], amount);
        expectServerAgrees();
    }
    void expectSameRequestToWork(const CostlyRequest& request) {
        request.send(requests);
        settle();
        readLoginReply();
        EXPECT_FALSE(isWaiting());
        expectServerAgrees();
    }
    static bool isWaiting() { return SystemManager::getInstance()->waitOverlay; }

    // Another request, which needs no preparation.
    static constexpr const char* pathOfPack = "api/gacha/buy_gacha_item";
    void buyPackFor500Gold() const { requests->send_DrawCardsBag("coin"); }
};

TEST_F(FailedRequestTest, AfterAConnectionErrorTheRequestIsSentAgainAndPaidOnce) {
    constexpr const char* notJson = R"({"do":"text","text":"not json"})";
    for (const CostlyRequest& request : costlyRequests) {
        for (const char* fault : {loseRequest, loseReply, cutReply, notJson}) {
            SCOPED_TRACE(std::string(request.path) + " " + fault);
            sendWithFault(request, fault);
            sendAgain();
            EXPECT_EQ(stage(), Stage::Hub);
            expectLeft(request.currency, request.left);
            expectSameRequestToWork(request);
        }
    }
}

TEST_F(FailedRequestTest, AfterATimeoutTheRequestIsSentAgainAndPaidOnce) {
    for (const CostlyRequest& request : costlyRequests) {
        SCOPED_TRACE(request.path);
        const ShortTimeout timeout;
        sendWithFault(request, tooLate);
        sendAgain();
        expectLeft(request.currency, request.left);
    }
}

TEST_F(FailedRequestTest, ARequestThatArrivesTwiceIsPaidOnce) {
    for (const CostlyRequest& request : costlyRequests) {
        SCOPED_TRACE(request.path);
        sendWithFault(request, R"({"do":"twice"})");
        expectLeft(request.currency, request.left);
        expectSameRequestToWork(request);
    }
}

TEST_F(FailedRequestTest, ARefusedRequestCostsNothing) {
    for (const CostlyRequest& request : costlyRequests) {
        SCOPED_TRACE(request.path);
        sendWithFault(request, refusal);
        const int before = ownedInGame()[request.currency];
        closeRefusal();
        EXPECT_EQ(stage(), Stage::Hub);
        expectLeft(request.currency, before);
        expectSameRequestToWork(request);
    }
}

// The server has carried out the request, but the game cannot read the reply. A new login shows the result.
TEST_F(FailedRequestTest, AnIncompleteReplyLeadsToTheLogin) {
    for (const CostlyRequest& request : costlyRequests) {
        SCOPED_TRACE(request.path);
        sendWithFault(request, R"({"do":"merge","patch":{"data":null}})");
        EXPECT_TRUE(isShown(translated("网络解析错误")));
        tapAndWait(cancelButton);
        EXPECT_EQ(stage(), Stage::Login);
        logIn();
        expectLeft(request.currency, request.leftAfterLogin);
        expectSameRequestToWork(request);
    }
}

TEST_F(FailedRequestTest, ASeriousErrorOfTheServerLeadsToTheLoginAndCostsNothing) {
    for (const CostlyRequest& request : costlyRequests) {
        SCOPED_TRACE(request.path);
        sendWithFault(request, R"({"do":"error","code":3,"msg":"Full moon"})");
        const int before = ownedInGame()[request.currency];
        EXPECT_TRUE(isShown("Full moon"));
        tapAndWait(cancelButton);
        EXPECT_EQ(stage(), Stage::Login);
        logIn();
        expectLeft(request.currency, before);
        expectSameRequestToWork(request);
    }
}

TEST_F(FailedRequestTest, ThePlayerCanReturnToTheLoginInsteadOfSendingARequestAgain) {
    startAsRichPlayer();
    spoil(pathOfPack, loseReply);
    buyPackFor500Gold();
    settle();
    cancelRequest();
    logIn();
    expectLeft("coin", 4500);
}

TEST_F(FailedRequestTest, AnErrorIsExplainedAfterASwitchToAnotherScreen) {
    startAsRichPlayer();
    for (bool isAlreadyWaiting : {false, true}) {
        open(Stage::Hub);
        if (isAlreadyWaiting) buyPackFor500Gold();
        SceneManager::getInctanse()->RunScece(Stage::CardDraw);
        spoil("api/gacha/gacha", loseRequest);
        requests->send_DrawCards("coin");
        settle();
        sendAgain();
        EXPECT_FALSE(isWaiting());
    }
}

// The update screen comes before the login screen, so there is no screen to return to.
TEST_F(FailedRequestTest, CancellingOnTheUpdateScreenEndsTheGame) {
    SceneManager::getInctanse()->m_curStage = Stage::Updater;
    for (const char* button : {okButton, cancelButton}) {
        EXPECT_FALSE(Director::getInstance()->isEnding());
        spoil("notice", loseRequest);
        requests->send_GetNotice();
        settle();
        play(0.5f);
        EXPECT_TRUE(isShown(LocalMultiLanguage::getInstance()->ConvertByLanguage("key_L22")));
        tapAndWait(button);
    }
    EXPECT_TRUE(Director::getInstance()->isEnding());
}

// --- The spinner, which shows that the game is waiting

constexpr const char* spinner = "spinner";

TEST_F(FailedRequestTest, ASpinnerAppearsAfterThreeSecondsWithoutAReply) {
    startAsRichPlayer();
    ownServer.halt();
    buyPackFor500Gold();
    playWithoutReplies(2.8f);
    EXPECT_FALSE(isShown(spinner));
    playWithoutReplies(0.4f);
    EXPECT_TRUE(isShown(spinner));
    ownServer.wake();
    settle();
    EXPECT_FALSE(isWaiting());
}

TEST_F(FailedRequestTest, ASlowSecondAttemptShowsTheSpinner) {
    startAsRichPlayer();
    spoil(pathOfPack, loseRequest);
    buyPackFor500Gold();
    settle();
    spoil(pathOfPack, tooLate);
    const ShortTimeout timeout;
    tapWithoutWaiting(okButton);
    playWithoutReplies(5);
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
        game->guideEndBlocked = true;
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
        buyPackFor500Gold();
        buyPackFor500Gold();
        settle();
        if (isShown(connectionLost)) sendAgain();  // the first purchase
        expectLeft("coin", 4000);
    }
}

TEST_F(FailedRequestTest, OnlyTheFailedRequestIsSentAgain) {
    startAsRichPlayer();
    spoil(pathOfPack, tooLate);
    const ShortTimeout timeout;
    buyPackFor500Gold();
    requests->send_NewBieEndFlag("conquer");
    EXPECT_TRUE(SystemManager::getInstance()->waitOverlay->isVisible());
    settle();
    forgetRequests();
    sendAgain();
    EXPECT_EQ(lastRequest(), R"({U,"gacha_type":"coin"})");
    expectLeft("coin", 4500);
}

}  // namespace
