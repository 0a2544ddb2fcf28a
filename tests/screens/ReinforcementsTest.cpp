// Cards that join a battle after it has begun.
#include "BattleScreenFixture.h"

namespace {

class ReinforcementsTest : public BattleScreenTest {};

TEST_F(ReinforcementsTest, ReinforcementsTakeTheFreeSlots) {
    constexpr const char* unknownCard = "nobody";
    constexpr int noSuchSlot = 7;
    for (CardSprite* gone : {enemy(1), enemy(2)}) removeCard(gone);
    reinforce(Side::Enemy, {{"41_card", 2}, {unknownCard, 1}, {"42_card", 1}, {"43_card", noSuchSlot}});
    EXPECT_TRUE(data->summonCardIds.empty()) << "The reinforcements must join only once.";
    ASSERT_EQ(battle->enemyMaster->army->cards.size(), 4u);
    for (size_t slot = 0; slot < 4; ++slot) EXPECT_EQ(enemy(slot)->arrayID, static_cast<int>(slot));
    EXPECT_EQ(enemy(1)->id, "42_card");
    EXPECT_EQ(enemy(2)->id, "41_card");
}

TEST_F(ReinforcementsTest, ReinforcementsCanBeTappedAfterTheyHaveEntered) {
    constexpr double entranceSeconds = 3;
    constexpr int firstEnemyPlace = 4;  // the places 0 to 3 belong to the player
    removeCard(enemy(2));
    reinforce(Side::Enemy, {{"41_card", 2}});
    EXPECT_EQ(enemy(2)->lv, levelOfReinforcements);
    EXPECT_EQ(enemy(2)->tagID, firstEnemyPlace + 2);
    play(entranceSeconds);
    openPanel(enemy(2));
    EXPECT_TRUE(isShown("Straw Knight"));
}

TEST_F(ReinforcementsTest, ReinforcementsLookLikeThePlayersOtherCards) {
    removeCard(own(3));
    reinforce(Side::Own, {{"41_card", 3}});
    ASSERT_EQ(own(3)->id, "41_card");
    // The stone with the cost is on one side of the player's cards, and on the other side of the enemy's.
    const auto stonePosition = [](CardSprite* card) { return card->costNode->getParent()->getPositionX(); };
    EXPECT_NE(stonePosition(own(0)), stonePosition(enemy(0)));
    EXPECT_EQ(stonePosition(own(3)), stonePosition(own(0)));
}

}  // namespace
