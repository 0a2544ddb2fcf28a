#include <functional>

#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Cards/Formula.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "GameSkills.h"
#include "SkillFixture.h"
#include "engine/base/NotificationCenter.h"

namespace {

// Cards 0 to 2 are friends, cards 4 to 6 are their enemies. Card 1 has the skill.
class SkillTriggersTest : public SkillTest {
protected:
    static constexpr int damagesEveryEnemy = 2, destroysFrozenEnemies = 46;

    void weaken(int place) {
        at(place)->currentArror = 0;
        at(place)->currentHp = 1;
    }
    void kill(int place) {
        weaken(place);
        Formula::getInstance()->hurt_normalF(1, at(place));
    }
    void killByStrike(int attacker, int place) {
        at(place)->attacker = at(attacker);
        kill(place);
    }
    void hit(int attacker, int place) {
        constexpr int lessThanAttack = -6;  // 1 damage remains
        Formula::getInstance()->hurt_normalF(at(attacker), at(place), lessThanAttack);
    }
    // A skill damages card 4, which then dies because of this status.
    void killByStatusAfterSkill(int status) {
        cast(at(1), damagesEveryEnemy);
        weaken(4);
        Debuff(status).debuffLogic(at(4));
        EXPECT_LE(at(4)->currentHp, 0);
    }
    void notifyCards(int event) {
        for (int place : {0, 1, 2, 4, 5, 6}) {
            at(place)->triggerStage = event;
            NotificationCenter::getInstance()->postNotification("cmd_changetirggerstage", at(place));
        }
    }
};

TEST_F(SkillTriggersTest, FavourSkillsRunAtTheirEvent) {
    struct Case {
        int skill;
        const char* event;
        std::function<void()> happen;
        std::function<int()> value;
        int before, after;
    };
    const auto attack = [this] { return at(1)->currentAttack; };
    const auto armour = [this] { return at(1)->currentArror; };
    const auto magic = [this] { return at(1)->currentMagic; };
    const auto hp = [this] { return at(1)->currentHp; };
    const auto friendsHp = [this] { return at(0)->currentHp; };
    const auto enemysArmour = [this] { return at(5)->currentArror; };
    const auto shields = [this] { return at(1)->isDivineShield ? 1 : 0; };
    const auto statuses = [this] { return static_cast<int>(at(1)->debuffArray.size()); };
    const auto enemysStatuses = [this] {
        return static_cast<int>(at(4)->debuffArray.size() + at(5)->debuffArray.size() +
                                at(6)->debuffArray.size());
    };

    const auto itDies = [this] { kill(1); };
    const auto friendDies = [this] { kill(0); };
    const auto enemyDies = [this] { kill(4); };
    const auto itKillsByStrike = [this] { killByStrike(1, 4); };
    const auto itKillsBySkill = [this] {
        weaken(4);
        cast(at(1), damagesEveryEnemy);
    };
    const auto itDestroysAFrozenEnemy = [this] {
        at(4)->addDebuff(new Debuff(Status::Frozen));
        cast(at(1), destroysFrozenEnemies);
    };
    const auto poisonKills = [this] { killByStatusAfterSkill(Status::Poison); };
    const auto fireKills = [this] { killByStatusAfterSkill(Status::Firing); };
    const auto hitsTwoEnemies = [this] {
        hit(1, 4);
        hit(1, 4);
        hit(1, 5);
    };
    const auto elfFriendDies = [this] {
        constexpr int elf = 1;
        at(2)->race = elf;
        kill(2);
    };
    const auto event = [this](int number) { return [=, this] { notifyCards(number); }; };
    const auto turn = [this](int moment) { return [=, this] { turnStage(moment); }; };
    constexpr int fullEnergyInOwnTurn = 16, energyInOwnTurn = 17;

    using F = FavourSkill;
    const Case cases[] = {
        {F::DeathDamagesEnemies, "it dies", itDies, enemysArmour, 5, 3},
        {F::SkillKillRaisesAttack, "its skill kills", itKillsBySkill, attack, 7, 8},
        {F::SkillKillRaisesAttack, "its strike kills", itKillsByStrike, attack, 7, 7},
        {F::SkillKillRaisesAttack, "poison kills after its skill", poisonKills, attack, 7, 7},
        {F::SkillKillRaisesAttack, "fire kills after its skill", fireKills, attack, 7, 7},
        {F::KillHealsFriends, "its strike kills", itKillsByStrike, friendsHp, 10, 11},
        {F::KillHealsFriends, "its skill destroys", itDestroysAFrozenEnemy, friendsHp, 10, 11},
        {F::AnyDeathRaisesArmour, "an enemy dies", enemyDies, armour, 5, 6},
        {F::AnyDeathRaisesArmour, "a friend dies", friendDies, armour, 5, 6},
        {F::FourthComboRaisesMagic, "fourth combo", event(BattleEvent::FourthCombo), magic, 2, 3},
        {F::FullEnergyHeals, "full energy", event(BattleEvent::EnergyFull), hp, 10, 11},
        {F::EnergyHeals, "energy", event(BattleEvent::EnergyGained), hp, 10, 11},
        {F::EnemyDeathRaisesAttack, "an enemy dies", enemyDies, attack, 7, 8},
        {F::EnemyDeathRaisesAttack, "a friend dies", friendDies, attack, 7, 7},
        {F::FriendsDeathRaisesArmour, "a friend dies", friendDies, armour, 5, 6},
        {F::FriendsDeathRaisesArmour, "an enemy dies", enemyDies, armour, 5, 5},
        {F::BlueSurgeShields, "blue surge", event(BattleEvent::BlueSurge), shields, 0, 1},
        {F::FirstHitOnEachEnemyRaisesAttack, "it hits two enemies", hitsTwoEnemies, attack, 7, 9},
        {F::DeathPoisonsAnEnemy, "it dies", itDies, enemysStatuses, 0, 1},
        {F::ElfFriendsDeathHealsFriends, "an elf dies", elfFriendDies, friendsHp, 10, 11},
        {F::ElfFriendsDeathHealsFriends, "another friend dies", [this] { kill(2); }, friendsHp, 10, 10},
        {F::FullEnergyInOwnTurnHealsFriends, "full energy", event(fullEnergyInOwnTurn), friendsHp, 10, 11},
        {F::EnergyInOwnTurnCleanses, "energy", event(energyInOwnTurn), statuses, 1, 0},
        {F::RedSurgeRaisesAttack, "red surge", event(BattleEvent::RedSurge), attack, 7, 8},
        {F::GreenSurgeHealsFriends, "green surge", event(BattleEvent::GreenSurge), friendsHp, 10, 11},
        {F::BrownSurgeRaisesArmour, "brown surge", event(BattleEvent::BrownSurge), armour, 5, 6},
        {F::YellowSurgeRaisesMagic, "yellow surge", event(BattleEvent::YellowSurge), magic, 2, 3},
        {F::PurpleSurgePoisonsAnEnemy, "purple surge", event(BattleEvent::PurpleSurge), enemysStatuses, 0, 1},
        {F::BattleStartShields, "battle starts", turn(TurnMoment::BattleStarts), shields, 0, 1},
        {F::TurnStartCleanses, "turn starts", turn(TurnMoment::TurnStarts), statuses, 1, 0},
        {F::TurnStartCleanses, "later in the turn", turn(TurnMoment::TurnBegins), statuses, 1, 1},
        {F::OwnTurnStartCleanses, "own turn starts", turn(TurnMoment::OwnTurnStarts), statuses, 1, 0},
        {F::OwnTurnEndCleanses, "own turn ends", turn(TurnMoment::OwnTurnEnds), statuses, 1, 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(data->getSkillTextFromConfig(std::to_string(c.skill) + "_skill") + " " + c.event);
        stand();
        constexpr int human = 0;
        for (int place : {0, 1, 2}) at(place)->race = human;
        install(at(1), c.skill);
        install(at(1), c.skill);
        EXPECT_EQ(at(1)->triggerArray.size(), 1u) << "Installing a skill again adds no second trigger.";
        at(0)->currentHp = 10;
        at(1)->currentHp = 10;
        at(1)->addDebuff(new Debuff(Status::Firing));
        ASSERT_EQ(c.value(), c.before);
        c.happen();
        EXPECT_EQ(c.value(), c.after);
    }
}

TEST_F(SkillTriggersTest, AClosedTriggerDoesNotRun) {
    install(at(1), FavourSkill::AnyDeathRaisesArmour);
    at(1)->triggerArray[0]->isClose = 1;
    kill(4);
    EXPECT_EQ(changes(), "4: armour 0 hp 0 dead") << "Card 1 gains no armour.";
}

}  // namespace
