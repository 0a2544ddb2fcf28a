// The team that defends a player's capital in the city war.
#include "CoreFight/Cards/CardSprite.h"
#include "SceneManager.h"
#include "UI/Collection/Handbook.h"
#include "UI/ScreenTools.h"
#include "WarFixture.h"
#include "engine/base/Format.h"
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
        letPanelsSlideIn();
        for (size_t i = 0; i < std::size(slots); ++i) slots[i] = placeOf(defenceSlots[i]);
    }
    Cards defenders() const { return Master::slotIds(game->myMaster->cityWarArmy); }

    Vec2 slots[3];  // The tests do not need the fourth slot.
};

TEST_F(DefenceTest, SavingStoresTheCardsAndTheFlag) {
    openDefence(
        format(R"({"cities":{"1":{"status":%d}},"war":{"watch":{"cards":["1_card","1_card","",""]}}})",
               CityStatus::Conquered));
    drag(slots[1], slots[2]);
    tap(rightArrow);  // the next flag
    tapAndWait(saveDefenceButton);
    EXPECT_EQ(stage(), Stage::CityWar);
    EXPECT_EQ(game->cityWarInfo->watchTeam, (Cards{"1_card", "", "1_card", ""}));
    EXPECT_EQ(game->cityWarInfo->watchTeamIndex, "1");
    EXPECT_EQ(stored()["war"]["watch"]["flag"].text(), "1");
}

TEST_F(DefenceTest, ATeamCanUseAllCopiesThatThePlayerOwns) {
    openDefence("{}");
    const std::string name = game->getCardBaseById("1_card")->name;
    const struct {
        Vec2 slot;
        const char* unusedCopies;
    } steps[] = {{.slot = slots[0], .unusedCopies = "2"}, {.slot = slots[1], .unusedCopies = "1"}};
    for (const auto& step : steps) {
        tapAndWait(step.slot);
        EXPECT_EQ(textOf(findShown(shown(name)->getParent(), "sp_NUM")), step.unusedCopies);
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

TEST_F(DefenceTest, ADraggedCardStaysOnTopUntilTheTouchIsCancelled) {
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

// --- The flag

// The capital is the third city, and no flag has been chosen yet. Only one other city has a flag, so both
// arrows choose it.
class DefenceFlagTest : public DefenceTest {
protected:
    void openDefenceAndTap(const char* arrow) {
        openDefence(format(R"({"capital_city":"2","war":{"watch":{"cards":["1_card","","",""]}},
                               "cities":{"0":{"status":%d},"1":{"status":%d},"2":{"status":%d}}})",
                           CityStatus::BeingConquered, CityStatus::Conquered, CityStatus::Conquered));
        tapAndWait(arrow);
    }
    const std::string& chosenFlag() const { return game->cityWarInfo->watchTeamIndex; }

    static constexpr const char *noFlag = "0", *otherFlag = "1";
};

TEST_F(DefenceFlagTest, TheFlagChangesWhenTheTeamIsSaved) {
    for (const char* arrow : {leftArrow, rightArrow}) {
        SCOPED_TRACE(arrow);
        openDefenceAndTap(arrow);
        tapAndWait(saveDefenceButton);
        EXPECT_EQ(chosenFlag(), otherFlag);
    }
}

TEST_F(DefenceFlagTest, LeavingWithoutSavingKeepsTheFlag) {
    for (const char* arrow : {leftArrow, rightArrow}) {
        SCOPED_TRACE(arrow);
        openDefenceAndTap(arrow);
        tapAndWait(barBackButton);
        EXPECT_EQ(chosenFlag(), noFlag);
    }
}

}  // namespace
