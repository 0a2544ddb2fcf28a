// The entrance of the two arenas (the normal one and the Elite Arena), and the ticket for the Elite Arena.
#include <functional>

#include "ArenaFixture.h"
#include "engine/base/Format.h"

namespace {

constexpr int normal = ArenaOpponent::Computer, elite = ArenaOpponent::Player;

class ArenaEntranceTest : public ArenaFixture {
protected:
    // Moves a finger sideways by `distance`, and then back until it is `end` away from its start.
    static void swipeAndReturn(float distance, float end) {
        constexpr Vec2 belowAllButtons{700, 20};
        finger(TouchPhase::Began, belowAllButtons);
        finger(TouchPhase::Moved, belowAllButtons + Vec2(distance, 0));
        finger(TouchPhase::Ended, belowAllButtons + Vec2(end, 0));
    }
    static void swipe(float distance) { swipeAndReturn(distance, distance); }

    static constexpr int ticketPrice = 800;
    static std::string gold(int amount) { return format(R"({"coin":%d})", amount); }

    void createOtherPlayer() { enterAs(); }
    // `patch` gives the player gold or a ticket.
    void openEliteTicketAs(const std::string& patch) {
        enterAs(patch);
        tapAndWait(eliteArena);
        openArenaInFront();
        ASSERT_EQ(stage(), Stage::ArenaTicket);
    }
};

// Each step starts with the arena that the previous step has brought to the front. A movement is only a swipe
// if it is longer than 100 points.
TEST_F(ArenaEntranceTest, ASwipeOrATapBringsTheOtherArenaToTheFront) {
    const struct {
        const char* what;
        std::function<void()> touch;
        int arenaInFront;
    } steps[] = {
        {"a swipe that is too short", [] { swipe(-100); }, normal},
        {"a swipe in the wrong direction", [] { swipe(300); }, normal},
        {"a swipe to the left, and nearly back", [] { swipeAndReturn(-101, -11); }, elite},
        {"another swipe to the left", [] { swipe(-300); }, elite},
        {"a swipe to the right", [] { swipe(300); }, normal},
        {"a tap on the Elite Arena", [] { tap(eliteArena); }, elite},
        {"a tap on the normal arena", [] { tap(normalArena); }, normal},
    };
    enterAs();
    for (const auto& step : steps) {
        SCOPED_TRACE(step.what);
        step.touch();
        openArenaInFront();  // immediately, before it has reached its full size
        EXPECT_EQ(game->arenaSubMode, step.arenaInFront);
        if (stage() != Stage::ArenaEntrance) open(Stage::ArenaEntrance);
    }
}

TEST_F(ArenaEntranceTest, ALockedEliteArenaCannotBeChosen) {
    enterAs(R"({"counts":{"arenaRuns":0}})");
    game->arenaEntranceTab = elite;
    open(Stage::ArenaEntrance);
    EXPECT_TRUE(isShown("Finish a run in the Arena first."));
    swipe(-300);
    tapAndWait(eliteArena);
    openArenaInFront();
    EXPECT_EQ(game->arenaSubMode, normal);
}

TEST_F(ArenaEntranceTest, StartingAnEliteRunNeedsAnotherPlayer) {
    openEliteTicketAs(gold(ticketPrice));
    tapAndWait(buyButton);
    closeMessage("You meet only other players here, and nobody else has come this far yet.");
    EXPECT_EQ(stage(), Stage::ArenaTicket);
    EXPECT_EQ(game->myMaster->coin, ticketPrice);
}

TEST_F(ArenaEntranceTest, ATicketOr800GoldOpensAnEliteRun) {
    createOtherPlayer();
    const std::string onlyTicket = R"({"coin":0,"items":{"arenaticket_item":1}})";
    for (const std::string& belongings : {onlyTicket, gold(ticketPrice)}) {
        SCOPED_TRACE(belongings);
        openEliteTicketAs(belongings);
        tapAndWait(buyButton);
        EXPECT_EQ(stage(), Stage::ArenaDraft);
        EXPECT_EQ(game->allItems.arenaTicketItem, 0);
        EXPECT_EQ(game->myMaster->coin, 0);
    }
}

TEST_F(ArenaEntranceTest, ARefusedPurchaseCanBeRepeated) {
    createOtherPlayer();
    openEliteTicketAs(gold(ticketPrice));
    spoil("api/arena/new_arena", refusal);
    tapAndWait(buyButton);
    closeRefusal();
    EXPECT_EQ(game->myMaster->coin, ticketPrice);
    tapAndWait(buyButton);
    EXPECT_EQ(stage(), Stage::ArenaDraft);
    EXPECT_EQ(game->myMaster->coin, 0);
}

TEST_F(ArenaEntranceTest, APlayerWithTooLittleGoldCanLeave) {
    openEliteTicketAs(gold(ticketPrice - 1));
    tap(buyButton);
    EXPECT_TRUE(isShown("You have 799 gold. This costs more."));
    letMessageFade();
    tapAndWait(backButton);
    EXPECT_EQ(stage(), Stage::ArenaEntrance);
}

}  // namespace
