// The screen on which players buy card packs and open them: they drag a pack into the circle and turn its
// cards.
#include <functional>
#include <numeric>

#include "CoreFight/Cards/CardSprite.h"
#include "SessionTest.h"
#include "engine/base/Format.h"

namespace {

constexpr Vec2 goldPack{230, 575}, diamondPack{230, 250}, circle{895, 375}, outsideCircle{600, 120};

// Whatever goes wrong with a pack, the next one must open. After each test, the game and the server must
// agree on what the last player owns.
class CardPackTest : public SessionTest {
protected:
    static constexpr float turnSeconds = 1;  // until a card has turned

    CardPackTest() { openScreen(); }
    void TearDown() override { expectServerAgrees(); }

    // Logs in a new player who has two packs of each kind. `patch` changes the player's record first.
    void openScreen(const std::string& patch = "{}") {
        logInAs({R"({"lv":10,"coin":5000,"diamond":900,"items":{"gachacoin_item":2,"gachadiamond_item":2},
                     "guidesDone":["gacha"],"dailyTasks":[]})",
                 patch});
        open(Stage::CardDraw);
    }

    static void turnCards(float pauseSeconds = 0.6f) {
        play(2);  // the pack opens
        for (Vec2 card : {Vec2(270, 405), Vec2(1070, 405), Vec2(670, 405)}) {
            EXPECT_FALSE(isShown(closeNoticeButton))
                << "The button must not appear before all cards have been turned.";
            tap(card);
            play(pauseSeconds);
        }
        play(turnSeconds - pauseSeconds);  // until the last card has turned, too
        auto* game = CGameData::getInstance();
        for (const std::string& card : game->gachaCards)
            EXPECT_TRUE(isShown(game->getTargetIndexCardBase(card)->name)) << card;
    }
    static void takeCards() {
        tap(closeNoticeButton);
        play(1.3f);  // the cards fly away
    }
    static void turnAndTakeCards(float pauseSeconds = 0.6f) {
        turnCards(pauseSeconds);
        takeCards();
        EXPECT_FALSE(isShown(closeNoticeButton));
    }

    static int goldPacks() { return ownedOnServer()["gachacoin_item"]; }
    int ownedCards() const {
        const auto& cards = game->myMaster->cards;
        return std::accumulate(cards.begin(), cards.end(), 0,
                               [](int sum, const CardSprite* card) { return sum + card->num; });
    }
    // Afterwards, the player is in the hub.
    void expectNextPackToOpen() {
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
    EXPECT_EQ(textIn(goldPackPrice), std::to_string(game->gachaCoin));
    EXPECT_EQ(textIn(diamondPackPrice), std::to_string(game->gachaDiamond));
    tapAndWait(buyGoldPackButton);
    EXPECT_TRUE(isShown("It is yours!"));
    letMessageFade();
    tapAndWait(buyDiamondPackButton);
    EXPECT_EQ(game->myMaster->coin, 5000 - game->gachaCoin);
    EXPECT_EQ(game->myMaster->diamond, 900 - game->gachaDiamond);
    EXPECT_EQ(game->allItems.gachaCoinItem, 3);
    EXPECT_EQ(game->allItems.gachaDiamondItem, 3);
}

TEST_F(CardPackTest, PacksThatAreTooExpensiveCannotBeBought) {
    const int gold = game->gachaCoin - 1, diamonds = game->gachaDiamond - 1;
    openScreen(format(R"({"coin":%d,"diamond":%d})", gold, diamonds));
    tapAndWait(buyGoldPackButton);
    EXPECT_TRUE(isShown(format("You have %d gold. This costs more.", gold)));
    letMessageFade();
    tapAndWait(buyDiamondPackButton);
    EXPECT_TRUE(isShown("You need more diamonds."));
    EXPECT_EQ(game->allItems.gachaCoinItem, 2);
    EXPECT_EQ(game->allItems.gachaDiamondItem, 2);
}

TEST_F(CardPackTest, TheShopButtonIsLockedWhileAPackOpens) {
    for (float seconds : {0.f, 0.1f, 0.5f, 1.f}) {
        openScreen();
        drag(goldPack, circle);
        play(seconds);
        tap(goldButton);
        turnAndTakeCards();
        EXPECT_EQ(stage(), Stage::CardDraw) << seconds;
    }
    tapAndWait(goldButton);
    EXPECT_EQ(stage(), Stage::Store);
    EXPECT_EQ(game->storeTab, ShopTab::Gold);
}

// --- Opening

TEST_F(CardPackTest, APackContainsThreeCards) {
    constexpr float slowly = 0.6f, quickly = 0.05f;
    for (auto [pack, pauseSeconds] : {std::pair(goldPack, slowly), {diamondPack, quickly}}) {
        const int before = ownedCards();
        drag(pack, circle);
        turnAndTakeCards(pauseSeconds);
        EXPECT_EQ(ownedCards(), before + 3);
    }
    EXPECT_EQ(game->allItems.gachaCoinItem, 1);
    EXPECT_EQ(game->allItems.gachaDiamondItem, 1);
}

TEST_F(CardPackTest, WithoutAPackNothingIsRequested) {
    openScreen(R"({"items":{"gachacoin_item":0}})");
    forgetRequests();
    drag(goldPack, circle);
    play(1);
    EXPECT_FALSE(hasReceivedRequests());
}

// Packs are accepted in a rectangle in the middle of the circle.
TEST_F(CardPackTest, APackOpensOnlyInsideTheCircle) {
    const struct {
        Vec2 place;
        bool opens;
    } cases[] = {{{755, 300}, true},   {{754, 300}, false}, {{1025, 300}, true}, {{1026, 300}, false},
                 {{900, 215}, true},   {{900, 214}, false}, {{900, 535}, true},  {{900, 536}, false},
                 {{-300, 900}, false}, {backCorner, false}, {goldPack, false}};
    for (const auto& one : cases) {
        SCOPED_TRACE(testing::Message() << one.place.x << " " << one.place.y);
        openScreen();
        drag(goldPack, one.place);
        play(1);
        EXPECT_EQ(goldPacks(), one.opens ? 1 : 2);
        if (!one.opens) expectNextPackToOpen();
    }
}

TEST_F(CardPackTest, OnlyTheFingerThatHoldsThePackMovesIt) {
    const std::pair<const char*, std::function<void()>> interruptions[] = {
        {"a phone call cancels the touch", [] { drag(goldPack, circle, TouchPhase::Cancelled); }},
        {"another finger taps into the circle",
         [] {
             finger(TouchPhase::Began, goldPack);
             finger(TouchPhase::Began, circle, 1);
             finger(TouchPhase::Ended, circle, 1);
             finger(TouchPhase::Moved, outsideCircle);
             finger(TouchPhase::Ended, outsideCircle);
         }},
        {"another finger was on the screen before",
         [] {
             finger(TouchPhase::Began, outsideCircle, 1);
             finger(TouchPhase::Began, goldPack);
             finger(TouchPhase::Moved, circle, 1);
             finger(TouchPhase::Ended, circle, 1);
             finger(TouchPhase::Ended, outsideCircle);
         }},
        {"another finger taps the back button",
         [] {
             finger(TouchPhase::Began, goldPack);
             finger(TouchPhase::Moved, circle);
             finger(TouchPhase::Began, backCorner, 1);
             finger(TouchPhase::Ended, backCorner, 1);
             finger(TouchPhase::Ended, outsideCircle);
         }},
    };
    for (const auto& [what, interrupt] : interruptions) {
        SCOPED_TRACE(what);
        openScreen();
        const float column = placeOf(packPicture).x;
        interrupt();
        play(1);
        EXPECT_EQ(goldPacks(), 2);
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
    EXPECT_TRUE(isShown("Daily task complete!"));
    tapAndWait(closeNoticeButton);
    expectNextPackToOpen();
}

// --- Failed requests

class FailedPackTest : public CardPackTest {
protected:
    void openPackWithFault(const char* fault) {
        spoil("api/gacha/gacha", fault);
        drag(goldPack, circle);
    }
};

TEST_F(FailedPackTest, ALateReplyStillDeliversTheCards) {
    openPackWithFault(late);
    playWithoutReplies(3);
    turnAndTakeCards();
    EXPECT_EQ(goldPacks(), 1);
    expectNextPackToOpen();
}

TEST_F(FailedPackTest, ARefusedPackStaysClosed) {
    openPackWithFault(refusal);
    play(0.5f);
    closeRefusal();
    EXPECT_EQ(goldPacks(), 2);
    expectNextPackToOpen();
}

TEST_F(FailedPackTest, APackWhoseReplyIsLostIsOpenedOnce) {
    openPackWithFault(loseReply);
    play(0.5f);
    sendAgain();
    turnAndTakeCards();
    EXPECT_EQ(goldPacks(), 1);
    expectNextPackToOpen();
}

TEST_F(FailedPackTest, AReplyWithoutCardsDoesNotBlockTheScreen) {
    constexpr const char* removeCardsFromReply = R"({"do":"merge","patch":{"data":{"get_cards":null}}})";
    openPackWithFault(removeCardsFromReply);
    play(2);
    EXPECT_EQ(goldPacks(), 1);
    expectNextPackToOpen();
}

}  // namespace
