// The screen on which players buy card packs and open them: they drag a pack into the circle and turn its
// cards.
#include <functional>
#include <numeric>

#include "CoreFight/Cards/CardSprite.h"
#include "SessionTest.h"
#include "engine/base/Format.h"

namespace {

// The circle position lies well inside the accepted rectangle, which spans x 755 to 1025 and y 215
// to 535. The outside position misses it on both axes.
constexpr Vec2 goldPack{230, 575}, diamondPack{230, 250}, circle{895, 375}, outsideCircle{600, 120};
// The order is left, right, middle, and turnCards() taps them in this order, so the cards are not
// simply turned from left to right.
constexpr Vec2 newCards[] = {{270, 405}, {1070, 405}, {670, 405}};  // face down, after a pack has opened

// Whatever goes wrong with a pack, the next one must open. After each test, the game and the server must
// agree on what the player owns.
class CardPackTest : public SessionTest {
protected:
    // Must match the two item counts in the record that openScreen() sends.
    static constexpr int packsAtStart = 2;                  // of each kind
    static constexpr float slowly = 0.6f, quickly = 0.05f;  // the seconds between two taps on cards

    // Every test starts with a fresh player on this screen. A test that needs a different record
    // calls openScreen() again, which replaces this player with a new one.
    CardPackTest() { openScreen(); }
    void TearDown() override { expectServerAgrees(); }

    // Logs in a new player who has two packs of each kind. `patch` changes the player's record first.
    void openScreen(const std::string& patch = "{}") {
        // Without daily tasks, opening a pack finishes none, so no announcement gets in the way of
        // the cards. The test of the announcement patches a task in.
        logInAs({R"({"lv":10,"coin":5000,"diamond":900,"items":{"gachacoin_item":2,"gachadiamond_item":2},
                     "guidesDone":["gacha"],"dailyTasks":[]})",
                 patch});
        open(Stage::CardDraw);
    }

    // Leaves enough time for a pack to open, or to fly back to its place.
    static void awaitPack() {
        constexpr float secondsUntilCardsCanBeTurned = 2;
        play(secondsUntilCardsCanBeTurned);
    }
    // Turns the three cards of an opened pack and leaves them on the screen. The button is checked
    // before each tap, so it may appear only after the third one. The names are compared at the
    // end, when all cards are face up.
    static void turnCards(float pauseSeconds = slowly) {
        awaitPack();
        for (Vec2 card : newCards) {
            EXPECT_FALSE(isShown(closeNoticeButton))
                << "The button must not appear before all cards have been turned.";
            tap(card);
            play(pauseSeconds);
        }
        awaitShown(closeNoticeButton);
        for (const std::string& name : namesOfNewCards()) EXPECT_TRUE(isShown(name)) << name;
    }
    // The names are read after the tap, so game->gachaCards must still hold the cards of this pack
    // at that moment. Waiting for them to disappear keeps the next drag from starting too early.
    static void takeCards() {
        tap(closeNoticeButton);
        for (const std::string& name : namesOfNewCards()) awaitHidden(name);
    }
    static std::vector<std::string> namesOfNewCards() {
        std::vector<std::string> names;
        // A pack may hold the same card twice. Its name is then listed twice, which only repeats a
        // check.
        for (const std::string& card : game->gachaCards)
            names.push_back(game->getTargetIndexCardBase(card)->name);
        return names;
    }
    // A test that expects an announcement after the cards has to call the two steps itself: the
    // announcement has the same close button, and the last check here demands that this button is
    // gone.
    static void turnAndTakeCards(float pauseSeconds = slowly) {
        turnCards(pauseSeconds);
        takeCards();
        EXPECT_FALSE(isShown(closeNoticeButton));
    }

    // Asks the server rather than the game, so the tests see whether a pack has really been used
    // up.
    static int goldPacks() { return ownedOnServer()["gachacoin_item"]; }
    // Adds up copies, not different cards. A player with two copies of one card and one of another
    // owns 3, and a pack adds 3 even if it repeats cards that the player has.
    int ownedCards() const {
        const auto& cards = game->myMaster->cards;
        return std::accumulate(cards.begin(), cards.end(), 0,
                               [](int sum, const CardSprite* card) { return sum + card->num; });
    }
    // Also returns to the hub.
    void expectNextPackToOpen() {
        // Needs a gold pack that is left over: of the two at the start, a test may use one before
        // this call, and the count then goes from 1 to 0. Nothing on the pack screen can be tested
        // afterwards without opening it again.
        const int before = goldPacks();
        ASSERT_GT(before, 0);
        drag(goldPack, circle);
        turnAndTakeCards();
        EXPECT_EQ(goldPacks(), before - 1);
        tapAndWait(cardBackButton);
        EXPECT_EQ(stage(), Stage::Hub);
    }
};

// --- Buying

TEST_F(CardPackTest, PacksCostTheDisplayedPrice) {
    const int gold = game->myMaster->coin, diamonds = game->myMaster->diamond;
    EXPECT_EQ(textIn(goldPackPrice), std::to_string(game->gachaCoin));
    EXPECT_EQ(textIn(diamondPackPrice), std::to_string(game->gachaDiamond));
    tapAndWait(buyGoldPackButton);
    EXPECT_TRUE(isShown("It is yours!"));
    letMessageFade();
    tapAndWait(buyDiamondPackButton);
    EXPECT_EQ(game->myMaster->coin, gold - game->gachaCoin);
    EXPECT_EQ(game->myMaster->diamond, diamonds - game->gachaDiamond);
    EXPECT_EQ(game->allItems.gachaCoinItem, packsAtStart + 1);
    EXPECT_EQ(game->allItems.gachaDiamondItem, packsAtStart + 1);
}

TEST_F(CardPackTest, PacksThatAreTooExpensiveCannotBeBought) {
    // The prices come from the game that the constructor has started. The new player gets exactly
    // one coin and one diamond too few, which tests the limit itself.
    const int gold = game->gachaCoin - 1, diamonds = game->gachaDiamond - 1;
    openScreen(format(R"({"coin":%d,"diamond":%d})", gold, diamonds));
    tapAndWait(buyGoldPackButton);
    EXPECT_TRUE(isShown(format("You have %d gold. This costs more.", gold)));
    letMessageFade();
    tapAndWait(buyDiamondPackButton);
    EXPECT_TRUE(isShown("You need more diamonds."));
    EXPECT_EQ(game->allItems.gachaCoinItem, packsAtStart);
    EXPECT_EQ(game->allItems.gachaDiamondItem, packsAtStart);
}

TEST_F(CardPackTest, TheShopButtonIsLockedWhileAPackOpens) {
    // All delays are shorter than the two seconds that awaitPack() allows for opening, so the tap
    // on the shop button comes while the pack is still busy. It must neither leave the screen nor
    // stop the cards from appearing.
    for (float secondsAfterDrop : {0.f, 0.1f, 0.5f, 1.f}) {
        openScreen();
        drag(goldPack, circle);
        play(secondsAfterDrop);
        tap(goldButton);
        turnAndTakeCards();
        EXPECT_EQ(stage(), Stage::CardDraw) << secondsAfterDrop;
    }
    // The lock must end with the pack: once the cards of the last round are taken, the same button
    // opens the shop.
    tapAndWait(goldButton);
    EXPECT_EQ(stage(), Stage::Store);
    EXPECT_EQ(game->storeTab, ShopTab::Gold);
}

// --- Opening

TEST_F(CardPackTest, APackContainsThreeCards) {
    const int before = ownedCards();
    drag(goldPack, circle);
    turnAndTakeCards(slowly);
    EXPECT_EQ(ownedCards(), before + 3);
    EXPECT_EQ(game->allItems.gachaCoinItem, packsAtStart - 1);

    drag(diamondPack, circle);
    // With this pause, the third card is tapped only 0.1 seconds after the first, so the cards are
    // turned while the previous ones may still be moving.
    turnAndTakeCards(quickly);
    EXPECT_EQ(ownedCards(), before + 6);
    EXPECT_EQ(game->allItems.gachaDiamondItem, packsAtStart - 1);
}

TEST_F(CardPackTest, NoRequestIsSentWithoutAPack) {
    openScreen(R"({"items":{"gachacoin_item":0}})");
    // Logging in and opening the screen send requests of their own, so the record of requests is
    // cleared just before the drag.
    forgetRequests();
    drag(goldPack, circle);
    awaitPack();
    EXPECT_FALSE(hasReceivedRequests());
}

// Packs are accepted in a rectangle in the middle of the circle.
TEST_F(CardPackTest, APackOpensOnlyInsideTheCircle) {
    // These points lie on the four edges, which still count as inside. Each of the first four
    // points in the next list is one unit further out: x 755 opens the pack, x 754 does not.
    constexpr Vec2 justInside[] = {{755, 300}, {1025, 300}, {900, 215}, {900, 535}};
    constexpr Vec2 outside[] = {{754, 300},  {1026, 300}, {900, 214}, {900, 536},
                                {-300, 900}, backCorner,  goldPack};
    for (Vec2 place : justInside) {
        SCOPED_TRACE(testing::Message() << place.x << " " << place.y);
        openScreen();
        drag(goldPack, place);
        awaitPack();
        EXPECT_EQ(goldPacks(), packsAtStart - 1);
    }
    for (Vec2 place : outside) {
        SCOPED_TRACE(testing::Message() << place.x << " " << place.y);
        openScreen();
        drag(goldPack, place);
        awaitPack();
        EXPECT_EQ(goldPacks(), packsAtStart);
        // The next drag starts at the pack's usual place, so it also proves that the rejected pack
        // has flown back and can be picked up again.
        expectNextPackToOpen();
    }
}

TEST_F(CardPackTest, OnlyTheFingerThatHoldsThePackMovesIt) {
    const struct {
        const char* what;
        std::function<void()> touch;
    } interruptions[] = {
        {"a phone call cancels the touch", [] { drag(goldPack, circle, TouchPhase::Cancelled); }},
        {"another finger taps into the circle",
         [] {
             // Finger 1 lifts inside the circle while the first finger still holds the pack. Only
             // the first finger's end counts, and that is outside.
             finger(TouchPhase::Began, goldPack);
             finger(TouchPhase::Began, circle, 1);
             finger(TouchPhase::Ended, circle, 1);
             finger(TouchPhase::Moved, outsideCircle);
             finger(TouchPhase::Ended, outsideCircle);
         }},
        {"another finger was on the screen before",
         [] {
             // Here finger 1 comes first, so the finger with the pack is not the first one on the
             // screen. If the pack followed finger 1, it would land in the circle and open.
             finger(TouchPhase::Began, outsideCircle, 1);
             finger(TouchPhase::Began, goldPack);
             finger(TouchPhase::Moved, circle, 1);
             finger(TouchPhase::Ended, circle, 1);
             finger(TouchPhase::Ended, outsideCircle);
         }},
        {"another finger taps the back button",
         [] {
             // The pack is already over the circle when finger 1 taps the back button. The screen
             // must stay open, and the pack must follow its own finger out again.
             finger(TouchPhase::Began, goldPack);
             finger(TouchPhase::Moved, circle);
             finger(TouchPhase::Began, backCorner, 1);
             finger(TouchPhase::Ended, backCorner, 1);
             finger(TouchPhase::Ended, outsideCircle);
         }},
    };
    for (const auto& interruption : interruptions) {
        SCOPED_TRACE(interruption.what);
        openScreen();
        // Measured before the touch, as the resting place to which the pack has to return.
        const float column = placeOf(packPicture).x;
        interruption.touch();
        awaitPack();
        EXPECT_EQ(goldPacks(), packsAtStart);
        EXPECT_EQ(placeOf(packPicture).x, column) << "The pack is back among the others.";
        expectNextPackToOpen();
    }
}

TEST_F(CardPackTest, AFinishedTaskIsAnnouncedAfterTheNewCardsHaveBeenShown) {
    constexpr const char* taskToOpenOnePack = R"({"dailyTasks":[{"task":4}]})";
    openScreen(taskToOpenOnePack);
    drag(goldPack, circle);
    turnCards();
    EXPECT_FALSE(isShown("Daily task complete!"));
    takeCards();
    awaitShown("Daily task complete!");
    tapAndWait(closeNoticeButton);
    expectNextPackToOpen();
}

// --- Failed requests

class FailedPackTest : public CardPackTest {
protected:
    // The fault is set up before the drag, because dropping the pack sends the request.
    void openPackWithFault(const char* fault) {
        spoil("api/gacha/gacha", fault);
        drag(goldPack, circle);
    }
};

TEST_F(FailedPackTest, ALateReplyStillDeliversTheCards) {
    // Longer than the two seconds after which the cards can normally be turned, so the screen has
    // to wait for the reply and not just for its animation.
    constexpr float secondsWithoutReply = 3;
    openPackWithFault(late);
    playWithoutReplies(secondsWithoutReply);
    turnAndTakeCards();
    EXPECT_EQ(goldPacks(), packsAtStart - 1);
    expectNextPackToOpen();
}

TEST_F(FailedPackTest, ARefusedPackStaysClosed) {
    openPackWithFault(refusal);
    closeRefusal();
    EXPECT_EQ(goldPacks(), packsAtStart);
    expectNextPackToOpen();
}

// Two requests reach the server for one pack. Its count must go from 2 to 1, not to 0, and the
// repeated request must still bring the cards.
TEST_F(FailedPackTest, APackIsOpenedOnlyOnceIfTheReplyIsLost) {
    openPackWithFault(loseReply);
    sendAgain();
    turnAndTakeCards();
    EXPECT_EQ(goldPacks(), packsAtStart - 1);
    expectNextPackToOpen();
}

TEST_F(FailedPackTest, AReplyWithoutCardsDoesNotBlockTheScreen) {
    // The pack is used up on the server although the reply names no cards. There is nothing to
    // turn, so the test only waits and then opens the second pack.
    constexpr const char* removeCardsFromReply = R"({"do":"merge","patch":{"data":{"get_cards":null}}})";
    openPackWithFault(removeCardsFromReply);
    awaitPack();
    EXPECT_EQ(goldPacks(), packsAtStart - 1);
    expectNextPackToOpen();
}

}  // namespace
