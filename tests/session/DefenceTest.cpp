// The team that defends a player's capital in the city war.
#include "CoreFight/Cards/CardSprite.h"
#include "SceneManager.h"
#include "UI/Collection/Handbook.h"
#include "UI/ScreenTools.h"
#include "WarFixture.h"
#include "host/NodeTree.h"

namespace {

using Cards = std::vector<std::string>;

class DefenceTest : public WarFixture {
protected:
    // Logs in a new player, who has two copies of card 1, and opens the team. `patch` changes the player's
    // record first.
    void openDefence(const std::string& patch = R"({"war":{"watch":{"cards":["1_card","","1_card",""]}}})") {
        startAs(patch);
        openWar();
        tap(defenceButton);
        play(1.5f);
        for (size_t i = 0; i < std::size(slots); ++i) slots[i] = placeOf(defenceSlots[i]);
    }
    Cards defenders() const { return Master::slotIds(game->myMaster->cityWarArmy); }

    Vec2 slots[3];  // The tests do not need the fourth one.
};

TEST_F(DefenceTest, SavingStoresTheCardsAndTheFlag) {
    openDefence(R"({"cities":{"1":{"status":2}},"war":{"watch":{"cards":["1_card","1_card","",""]}}})");
    drag(slots[1], slots[2]);
    tap(rightArrow);  // the next flag
    tap(saveDefenceButton);
    play(1.5f);
    EXPECT_EQ(stage(), Stage::CityWar);
    EXPECT_EQ(game->cityWarInfo->watchTeam, (Cards{"1_card", "", "1_card", ""}));
    EXPECT_EQ(game->cityWarInfo->watchTeamIndex, "1");
    EXPECT_EQ(stored()["war"]["watch"]["flag"].text(), "1");
}

TEST_F(DefenceTest, ATeamCanUseAllCopiesThatThePlayerOwns) {
    openDefence("{}");
    const std::string name = game->getCardBaseById("1_card")->name;
    for (const auto& [slot, unusedCopies] : {std::pair(slots[0], "2"), {slots[1], "1"}}) {
        tapAndWait(slot);
        EXPECT_EQ(textOf(findShown(shown(name)->getParent(), "sp_NUM")), unusedCopies);
        tapAndWait(name);
        tapAndWait(addToTeamButton);
    }
    tapAndWait(slots[2]);
    // The team behind the picker shows the same names, so only the picker is searched.
    Node* defence = SceneManager::getInctanse()->m_curLayer->getChildren().back();
    Node* picker = defence->getChildren().back();
    ASSERT_TRUE(dynamic_cast<Handbook*>(picker));
    EXPECT_FALSE(findShown(picker, name)) << "Both copies are in the team.";
}

// The capital is the third city, and no flag has been chosen yet. Only one other city has a flag, so both
// arrows choose it.
TEST_F(DefenceTest, TheFlagChangesOnlyWhenItIsSaved) {
    constexpr const char *noFlagChosen = "0", *otherFlag = "1";
    constexpr const char* capitalIsThirdCity =
        R"({"capital_city":"2","war":{"watch":{"cards":["1_card","","",""]}},
            "cities":{"0":{"status":1},"1":{"status":2},"2":{"status":2}}})";
    for (const char* arrow : {leftArrow, rightArrow}) {
        for (const auto& [button, flag] :
             {std::pair(barBackButton, noFlagChosen), {saveDefenceButton, otherFlag}}) {
            SCOPED_TRACE(std::string(arrow) + button);
            openDefence(capitalIsThirdCity);
            tap(arrow);
            play(0.3f);
            tap(button);
            play(1.5f);
            EXPECT_EQ(game->cityWarInfo->watchTeamIndex, flag);
        }
    }
}

TEST_F(DefenceTest, ASecondFingerDoesNotDropTheCard) {
    openDefence();
    finger(TouchPhase::Began, slots[0]);
    finger(TouchPhase::Began, slots[1], 1);
    finger(TouchPhase::Moved, slots[1] + Vec2(0, 30), 1);
    finger(TouchPhase::Ended, slots[1], 1);
    EXPECT_EQ(defenders(), (Cards{"1_card", "", "1_card", ""}));
    finger(TouchPhase::Moved, slots[1]);
    finger(TouchPhase::Ended, slots[1]);
    EXPECT_EQ(defenders(), (Cards{"", "1_card", "1_card", ""}));
}

TEST_F(DefenceTest, ADraggedCardStaysOnTopUntilAPhoneCallCancelsTheTouch) {
    openDefence();
    const Node* firstSlot = find(shown("BianDui_Left.csb"), "ProjectNode_1");
    finger(TouchPhase::Began, slots[0]);
    EXPECT_GT(firstSlot->getLocalZOrder(), 0);
    finger(TouchPhase::Cancelled, slots[0]);
    EXPECT_EQ(firstSlot->getLocalZOrder(), 0);
}

TEST_F(DefenceTest, ACopySpentOnALevelUpLeavesTheTeam) {
    openDefence(R"({"heroSoul":9000,"war":{"watch":{"cards":["1_card","","1_card",""]}}})");
    tapAndWait(slots[0]);
    tapAndWait(levelUpTab);
    tapAndWait(buyLevelButton);
    tapAndWait("OK");  // accepts the warning that the copy is in a team
    EXPECT_EQ(game->myMaster->getMyTargetIndexCardBase("1_card")->num, 1);
    EXPECT_EQ(defenders(), (Cards{"1_card", "", "", ""}));
}

}  // namespace
