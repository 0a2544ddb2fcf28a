// Adding cards to a team in the card picker of the team screen, and releasing copies there. `TeamFixture`
// explains how these tests write a team: "12-3".
#include "TeamFixture.h"
#include "UI/Collection/Handbook.h"
#include "host/NodeTree.h"

namespace {

class TeamPickerTest : public TeamFixture {
protected:
    std::string nameOf(const char* card) const { return game->getTargetIndexCardBase(card)->name; }
    int copiesOf(const char* card) const { return game->myMaster->getMyTargetIndexCardBase(card)->num; }

    // Each tap on an empty slot opens the picker, in which the player chooses a card.
    void openReleaseTab(Vec2 emptySlot, const char* card) const {
        tapAndWait(emptySlot);
        tapAndWait(nameOf(card));
        tapAndWait(releaseTab);
    }
    template <typename NameOrPlace>
    static void addToTeam(Vec2 emptySlot, const NameOrPlace& card) {
        tapAndWait(emptySlot);
        tapAndWait(card);
        tapAndWait(addToTeamButton);
    }
    static void removeFromTeam(Vec2 slot) {
        tapAndWait(slot);
        tapAndWait(removeFromTeamButton);
    }
};

TEST_F(TeamPickerTest, OnlyUnusedCopiesAreOffered) {
    startAs(R"({"cards":{"1_card":{"num":2},"3_card":{"num":5}},
        "teams":[{"cards":["1_card","1_card","2_card",""],"flag":"0"}]})");
    tapAndWait(teamSlots[3]);
    // The team behind the picker shows the same names, so only the picker is searched.
    Node* picker = SceneManager::getInctanse()->m_curLayer->getChildren().back();
    ASSERT_TRUE(dynamic_cast<Handbook*>(picker));
    EXPECT_TRUE(findShown(picker, nameOf("3_card")));
    EXPECT_FALSE(findShown(picker, nameOf("1_card"))) << "Both copies are in the team.";
}

TEST_F(TeamPickerTest, ACardCanBeAddedToATeamAndRemovedAgain) {
    addToTeam(teamSlots[3], nameOf("6_card"));
    EXPECT_EQ(usedTeam(), "1236");
    EXPECT_FALSE(isShown(addToTeamButton));
    removeFromTeam(teamSlots[3]);
    EXPECT_EQ(usedTeam(), "123-");
    expectServerAgrees();
}

// The screen shows two copies of card 1, but only one of them has been saved. The player releases the other.
TEST_F(TeamPickerTest, ReleasedCopiesLeaveTheTeam) {
    startAs(R"({"cards":{"1_card":{"num":2,"lv":4},"6_card":{"num":3}},
        "teams":[{"cards":["1_card","2_card","",""],"flag":"0"}]})");
    addToTeam(teamSlots[2], firstCard);
    ASSERT_EQ(shownTeam(), "121-");
    openReleaseTab(teamSlots[3], "6_card");
    tapAndWait(releaseSparesOfAllCardsButton);
    tapAndWait(okButton);
    EXPECT_EQ(copiesOf("1_card"), 1);
    EXPECT_EQ(usedTeam(), "12--");
}

// The server replies with the saved team, which must not replace the unsaved team on the screen.
TEST_F(TeamPickerTest, ReleasingACardInThePickerDoesNotChangeTheTeam) {
    startAs(R"({"teams":[{"cards":["1_card","2_card","",""],"flag":"0"}]})");
    removeFromTeam(teamSlots[0]);
    addToTeam(teamSlots[0], nameOf("3_card"));
    ASSERT_EQ(shownTeam(), "32--");
    openReleaseTab(teamSlots[2], "1_card");
    tapAndWait(releaseOneButton);
    tapAndWait(okButton);
    letMessageFade();
    EXPECT_EQ(copiesOf("1_card"), 0);
    EXPECT_EQ(usedTeam(), "32--");
}

}  // namespace
