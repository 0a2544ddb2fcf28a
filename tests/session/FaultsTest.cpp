/*
 * Checks that the game recovers from failed, late and doubled replies and still agrees with the
 * server about what the player owns. A typical test logs a player in, spoils one path, sends the
 * request, lets everything settle, and then looks at the message box, the stage and the wait
 * overlay. Comparing `ownedHere` with `ownedThere` shows whether both sides hold the same balance.
 * Some tests shorten the read timeout, which is a global setting, and have to put it back to 20
 * seconds. Others leave a battle or a pending request for the login screen and check what remains
 * of it.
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

// What a player wishes, and what he has left of something once it is granted. A new login gives back the
// stamina of a battle that he could not fight.
struct Wish {
    const char* path;
    std::function<void(RequestData*)> send;
    const char* thing;
    int left, leftAfterLogin;
};

// What goes wrong, what the player reads, and where the box leads.
struct Fault {
    // Decides which button the test taps: `btn_QD` for `SendsAgain`, `btn_QX` for `ToLogin` and
    // `Stays`, none for `NoBox`. Only `ToLogin` may end at the login screen.
    enum Way { SendsAgain, ToLogin, Stays, NoBox };
    const char* order;
    Way way;
    std::string words;
    // False if the server answers with an error instead of doing its work, so the balance has to
    // stay as it was.
    bool isGranted = true;
};

}  // namespace

class FaultsTest : public SessionTest {
protected:
    // Restores the timeout even if a failed assertion ends a test early, so that the next test
    // does not inherit 3 seconds.
    ~FaultsTest() override { Http::setTimeoutForRead(20); }

    // The delay is longer than both timeouts in use, 3 and 20 seconds, so the game gives up first.
    // The big test recognises this order by its pointer, not its text, so its table must use this
    // constant.
    static constexpr const char* tooLate = R"({"do":"late","seconds":60})";

    void becomeRich() {
        logInAs({R"({"coin":5000,"diamond":500,"stamina":60,"items":{"gachacoin_item":2}})"});
    }
    void buyPack() { requests->send_DrawCardsBag("coin"); }
    // Tells only that the overlay exists. It may still be without its spinner.
    static bool isWaiting() { return SystemManager::getInstance()->waitOverlay; }
};

TEST_F(FaultsTest, AreToldAndCostThePlayerNothing) {
    const Wish wishes[] = {
        {"api/login/login", [](RequestData* to) { to->send_getConfig(); }, "coin", 5000, 5000},
        {"api/dungeon/start", [](RequestData* to) { to->send_fightStart(0, "0"); }, "stamina", 55, 59},
        {"api/shop/shopping", [](RequestData* to) { to->send_storeShopping("item", "7", "", ""); }, "diamond",
         440, 440},
        {"api/gacha/gacha", [](RequestData* to) { to->send_DrawCards("coin"); }, "gachacoin_item", 1, 1}};
    const Fault faults[] = {
        {tooLate, Fault::SendsAgain, textOf("key824")},
        {R"({"do":"refuse"})", Fault::SendsAgain, textOf("key824")},
        {R"({"do":"lose"})", Fault::SendsAgain, textOf("key824")},
        {R"({"do":"cut","bytes":30})", Fault::SendsAgain, textOf("key824")},
        {R"({"do":"text","text":"not json"})", Fault::SendsAgain, textOf("key824")},
        {R"({"do":"merge","patch":{"data":null}})", Fault::ToLogin, translated("网络解析错误")},
        {R"({"do":"error","code":3,"msg":"Full moon"})", Fault::ToLogin, "Full moon", false},
        {R"({"do":"error","code":7,"msg":"Half moon"})", Fault::Stays, "Half moon", false},
        {R"({"do":"twice"})", Fault::NoBox, ""}};
    for (const Wish& wish : wishes) {
        for (const Fault& fault : faults) {
            SCOPED_TRACE(std::string(wish.path) + " " + fault.order);
            // Every pass starts from the hub, because a login stage left by the previous fault
            // would spoil the check of the stage below.
            SceneManager::getInctanse()->RunScece(Stage::Hub);
            play(0.1f);
            becomeRich();
            const int before = ownedHere()[wish.thing];
            spoil(wish.path, fault.order);
            // Shortened only after the login, and restored before the button is tapped, so the
            // repeated request has the usual time.
            if (fault.order == tooLate) Http::setTimeoutForRead(3);
            wish.send(requests);
            settle();
            Http::setTimeoutForRead(20);
            if (fault.way != Fault::NoBox) {
                EXPECT_TRUE(isShown(fault.words));
                tap(fault.way == Fault::SendsAgain ? "btn_QD" : "btn_QX");
                play(1);
            }
            EXPECT_FALSE(isWaiting());
            // Compares two truth values, so it also fails if a fault leads to the login when it
            // should not.
            EXPECT_EQ(SceneManager::getInctanse()->m_curStage == Stage::Login, fault.way == Fault::ToLogin);
            if (fault.way == Fault::ToLogin) logIn();
            takeLogin();
            EXPECT_EQ(ownedHere(), ownedThere());
            // For the battle, a reply without data gives 55 + 4 = 59 after the login. Error 3 also
            // leads there, but grants nothing, so the 60 from `before` counts.
            const int left = fault.way == Fault::ToLogin ? wish.leftAfterLogin : wish.left;
            EXPECT_EQ(ownedHere()[wish.thing], fault.isGranted ? left : before);

            wish.send(requests);
            settle();
            EXPECT_FALSE(isWaiting());
            takeLogin();
            EXPECT_EQ(ownedHere(), ownedThere());
        }
    }
}

TEST_F(FaultsTest, AreToldOnTheNextScreenWhenThisOneGoes) {
    becomeRich();
    for (bool isWaitingAlready : {false, true}) {
        SceneManager::getInctanse()->RunScece(Stage::Hub);
        play(0.1f);
        if (isWaitingAlready) buyPack();
        SceneManager::getInctanse()->RunScece(Stage::CardDraw);
        spoil("api/gacha/gacha", R"({"do":"refuse"})");
        requests->send_DrawCards("coin");
        settle();
        ASSERT_TRUE(isShown(textOf("key824")));
        tap("btn_QD");
        play(1);
        EXPECT_FALSE(isWaiting());
    }
}

TEST_F(FaultsTest, CanBeLeftForTheLoginScreen) {
    becomeRich();
    spoil("api/gacha/buy_gacha_item", R"({"do":"lose"})");
    buyPack();
    settle();
    tap("btn_QX");
    play(1);
    EXPECT_EQ(SceneManager::getInctanse()->m_curStage, Stage::Login);
    EXPECT_FALSE(isWaiting());
    logIn();
    // The lost reply belongs to a purchase that went through: 5000 - 500 = 4500.
    EXPECT_EQ(ownedHere()["coin"], 4500);
    EXPECT_EQ(ownedHere(), ownedThere());
}

// Back at the login screen out of a scripted battle, the player fights it again, and its team stays in it.
TEST_F(FaultsTest, LeadBackIntoAScriptedBattle) {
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
    // From this step on, the same call leads to the hub instead of back into the battle.
    change(R"({"newbie_step":8})");
    scenes->RunScece(Stage::Login);
    logIn();
    requests->gotoMianOrNewBie();
    EXPECT_EQ(scenes->m_curStage, Stage::Hub);
    EXPECT_EQ(MaskLayer::getInstance()->tutorialMaster, nullptr);
}

// The next fight is a new one, with the player's own team, and the player may be another.
TEST_F(FaultsTest, LeaveNothingOfAnOldFight) {
    becomeRich();
    game->specialMaster = owned(new Master);
    // Sets the leftovers by hand instead of playing the fights. The login has to clear each of
    // them.
    game->arenaFightReady = game->replayPending = game->capitalAwardPending = true;
    game->cityWarInfo = std::make_unique<CityWarAttribute>();
    SceneManager::getInctanse()->RunScece(Stage::Login);
    logIn();
    takeLogin();
    EXPECT_EQ(game->specialMaster, nullptr);
    EXPECT_FALSE(game->arenaFightReady || game->replayPending);
    EXPECT_FALSE(game->capitalAwardPending || game->cityWarInfo);
}

TEST_F(FaultsTest, ReachNobodyWhoHasLeft) {
    logInAs({R"({"lv":20,"coin":5000,"cities":{"0":{"status":2},"1":{"status":0}}})"});
    spoil("api/city/open_city", late);
    requests->send_WillConquerCityName("1");  // the answer opens its map
    SceneManager::getInctanse()->RunScece(Stage::Login);
    play(0.1f);
    EXPECT_EQ(SceneManager::getInctanse()->m_curStage, Stage::Login);
    // The gold is spent on the server, so the request did arrive. Without this, the check of the
    // stage would also pass if nothing had been sent.
    EXPECT_LT(ownedThere()["coin"], 5000);
}

// The end of a guide is reported without covering the screen, so other requests go out beside it.
TEST_F(FaultsTest, ReportsBesideOtherRequestsKeepTheirOwnReplies) {
    // Delays each of the two replies in turn, so they arrive in both orders. Each listener must
    // still hear its own reply exactly once.
    for (const char* slower : {"api/charactor/turn_guide_flags", "api/dungeon/start"}) {
        SCOPED_TRACE(slower);
        becomeRich();
        game->guideEndBlocked = true;
        game->guideFlagName = "city";
        Ear guide("newbiesetmaincity"), battle("cmd_startfight");
        spoil(slower, late);
        requests->send_NewBieEndFlag("city");
        EXPECT_FALSE(isWaiting());
        requests->send_fightStart(0, "0");
        EXPECT_TRUE(isWaiting());
        settle();
        EXPECT_EQ(guide.heard, 1);
        EXPECT_EQ(battle.heard, 1);
        EXPECT_FALSE(isWaiting());
        EXPECT_EQ(ownedHere(), ownedThere());
    }
}

// A purchase for money is reported whenever the payment is through, also beside another one.
TEST_F(FaultsTest, NoReplyBringsBackWhatHasBeenSpentSince) {
    for (const char* fault : {late, R"({"do":"lose"})"}) {
        SCOPED_TRACE(fault);
        becomeRich();
        spoil("api/gacha/buy_gacha_item", fault);
        buyPack();
        buyPack();
        settle();
        if (isShown("btn_QD")) tap("btn_QD");  // the first is sent again
        play(1);
        // Both purchases count: 5000 - 2 * 500 = 4000. A late or repeated first reply must not
        // bring back the 4500 that was right before the second purchase.
        EXPECT_EQ(ownedHere()["coin"], 4000);
        EXPECT_EQ(ownedHere(), ownedThere());
    }
}

TEST_F(FaultsTest, AFailedRequestIsTheOneThatIsSentAgain) {
    becomeRich();
    spoil("api/gacha/buy_gacha_item", tooLate);
    Http::setTimeoutForRead(3);
    buyPack();
    // Goes out after the purchase, so the failed request is not the latest one. A repeat of the
    // latest would send the wrong request.
    requests->send_NewBieEndFlag("conquer");
    EXPECT_TRUE(SystemManager::getInstance()->waitOverlay->isVisible());
    settle();
    Http::setTimeoutForRead(20);
    EXPECT_TRUE(isShown(textOf("key824")));
    // Comes right before the tap, so that `lastSeen` tells about the repeat and not about the
    // first attempt.
    control("seen", "{}");
    tap("btn_QD");
    play(1);
    EXPECT_EQ(lastSeen(), R"({U,"gacha_type":"coin"})");
    EXPECT_FALSE(isWaiting());
    EXPECT_EQ(ownedHere()["coin"], 4500);
    EXPECT_EQ(ownedHere(), ownedThere());
}

TEST_F(FaultsTest, ASlowReplyIsWaitedForWithASpinner) {
    becomeRich();
    ownServer.halt();
    buyPack();
    const auto frames = [](int count) {
        while (count-- > 0) Director::getInstance()->step(1.f / 60);
    };
    const auto* overlay = SystemManager::getInstance()->waitOverlay.get();
    // 170 frames are about 2.8 seconds and 190 about 3.2, so the spinner has to appear around the
    // third second. `overlay` does not own the layer and must not be used once the reply has
    // removed it.
    frames(170);
    EXPECT_TRUE(overlay->getChildren()[0]->getChildren().empty());
    frames(20);
    EXPECT_EQ(overlay->getChildren()[0]->getChildren().size(), 2u);
    ownServer.wake();
    settle();
    EXPECT_FALSE(isWaiting());
}

// There is no login screen yet to go back to.
TEST_F(FaultsTest, WhoGivesUpOnTheFirstScreenLeavesTheGame) {
    SceneManager::getInctanse()->m_curStage = Stage::Updater;
    // The order matters: the check at the start of the second pass shows that `btn_QD` did not end
    // the game.
    for (const char* button : {"btn_QD", "btn_QX"}) {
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
