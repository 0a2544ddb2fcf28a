/*
 * Spoils chosen server replies and checks that the game explains the fault, recovers, and agrees
 * with the server on what the player owns. A typical test logs in with known goods, arms a fault
 * with `spoil`, sends the request, lets it settle and presses a button in the message box. The
 * fault must be armed before the request that it should hit, and it hits one request only.
 * Comparing `ownedHere` with `ownedThere` then reveals a payment that was taken twice or
 * forgotten. Other tests cover interrupted battles, parallel requests, the spinner and the update
 * screen.
 */
#include <functional>

#include "NetWork/WaittingLayer.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "SystemManager.h"
#include "Tools/LocalMultiLanguage.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/net/Http.h"
#include "engine/scene/Director.h"

namespace {

// A request that costs the player something.
struct CostlyRequest {
    // Must be the path that `send` uses, because the fault is attached to the path.
    const char* path;
    std::function<void(RequestData*)> send;
    const char* currency;
    int left;            // after the request
    int leftAfterLogin;  // a login returns the stamina of a battle that was not fought, except for one point
};

// Entries may leave out the last members: without other values, the request is granted in the end
// and the timeout is 20 seconds.
struct Fault {
    enum Button { SendAgain, ToLogin, Stay, NoBox };
    const char* serverAction;
    Button button;          // what the message box offers
    std::string message;    // what it says
    bool isGranted = true;  // when it is sent again, at the latest
    int timeoutSeconds = 20;
};

}  // namespace

class ErrorsTest : public SessionTest {
protected:
    // The timeout is static and outlives the test. Restoring it here also covers tests that stop
    // early or never reset it.
    ~ErrorsTest() override { Http::setTimeoutForRead(20); }

    // Longer than the timeout, unlike `late`.
    static constexpr const char* tooLate = R"({"do":"late","seconds":60})";

    void logInAsRichPlayer() {
        logInAs({R"({"coin":5000,"diamond":500,"stamina":60,"items":{"gachacoin_item":2}})"});
    }
    // Costs 500 coins, so the rich player has 4500 after one purchase and 4000 after two.
    void buyPack() { requests->send_DrawCardsBag("coin"); }
    // Tells whether the overlay exists, not whether it can be seen.
    static bool isWaiting() { return SystemManager::getInstance()->waitOverlay; }
};

TEST_F(ErrorsTest, AreExplainedAndCostThePlayerNothing) {
    // The amounts follow from `logInAsRichPlayer`. The battle takes 5 of 60 stamina and leaves 55;
    // a login afterwards gives 4 back, hence 59. The shop takes 60 of 500 diamonds and the draw
    // one of two items. The first request costs nothing, so its coins must stay the same.
    const CostlyRequest costlyRequests[] = {
        {"api/login/login", [](RequestData* to) { to->send_getConfig(); }, "coin", 5000, 5000},
        {"api/dungeon/start", [](RequestData* to) { to->send_fightStart(0, "0"); }, "stamina", 55, 59},
        {"api/shop/shopping", [](RequestData* to) { to->send_storeShopping("item", "7", "", ""); }, "diamond",
         440, 440},
        {"api/gacha/gacha", [](RequestData* to) { to->send_DrawCards("coin"); }, "gachacoin_item", 1, 1}};
    // A request that is sent again may already have been carried out, with only its reply lost,
    // yet it must be paid once. The row with `merge` leads to the login screen although the
    // request is granted. The two rows with an error code grant nothing; the code decides whether
    // the player stays.
    const Fault faults[] = {
        {.serverAction = tooLate, .button = Fault::SendAgain, .message = connectionLost, .timeoutSeconds = 3},
        {R"({"do":"refuse"})", Fault::SendAgain, connectionLost},
        {loseReply, Fault::SendAgain, connectionLost},
        {R"({"do":"cut","bytes":30})", Fault::SendAgain, connectionLost},
        {R"({"do":"text","text":"not json"})", Fault::SendAgain, connectionLost},
        {R"({"do":"merge","patch":{"data":null}})", Fault::ToLogin, translated("网络解析错误")},
        {R"({"do":"error","code":3,"msg":"Full moon"})", Fault::ToLogin, "Full moon", false},
        {R"({"do":"error","code":7,"msg":"Half moon"})", Fault::Stay, "Half moon", false},
        {R"({"do":"twice"})", Fault::NoBox, ""}};
    for (const CostlyRequest& request : costlyRequests) {
        for (const Fault& fault : faults) {
            SCOPED_TRACE(std::string(request.path) + " " + fault.serverAction);
            // The previous fault may have left the game on another screen.
            SceneManager::getInctanse()->RunScece(Stage::Hub);
            play(0.1f);
            logInAsRichPlayer();
            const int before = ownedHere()[request.currency];
            spoil(request.path, fault.serverAction);
            // Set only now, so that the short timeout does not apply to the login above.
            Http::setTimeoutForRead(fault.timeoutSeconds);
            request.send(requests);
            settle();
            Http::setTimeoutForRead(20);
            if (fault.button != Fault::NoBox) {
                EXPECT_TRUE(isShown(fault.message));
                tap(fault.button == Fault::SendAgain ? okButton : cancelButton);
                play(1);
            }
            EXPECT_FALSE(isWaiting());
            // Checks both directions: the login screen appears if the fault demands it, and not
            // otherwise.
            EXPECT_EQ(stage() == Stage::Login, fault.button == Fault::ToLogin);
            if (fault.button == Fault::ToLogin) logIn();
            readLoginReply();
            EXPECT_EQ(ownedHere(), ownedThere());
            // For the battle's stamina, a cut reply ends with 55, the reply without data with 59
            // because of the login, and code 3 with the original 60.
            const int left = fault.button == Fault::ToLogin ? request.leftAfterLogin : request.left;
            EXPECT_EQ(ownedHere()[request.currency], fault.isGranted ? left : before);

            request.send(requests);  // the game still works
            settle();
            EXPECT_FALSE(isWaiting());
            readLoginReply();
            EXPECT_EQ(ownedHere(), ownedThere());
        }
    }
}

TEST_F(ErrorsTest, AreAlsoExplainedAfterASwitchToAnotherScreen) {
    logInAsRichPlayer();
    for (bool isAlreadyWaiting : {false, true}) {
        SceneManager::getInctanse()->RunScece(Stage::Hub);
        play(0.1f);
        // In the second round, a purchase is still under way when the screen changes. The fault is
        // armed for another path, so it hits the draw and not this purchase.
        if (isAlreadyWaiting) buyPack();
        SceneManager::getInctanse()->RunScece(Stage::CardDraw);
        spoil("api/gacha/gacha", R"({"do":"refuse"})");
        requests->send_DrawCards("coin");
        settle();
        ASSERT_TRUE(isShown(connectionLost));
        tap(okButton);
        play(1);
        EXPECT_FALSE(isWaiting());
    }
}

TEST_F(ErrorsTest, ASlowSecondAttemptShowsTheSpinner) {
    logInAsRichPlayer();
    spoil("api/gacha/buy_gacha_item", R"({"do":"refuse"})");
    buyPack();
    settle();
    // The first fault is used up, so the second attempt needs its own.
    spoil("api/gacha/buy_gacha_item", tooLate);
    Http::setTimeoutForRead(3);
    tap(okButton);
    // Longer than the roughly three seconds after which the spinner appears.
    playWithoutReplies(5);
    EXPECT_TRUE(isShown("spinner"));
    settle();
    // The second attempt has timed out too; the third one is not spoiled.
    tap(okButton);
    play(1);
    EXPECT_FALSE(isWaiting());
}

TEST_F(ErrorsTest, LetThePlayerReturnToTheLoginScreen) {
    logInAsRichPlayer();
    spoil("api/gacha/buy_gacha_item", loseReply);
    buyPack();
    settle();
    tap(cancelButton);
    play(1);
    EXPECT_EQ(SceneManager::getInctanse()->m_curStage, Stage::Login);
    EXPECT_FALSE(isWaiting());
    logIn();
    // The server had already sold the pack when its reply was lost, so cancelling does not bring
    // the 500 coins back.
    EXPECT_EQ(ownedHere()["coin"], 4500);
    EXPECT_EQ(ownedHere(), ownedThere());
}

// After an interrupted tutorial battle, the next login starts the battle again. Its special team does not
// leave the tutorial.
TEST_F(ErrorsTest, AnInterruptedTutorialBattleStartsAgain) {
    game->myMaster->uid = "";
    logIn();
    requests->send_chooseRoleOk("Tansy", 1);
    settle();
    SceneManager* scenes = SceneManager::getInctanse();
    EXPECT_EQ(scenes->m_curStage, Stage::BattleLoading);
    scenes->RunScece(Stage::Login);
    logIn();
    requests->gotoMianOrNewBie();
    settle();
    EXPECT_EQ(scenes->m_curStage, Stage::BattleLoading);

    requests->SetNewBieArmyTwo();
    // With this step stored, the login must lead to the hub instead of the battle, and the special
    // team set above must be gone.
    change(R"({"newbie_step":8})");
    scenes->RunScece(Stage::Login);
    logIn();
    requests->gotoMianOrNewBie();
    EXPECT_EQ(scenes->m_curStage, Stage::Hub);
    EXPECT_EQ(MaskLayer::getInstance()->tutorialMaster, nullptr);
}

// After the next login, another player may be using the game.
TEST_F(ErrorsTest, AnInterruptedFightDoesNotAffectTheNextLogin) {
    logInAsRichPlayer();
    // Sets the traces of several kinds of fight by hand. The login must clear all of them.
    game->specialMaster = owned(new Master);
    game->arenaFightReady = game->replayPending = game->capitalAwardPending = true;
    game->cityWarInfo = std::make_unique<CityWarAttribute>();
    SceneManager::getInctanse()->RunScece(Stage::Login);
    logIn();
    readLoginReply();
    EXPECT_EQ(game->specialMaster, nullptr);
    EXPECT_FALSE(game->arenaFightReady || game->replayPending);
    EXPECT_FALSE(game->capitalAwardPending || game->cityWarInfo);
}

TEST_F(ErrorsTest, ALateReplyDoesNotCloseTheLoginScreen) {
    logInAs({R"({"lv":20,"coin":5000,"cities":{"0":{"status":2},"1":{"status":0}}})"});
    spoil("api/city/open_city", late);
    requests->send_WillConquerCityName("1");  // the reply opens the city's map
    SceneManager::getInctanse()->RunScece(Stage::Login);
    play(0.1f);
    EXPECT_EQ(SceneManager::getInctanse()->m_curStage, Stage::Login);
    // Proves that the server did carry out the request, so the login screen did not stay merely
    // because nothing was sent.
    EXPECT_LT(ownedThere()["coin"], 5000);
}

// The game does not block the screen while it reports the end of a guide, so the player can send other
// requests.
TEST_F(ErrorsTest, ParallelRequestsGetTheirOwnReplies) {
    // Each request is the slow one once, so the replies arrive in both orders.
    for (const char* slower : {"api/charactor/turn_guide_flags", "api/dungeon/start"}) {
        SCOPED_TRACE(slower);
        logInAsRichPlayer();
        game->guideEndBlocked = true;
        game->guideFlagName = "city";
        Ear guide("newbiesetmaincity"), battle("cmd_startfight");
        spoil(slower, late);
        requests->send_NewBieEndFlag("city");
        EXPECT_FALSE(isWaiting());
        requests->send_fightStart(0, "0");
        EXPECT_TRUE(isWaiting());
        settle();
        // Each event must be heard exactly once; a reply handed to the wrong request would break
        // these counts.
        EXPECT_EQ(guide.heard, 1);
        EXPECT_EQ(battle.heard, 1);
        EXPECT_FALSE(isWaiting());
        EXPECT_EQ(ownedHere(), ownedThere());
    }
}

// The game reports a payment as soon as it is complete, even if another purchase is still waiting for its
// reply.
TEST_F(ErrorsTest, AnOldReplyDoesNotRestoreSpentGold) {
    for (const char* fault : {late, loseReply}) {
        SCOPED_TRACE(fault);
        logInAsRichPlayer();
        // Only the first purchase is hit. Its late reply was made when 4500 coins were left, but
        // arrives after the second one's with 4000. Taking over the older amount would give 500
        // coins back.
        spoil("api/gacha/buy_gacha_item", fault);
        buyPack();
        buyPack();
        settle();
        if (isShown(okButton)) tap(okButton);  // sends the first purchase again
        play(1);
        EXPECT_EQ(ownedHere()["coin"], 4000);
        EXPECT_EQ(ownedHere(), ownedThere());
    }
}

TEST_F(ErrorsTest, TheFailedRequestIsSentAgain) {
    logInAsRichPlayer();
    spoil("api/gacha/buy_gacha_item", tooLate);
    Http::setTimeoutForRead(3);
    buyPack();
    // This later request succeeds while the purchase hangs. A game that remembered only its latest
    // request would repeat the wrong one.
    requests->send_NewBieEndFlag("conquer");
    EXPECT_TRUE(SystemManager::getInstance()->waitOverlay->isVisible());
    settle();
    Http::setTimeoutForRead(20);
    EXPECT_TRUE(isShown(connectionLost));
    control("seen", "{}");
    tap(okButton);
    play(1);
    // The repeated body must be that of the purchase, not of the guide's flag.
    EXPECT_EQ(lastSeen(), R"({U,"gacha_type":"coin"})");
    EXPECT_FALSE(isWaiting());
    EXPECT_EQ(ownedHere()["coin"], 4500);
    EXPECT_EQ(ownedHere(), ownedThere());
}

TEST_F(ErrorsTest, ASlowReplyShowsASpinner) {
    logInAsRichPlayer();
    // Halted before the purchase, so no reply can arrive while the frames are counted.
    ownServer.halt();
    buyPack();
    const auto frames = [](int count) {
        while (count-- > 0) Director::getInstance()->step(1.f / 60);
    };
    const auto* overlay = SystemManager::getInstance()->waitOverlay.get();
    // 170 frames of 1/60 s are about 2.8 s, and 20 more make about 3.2 s. The spinner must appear
    // between the two.
    frames(170);
    EXPECT_TRUE(overlay->getChildren()[0]->getChildren().empty());
    frames(20);
    EXPECT_EQ(overlay->getChildren()[0]->getChildren().size(), 2u);
    // Without this, the purchase would stay unanswered and the overlay could not close.
    ownServer.wake();
    settle();
    EXPECT_FALSE(isWaiting());
}

// The update screen comes before the login screen, so there is no screen to return to.
TEST_F(ErrorsTest, CancellingOnTheUpdateScreenEndsTheGame) {
    // Sets only the stage, without opening the screen itself.
    SceneManager::getInctanse()->m_curStage = Stage::Updater;
    // The order matters: OK sends the request again and must keep the game running, which the
    // check at the start of the second round confirms. Only then may cancelling end it.
    for (const char* button : {okButton, cancelButton}) {
        EXPECT_FALSE(Director::getInstance()->isEnding());
        spoil("notice", R"({"do":"refuse"})");
        requests->send_GetNotice();
        settle();
        play(0.5f);
        EXPECT_TRUE(isShown(LocalMultiLanguage::getInstance()->ConvertByLanguage("key_L22")));
        tap(button);
        play(1);
    }
    EXPECT_TRUE(Director::getInstance()->isEnding());
}
