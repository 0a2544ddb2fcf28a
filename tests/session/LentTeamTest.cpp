// The team that the first room of a city's challenge lends to the player.
#include "ChallengeFixture.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"

namespace {

class LentTeamTest : public ChallengeFixture {
protected:
    void openTeam() {
        // The team has the flag of the second city, so the player can also choose the flag of the first one.
        enter({},
              format(R"({"cities":{"1":{"status":%d}},"teams":[{"cards":["1_card","","",""],"flag":"1"}]})",
                     CityStatus::Conquered));
        ownTeam = nextFighters();
        tap(fightRoomButton);
        skipStory(Stage::TeamFormation);
        letPanelsSlideIn();
    }
    // Returns the cards of the next battle. Each battle uses a copy of the player, which contains the lent
    // team if there is one.
    std::vector<std::string> nextFighters() const {
        const RefPtr<Master> copy = owned(new Master(game->myMaster));
        return Master::slotIds(copy->army);
    }
    const Army* lentTeam() const { return game->specialMaster->army; }
    static std::vector<int> lifeOf(const Army* army) {
        std::vector<int> lives;
        for (const CardSprite* card : army->cards) lives.push_back(card->currentHp);
        return lives;
    }

    std::vector<std::string> ownTeam;
};

TEST_F(LentTeamTest, ALentTeamIsReturnedAfterTheBattle) {
    for (Outcome outcome : {Outcome::Victory, Outcome::Defeat}) {
        SCOPED_TRACE(outcome == Outcome::Victory ? "after a victory" : "after a defeat");
        openTeam();
        EXPECT_NE(nextFighters(), ownTeam);
        startFight();
        finishFight(outcome);
        skipStory(Stage::Challenge);
        EXPECT_EQ(nextFighters(), ownTeam);
        EXPECT_EQ(stored()["cards"]["1_card"]["exp"].number(), 0) << "The player's own hero did not fight.";
    }
}

TEST_F(LentTeamTest, TheTeamScreenShowsTheBonusOfTheRoom) {
    openTeam();
    EXPECT_TRUE(isShown("Bonus: Keep all 4 alive until turn 13"));
}

TEST_F(LentTeamTest, LentHeroesCannotBeMoved) {
    openTeam();
    const auto before = Master::slotIds(lentTeam());
    drag(teamSlots[0], teamSlots[3]);
    EXPECT_EQ(Master::slotIds(lentTeam()), before);
}

TEST_F(LentTeamTest, LentHeroesHaveTheirOwnLevels) {
    constexpr int otherLevel = 9;
    for (CardBase* definition : game->allCardBase) definition->lv = otherLevel;
    openTeam();
    EXPECT_EQ(lentTeam()->cards.front()->lv, 1);
}

TEST_F(LentTeamTest, TheChosenFlagStrengthensLentHeroes) {
    openTeam();
    const auto before = lifeOf(lentTeam());
    tapAndWait(leftArrow);  // switches to the first city's flag, which strengthens the lent heroes
    const auto strengthened = lifeOf(lentTeam());
    EXPECT_NE(strengthened, before);
    startFight();
    EXPECT_EQ(lifeOf(battle()->ownArmy), strengthened);
}

}  // namespace
