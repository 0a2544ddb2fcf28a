/*
 * Checks when the triggers of installed skills run and which kills they count. Each test installs
 * a skill on card 1, brings about an event through a cast, a status, a turn stage or direct
 * damage, and compares the cards with their state before it. The cards belong to the fixture and
 * are shared by the helpers.
 */
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Cards/Formula.h"
#include "CoreFight/Skills/Trigger.h"
#include "GameSkills.h"
#include "SkillFixture.h"

namespace {

// Details of the skills that wait for an event. `FavourSkillsTest` tests all of them in a whole battle.
//
// Card 1 has the skill. Cards 0 and 2 are its friends, cards 4 to 6 its enemies.
class SkillTriggersTest : public SkillTest {
protected:
    void weaken(int place) {
        at(place)->currentArror = 0;
        at(place)->currentHp = 1;
    }
    void kill(int place) {
        // With no armour and 1 hp left, one point of damage leaves exactly 0 hp, the value that
        // `AClosedTriggerDoesNotRun` expects.
        weaken(place);
        Formula::getInstance()->hurt_normalF(1, at(place));
    }
};

TEST_F(SkillTriggersTest, ASkillIsCreditedWithKillsByItsDamage) {
    install(at(1), FavourSkill::SkillKillRaisesAttack);
    weaken(4);
    cast(at(1), GameSkill::HitEveryEnemy);
    // Without this check, a missing bonus could also mean that card 4 survived.
    EXPECT_LE(at(4)->currentHp, 0);
    EXPECT_EQ(at(1)->currentAttack, startAttack + 1);
}

TEST_F(SkillTriggersTest, ASkillIsNotCreditedWithKillsByAStatus) {
    for (int deadlyStatus : {Status::Poison, Status::Firing}) {
        SCOPED_TRACE(deadlyStatus);
        resetBattle();
        install(at(1), FavourSkill::SkillKillRaisesAttack);
        cast(at(1), GameSkill::HitEveryEnemy);
        // Card 4 is weakened only after the cast, so that the status deals the deadly damage and
        // not the skill.
        weaken(4);
        Debuff(deadlyStatus).debuffLogic(at(4));  // deals the damage of one turn
        EXPECT_LE(at(4)->currentHp, 0);
        EXPECT_EQ(at(1)->currentAttack, startAttack);
    }
}

TEST_F(SkillTriggersTest, DestroyingAFrozenEnemyCountsAsAKill) {
    install(at(1), FavourSkill::KillHealsFriends);
    at(0)->currentHp = 10;
    giveStatus(at(4), Status::Frozen);
    cast(at(1), GameSkill::DestroyFrozenEnemies);
    EXPECT_EQ(at(0)->currentHp, 11);
}

TEST_F(SkillTriggersTest, ATriggerRunsOnlyAtItsMoment) {
    install(at(1), FavourSkill::TurnStartCleanses);
    giveStatus(at(1), Status::Firing);
    // The wrong moment comes first, because the right one removes the status and would leave
    // nothing to observe.
    turnStage(TurnMoment::TurnBegins);  // the moment after `TurnStarts`
    EXPECT_EQ(at(1)->debuffArray.size(), 1u);
    turnStage(TurnMoment::TurnStarts);
    EXPECT_EQ(at(1)->debuffArray.size(), 0u);
}

TEST_F(SkillTriggersTest, InstallingASkillTwiceAddsOneTrigger) {
    install(at(1), FavourSkill::TurnStartCleanses);
    install(at(1), FavourSkill::TurnStartCleanses);
    EXPECT_EQ(at(1)->triggerArray.size(), 1u);
}

TEST_F(SkillTriggersTest, AClosedTriggerDoesNotRun) {
    install(at(1), FavourSkill::AnyDeathRaisesArmour);
    at(1)->triggerArray[0]->isClose = 1;
    kill(4);
    EXPECT_EQ(changes(), "4: armour 0 hp 0 dead") << "Card 1 gains no armour.";
}

}  // namespace
