// The entrance of the two arenas (the normal one and the Elite Arena), and the ticket for the Elite Arena.
#include <functional>

#include "ArenaFixture.h"

namespace {

constexpr int normal = ArenaOpponent::Computer, elite = ArenaOpponent::Player;

class ArenaEntranceTest : public ArenaFixture {
protected:
    // Moves a finger sideways by `farthest`, then to the distance `end` from its start, where it is lifted.
    static void swipe(float farthest, float end) {
        constexpr Vec2 belowAllButtons{700, 20};
        Input::touch(0, TouchPhase::Began, belowAllButtons);
        play(0.05f);
        Input::touch(0, TouchPhase::Moved, belowAllButtons + Vec2(farthest, 0));
        play(0.05f);
        Input::touch(0, TouchPhase::Ended, belowAllButtons + Vec2(end, 0));
        play(0.05f);
    }
    static void swipe(float distance) { swipe(distance, distance); }

    void createOtherPlayer() { enterAs(); }
    // `patch` gives the player money or a ticket.
    void openEliteTicketAs(const char* patch) {
        enterAs(patch);
        tapAndWait(eliteArena);
        openArenaInFront();
        ASSERT_EQ(stage(), Stage::ArenaTicket);
    }
};

// Each touch begins with the result of the previous one. A swipe is longer than 100.
TEST_F(ArenaEntranceTest, ASwipeOrATapBringsTheOtherArenaToTheFront) {
    const struct {
        const char* what;
        std::function<void()> touch;
        int arenaInFront;
    } touches[] = {
        {"a swipe that is too short", [] { swipe(-100); }, normal},
        {"a swipe in the wrong direction", [] { swipe(300); }, normal},
        {"a swipe to the left, and nearly back", [] { swipe(-101, -11); }, elite},
        {"another swipe to the left", [] { swipe(-300); }, elite},
        {"a swipe to the right", [] { swipe(300); }, normal},
        {"a tap on the Elite Arena", [] { tap(eliteArena); }, elite},
        {"a tap on the normal arena", [] { tap(normalArena); }, normal},
    };
    enterAs();
    for (const auto& one : touches) {
        SCOPED_TRACE(one.what);
        one.touch();
        openArenaInFront();  // immediately, before it has reached its full size
        EXPECT_EQ(game->arenaSubMode, one.arenaInFront);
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
    openEliteTicketAs(R"({"coin":800})");
    tapAndWait(buyButton);
    closeMessage("You meet only other players here, and nobody else has come this far yet.");
    EXPECT_EQ(stage(), Stage::ArenaTicket);
    EXPECT_EQ(game->myMaster->coin, 800);
}

TEST_F(ArenaEntranceTest, ATicketOr800GoldOpensAnEliteRun) {
    createOtherPlayer();
    for (const char* money : {R"({"coin":0,"items":{"arenaticket_item":1}})", R"({"coin":800})"}) {
        SCOPED_TRACE(money);
        openEliteTicketAs(money);
        tapAndWait(buyButton);
        EXPECT_EQ(stage(), Stage::ArenaDraft);
        EXPECT_EQ(game->allItems.arenaTicketItem, 0);
        EXPECT_EQ(game->myMaster->coin, 0);
    }
}

TEST_F(ArenaEntranceTest, ARefusedPurchaseCanBeRepeated) {
    createOtherPlayer();
    openEliteTicketAs(R"({"coin":800})");
    spoil("api/arena/new_arena", refusal);
    tapAndWait(buyButton);
    closeRefusal();
    EXPECT_EQ(game->myMaster->coin, 800);
    tapAndWait(buyButton);
    EXPECT_EQ(stage(), Stage::ArenaDraft);
    EXPECT_EQ(game->myMaster->coin, 0);
}

TEST_F(ArenaEntranceTest, APlayerWithTooLittleGoldCanLeave) {
    openEliteTicketAs(R"({"coin":799})");
    tap(buyButton);
    EXPECT_TRUE(isShown("You have 799 gold. This costs more."));
    letMessageFade();
    tapAndWait(backButton);
    EXPECT_EQ(stage(), Stage::ArenaEntrance);
}

}  // namespace
