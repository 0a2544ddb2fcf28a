// The screen on which players choose their teams: dragging cards, saving, and choosing flags. `TeamFixture`
// explains how these tests write a team: "12-3".
//
// When the player chooses another flag, the game only saves the cards of the team. It saves the flag when the
// player opens another team, leaves the screen or starts a fight.
#include <functional>

#include "TeamFixture.h"

namespace {

class TeamScreenTest : public TeamFixture {};

// --- Dragging cards

// Each of these functions drags the first card to the last slot, while something else happens.

void dragWithTwoFingers() {
    constexpr int secondFinger = 1;
    Player::finger(TouchPhase::Began, teamSlots[0]);
    Player::finger(TouchPhase::Began, teamSlots[1], secondFinger);
    Player::finger(TouchPhase::Moved, teamSlots[3], secondFinger);
    Player::finger(TouchPhase::Moved, teamSlots[3]);
    Player::finger(TouchPhase::Ended, teamSlots[3], secondFinger);
    Player::finger(TouchPhase::Ended, teamSlots[3]);
}

void dragWhileReplyArrives() {
    Player::finger(TouchPhase::Began, teamSlots[0]);
    Player::finger(TouchPhase::Moved, teamSlots[2]);
    Player::tap(leftArrow);  // chooses another flag, so the game saves the team; `tap` waits for the reply
    Player::finger(TouchPhase::Moved, teamSlots[3]);
    Player::finger(TouchPhase::Ended, teamSlots[3]);
}

void dragBeforeReplyArrives(Player& player) {
    constexpr int secondFinger = 1;
    player.spoil("api/card/set_team", late);
    const Vec2 arrow = Player::placeOf(leftArrow);
    Player::finger(TouchPhase::Began, teamSlots[0]);
    Player::finger(TouchPhase::Began, arrow, secondFinger);
    Player::finger(TouchPhase::Ended, arrow, secondFinger);
    Player::finger(TouchPhase::Moved, teamSlots[3]);
    Player::finger(TouchPhase::Ended, teamSlots[3]);
    Player::settle();
}

TEST_F(TeamScreenTest, DraggingNeverLosesOrDuplicatesACard) {
    const auto& slots = teamSlots;
    constexpr Vec2 besideSlots{1000, 700}, outsideWindow{-300, 900};
    const struct {
        const char* what;
        std::function<void()> dragCard;
        const char* expectedTeam;
    } cases[] = {
        {"to an empty slot", [&] { drag(slots[0], slots[3]); }, "-231"},
        {"to another card", [&] { drag(slots[0], slots[1]); }, "213-"},
        {"to no slot", [&] { drag(slots[0], besideSlots); }, "123-"},
        {"out of the window", [&] { drag(slots[0], outsideWindow); }, "123-"},
        {"a phone call cancels the touch", [&] { drag(slots[0], slots[3], TouchPhase::Cancelled); }, "123-"},
        {"only the first of two fingers moves a card", dragWithTwoFingers, "-231"},
        {"a reply ends the drag, because it creates all cards again", dragWhileReplyArrives, "123-"},
        {"a reply arrives after the drag", [&] { dragBeforeReplyArrives(*this); }, "-231"},
    };
    constexpr float secondsUntilCardRests = 0.3f;
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        startAs();
        ASSERT_EQ(shownTeam(), "123-");
        one.dragCard();
        play(secondsUntilCardRests);
        EXPECT_EQ(shownTeam(), one.expectedTeam);
        tap(rightArrow);  // chooses another flag, so the game saves the team
        EXPECT_EQ(shownTeam(), one.expectedTeam);
        EXPECT_EQ(usedTeam(), one.expectedTeam);
        EXPECT_EQ(storedTeam(0), one.expectedTeam);
    }
}

// --- Saving

TEST_F(TeamScreenTest, EachTeamKeepsItsOwnFlag) {
    // The player has no flag 1, because they have not conquered that city yet.
    constexpr const char *oldFlag = "2", *newFlag = "0", *flagOfSecondTeam = "3";
    tap(leftArrow);  // to the new flag
    EXPECT_EQ(storedTeam(0), "123-");
    EXPECT_EQ(storedFlag(0), oldFlag) << "The new flag must only be saved when another team is opened.";
    tap("Team 2");
    EXPECT_EQ(storedFlag(0), newFlag);
    EXPECT_EQ(shownTeam(), "-6--");
    EXPECT_EQ(usedTeam(), "-6--");
    tap("Team 1");
    EXPECT_EQ(shownTeam(), "123-");
    EXPECT_EQ(storedTeam(1), "-6--");
    EXPECT_EQ(storedFlag(1), flagOfSecondTeam);
}

TEST_F(TeamScreenTest, ARefusedSaveKeepsTheChangesOnTheScreen) {
    drag(teamSlots[0], teamSlots[3]);
    for (const char* button : {"Team 2", backButton}) {
        SCOPED_TRACE(button);
        spoil("api/card/set_team", refusal);
        tapAndWait(button);
        closeRefusal();
        EXPECT_EQ(stage(), Stage::TeamFormation);
        EXPECT_EQ(shownTeam(), "-231");
    }
    tap("Team 2");
    EXPECT_EQ(shownTeam(), "-6--");
    EXPECT_EQ(storedTeam(0), "-231");
}

TEST_F(TeamScreenTest, TheScreenCanBeClosedWithAnEmptyTeam) {
    for (const char* emptyTeam : {"Team 3", "Team 4"}) {
        tapAndWait(emptyTeam);
        EXPECT_EQ(shownTeam(), "----");
    }
    tap(backButton);
    EXPECT_TRUE(playUntil([] { return stage() != Stage::TeamFormation; }));
    logInAgain();
    EXPECT_EQ(usedTeam(), "123-") << "The next fight needs a team with cards.";
}

// --- Flags and reminders

TEST_F(TeamScreenTest, HoldingAFlagExplainsItWithoutChoosingIt) {
    constexpr Vec2 flag{420, 45};
    constexpr const char* explanation = "junqiXQ.csb";
    finger(TouchPhase::Began, flag);
    awaitShown(explanation);
    EXPECT_TRUE(isShown("junqiXQ1.csb")) << "the frame around the explanation";
    finger(TouchPhase::Ended, flag);
    awaitHidden(explanation);
    settle();  // the server's reply would change the flag
    EXPECT_EQ(game->myMaster->army->name, "2");
}

// Before a fight, this screen reminds the player of their tasks.
TEST_F(TeamScreenTest, ATaskReminderIsShownOnce) {
    constexpr const char* reminder = "renwuneirong2.csb";
    game->remindTaskList.pushBack(autoreleased(new TaskInfo));
    openTeams();
    EXPECT_TRUE(isShown(reminder));
    awaitHidden(reminder);
    openTeams();
    EXPECT_FALSE(isShown(reminder));
}

}  // namespace
