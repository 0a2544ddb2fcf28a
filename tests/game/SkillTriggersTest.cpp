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
        weaken(place);
        Formula::getInstance()->hurt_normalF(1, at(place));
    }
};

TEST_F(SkillTriggersTest, ASkillIsOnlyCreditedWithKillsByItsOwnDamage) {
    constexpr int noStatus = -1;
    for (int deadlyStatus : {noStatus, +Status::Poison, +Status::Firing}) {
        SCOPED_TRACE(deadlyStatus);
        stand();
        install(at(1), FavourSkill::SkillKillRaisesAttack);
        if (deadlyStatus == noStatus) weaken(4);
        cast(at(1), GameSkill::HitEveryEnemy);
        if (deadlyStatus != noStatus) {
            weaken(4);
            Debuff(deadlyStatus).debuffLogic(at(4));
        }
        EXPECT_LE(at(4)->currentHp, 0);
        EXPECT_EQ(at(1)->currentAttack, deadlyStatus == noStatus ? startAttack + 1 : startAttack);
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
    turnStage(TurnMoment::TurnBegins);
    EXPECT_EQ(at(1)->debuffArray.size(), 1u);
    turnStage(TurnMoment::TurnStarts);
    EXPECT_EQ(at(1)->debuffArray.size(), 0u);
}

TEST_F(SkillTriggersTest, ASkillAddsOnlyOneTrigger) {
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
