/*
 * Drags card packs into a circle on the card screen, turns over the three cards and closes them,
 * with purchases, stray fingers and failed requests in between. The fixture logs in with a fixed
 * player and opens the screen before each test, and its destructor compares what game and server
 * say the player owns. Tests with several cases call openScreen again to start each one afresh.
 * After an error, expectNextPackToOpen shows that the screen still works, which uses up a gold
 * pack and ends on the hub.
 */
#include <functional>
#include <numeric>

#include "CoreFight/Cards/CardSprite.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/scene/Touch.h"
#include "host/NodeTree.h"

namespace {

// Two packs of each kind allow one to be opened and another to follow. The empty task list keeps
// task announcements away, except in the test that adds a task.
constexpr const char* player = R"({"lv":10,"coin":5000,"diamond":900,
    "items":{"gachacoin_item":2,"gachadiamond_item":2},"guidesDone":["gacha"],"dailyTasks":[]})";
constexpr Vec2 goldPack{230, 575}, diamondPack{230, 250}, circle{895, 375}, outsideCircle{600, 120};

// Opens card packs by dragging them into the circle. After each error, the next pack must open, and game and
// server must agree on what the player owns.
class DrawScreenTest : public SessionTest {
protected:
    DrawScreenTest() { openScreen(); }
    ~DrawScreenTest() override { EXPECT_EQ(ownedHere(), ownedThere()); }

    // The patch comes after the player's record and overrides it: {"items":{"gachacoin_item":3}}
    // gives three gold packs instead of two.
    void openScreen(const std::string& patch = "{}") {
        logInAs({player, patch});
        SceneManager::getInctanse()->RunScece(Stage::CardDraw);
        play(1);
    }
    // Turns over the three cards of a pack.
    static void turnCards(float pauseSeconds = 0.6f) {
        play(2);
        for (Vec2 back : {Vec2(270, 405), Vec2(1070, 405), Vec2(670, 405)}) {
            // The button that closes the cards must stay hidden until the last card has been
            // tapped.
            EXPECT_FALSE(isShown(closeNoticeButton));
            Player::tap(back);
            play(pauseSeconds);
        }
        // The last card gets one second in all, whatever the pause: 0.6 + 0.4 or 0.05 + 0.95. The
        // pause must therefore not exceed 1.
        play(1 - pauseSeconds);
        auto* game = CGameData::getInstance();
        for (const std::string& card : game->gachaCards)
            EXPECT_TRUE(isShown(game->getTargetIndexCardBase(card)->name)) << card;
    }
    static void takeCards(float pauseSeconds = 0.6f) {
        turnCards(pauseSeconds);
        Player::tap(closeNoticeButton);
        play(1.3f);
        EXPECT_FALSE(isShown(closeNoticeButton));
    }
    static float leftEdgeOfTopPack() {
        const Node* pack = shown(packPicture);
        return pack ? pack->convertToWorldSpace({}).x : 0;
    }
    // Asks the server, so a pack counts as spent only once the server has taken it.
    int goldPacks() { return ownedThere()["gachacoin_item"]; }
    // Adds up copies instead of counting entries, so a pack that holds a card the player already
    // owns still adds three.
    int ownedCards() const {
        const auto& cards = game->myMaster->cards;
        return std::accumulate(cards.begin(), cards.end(), 0,
                               [](int sum, const CardSprite* card) { return sum + card->num; });
    }
    // Needs at least one gold pack on the server and leaves the card screen. A caller that wants
    // to go on must open the screen again.
    void expectNextPackToOpen() {
        const int before = goldPacks();
        ASSERT_GT(before, 0);
        drag(goldPack, circle);
        takeCards();
        EXPECT_EQ(goldPacks(), before - 1);
        Player::tap(cardBackButton);
        play(1);
        EXPECT_EQ(SceneManager::getInctanse()->m_curStage, Stage::Hub);
    }
};

TEST_F(DrawScreenTest, GoldAndDiamondPacksCanBeBoughtAndOpened) {
    EXPECT_EQ(textOf(shown(goldPackPrice)), std::to_string(game->gachaCoin));
    EXPECT_EQ(textOf(shown(diamondPackPrice)), std::to_string(game->gachaDiamond));
    tap(buyGoldPackButton);
    play(0.5f);
    EXPECT_TRUE(isShown("It is yours!"));
    EXPECT_TRUE(isShown("3") && isShown("2")) << "one more gold pack";
    play(2.5f);
    tap(buyDiamondPackButton);
    play(3);
    EXPECT_EQ(game->myMaster->coin, 5000 - game->gachaCoin);
    EXPECT_EQ(game->myMaster->diamond, 900 - game->gachaDiamond);
    // The second pack is turned over with only 0.05 seconds between taps, so quick tapping is
    // covered too.
    for (auto [pack, pauseSeconds] : {std::pair(goldPack, 0.6f), std::pair(diamondPack, 0.05f)}) {
        const int before = ownedCards();
        drag(pack, circle);
        takeCards(pauseSeconds);
        EXPECT_EQ(ownedCards(), before + 3);
    }
    // Two at the start, one bought and one opened leave two.
    EXPECT_EQ(game->allItems.gachaCoinItem, 2);
    EXPECT_EQ(game->allItems.gachaDiamondItem, 2);

    // One coin and one diamond too few, and no gold packs, so both purchases and the drag below
    // must fail.
    openScreen(format(R"({"coin":%d,"diamond":%d,"items":{"gachacoin_item":0}})", game->gachaCoin - 1,
                      game->gachaDiamond - 1));
    for (auto [button, complaint] : {std::pair(buyGoldPackButton, "You have %d gold. This costs more."),
                                     std::pair(buyDiamondPackButton, "You need more diamonds.")}) {
        tap(button);
        play(0.5f);
        EXPECT_TRUE(isShown(format(complaint, game->myMaster->coin)));
        play(3);
    }
    drag(goldPack, circle);
    play(1);
    EXPECT_FALSE(isShown("OK")) << "Without a pack, the game sends no request that the server would refuse.";
    EXPECT_EQ(goldPacks(), 0);
}

TEST_F(DrawScreenTest, APackOpensOnlyInsideTheCircle) {
    struct Case {
        Vec2 place;
        bool opens;
    };
    // Pairs of points one unit apart mark the borders, which still count as inside: x from 755 to
    // 1025 and y from 215 to 535. The others lie off the screen, on the back button and where the
    // pack started.
    const Case cases[] = {{{755, 300}, true},   {{754, 300}, false}, {{1025, 300}, true},
                          {{1026, 300}, false}, {{900, 215}, true},  {{900, 214}, false},
                          {{900, 535}, true},   {{900, 536}, false}, {{-300, 900}, false},
                          {{1289, 700}, false}, {goldPack, false}};
    for (const Case& one : cases) {
        SCOPED_TRACE(testing::Message() << one.place.x << " " << one.place.y);
        openScreen();
        drag(goldPack, one.place);
        play(1);
        EXPECT_EQ(goldPacks(), one.opens ? 1 : 2);
        // A pack that opened leaves its cards on the screen, and the next case logs in again.
        if (!one.opens) expectNextPackToOpen();
    }
}

TEST_F(DrawScreenTest, OnlyTheFingerThatHoldsThePackMovesIt) {
    const std::pair<const char*, std::function<void()>> interruptions[] = {
        {"a phone call cancels the touch", [] { drag(goldPack, circle, TouchPhase::Cancelled); }},
        {"another finger taps into the circle",
         [] {
             // Finger 0 holds the pack throughout. Finger 1 lifts inside the circle, which must
             // not count as dropping the pack there.
             finger(TouchPhase::Began, goldPack);
             finger(TouchPhase::Began, circle, 1);
             finger(TouchPhase::Ended, circle, 1);
             finger(TouchPhase::Moved, outsideCircle);
             finger(TouchPhase::Ended, outsideCircle);
         }},
        {"another finger was on the screen before",
         [] {
             // Here the other finger touches first, so the pack must follow the finger that picked
             // it up, not the one that came first.
             finger(TouchPhase::Began, outsideCircle, 1);
             finger(TouchPhase::Began, goldPack);
             finger(TouchPhase::Moved, circle, 1);
             finger(TouchPhase::Ended, circle, 1);
             finger(TouchPhase::Ended, outsideCircle);
         }},
        {"another finger taps the back button",
         [] {
             // The back button is tapped while the pack hangs over the circle. The screen must
             // stay open, and the later drop outside must return the pack.
             finger(TouchPhase::Began, goldPack);
             finger(TouchPhase::Moved, circle);
             finger(TouchPhase::Began, {1289, 700}, 1);
             finger(TouchPhase::Ended, {1289, 700}, 1);
             finger(TouchPhase::Ended, outsideCircle);
         }},
    };
    for (const auto& [what, interrupt] : interruptions) {
        SCOPED_TRACE(what);
        openScreen();
        const float column = leftEdgeOfTopPack();
        interrupt();
        play(1);
        EXPECT_EQ(goldPacks(), 2);
        EXPECT_EQ(leftEdgeOfTopPack(), column) << "The pack is back in its place.";
        expectNextPackToOpen();
    }
}

TEST_F(DrawScreenTest, TheShopButtonIsLockedWhileAPackOpens) {
    // Taps the shop button at several moments after the drop. Each tap must be ignored, not
    // carried out later when the cards are closed.
    for (float seconds : {0.f, 0.1f, 0.5f, 1.f}) {
        openScreen();
        drag(goldPack, circle);
        play(seconds);
        tap(goldButton);
        takeCards();
        EXPECT_EQ(stage(), Stage::CardDraw) << seconds;
    }
    // The cards of the last round are closed now, so the same button must work again.
    tap(goldButton);
    play(1);
    EXPECT_EQ(stage(), Stage::Store);
    EXPECT_EQ(game->storeTab, 3) << "the tab that sells gold";
}

TEST_F(DrawScreenTest, AFinishedTaskIsAnnouncedOnceTheNewCardsAreClosed) {
    openScreen(R"({"dailyTasks":[{"task":4}]})");  // open a pack
    drag(goldPack, circle);
    turnCards();
    // The task is already fulfilled, but its notice must wait until the cards are gone.
    EXPECT_FALSE(isShown("Daily task complete!"));
    tap(closeNoticeButton);
    play(1.3f);
    EXPECT_TRUE(isShown("Daily task complete!"));
    tap(closeNoticeButton);
    play(0.5f);
    expectNextPackToOpen();
}

TEST_F(DrawScreenTest, TheNextPackOpensAfterAFailedRequest) {
    struct Case {
        const char *fault, *button;
        int packsLeft;
        bool hasCards;
    };
    // Each case starts with three packs. A late or lost reply still costs one pack and brings the
    // cards, a refusal costs nothing, and a reply without cards leaves two packs and nothing to
    // turn over.
    const Case cases[] = {
        {late, "", 2, true},
        {refusal, "OK", 3, false},
        {R"({"do":"merge","patch":{"data":{"get_cards":null}}})", "", 2, false},
        {loseReply, okButton, 2, true},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.fault);
        openScreen(R"({"items":{"gachacoin_item":3}})");
        spoil("api/gacha/gacha", one.fault);
        drag(goldPack, circle);
        // This compares pointers, so the case has to use the constant itself and not a literal
        // with the same text.
        if (one.fault == late) playWithoutReplies(3);
        play(0.5f);
        if (*one.button) {
            tap(one.button);
            play(1);
        }
        if (one.hasCards) takeCards();
        play(2);
        EXPECT_EQ(goldPacks(), one.packsLeft);
        expectNextPackToOpen();
    }
}

}  // namespace
