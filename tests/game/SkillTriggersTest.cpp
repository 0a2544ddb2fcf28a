#include <functional>

#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Cards/Formula.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "SkillFixture.h"
#include "engine/base/NotificationCenter.h"

namespace {

class TriggersTest : public SkillTest {
protected:
    void kill(int place) {
        at(place)->currentArror = 0;
        at(place)->currentHp = 1;
        Formula::getInstance()->hurt_normalF(1, at(place));
    }
    void strike(int by, int target) { Formula::getInstance()->hurt_normalF(at(by), at(target), -6); }
    // A skill has hurt card 4; something else takes its last hit point.
    void strikeAfterSkill(const std::function<void()>& last) {
        cast(at(1), 2);
        at(4)->currentArror = 0;
        at(4)->currentHp = 1;
        last();
        EXPECT_LE(at(4)->currentHp, 0);
    }
    // What the board tells every card.
    void boardEvent(int event) {
        for (int place : {0, 1, 2, 4, 5, 6}) {
            at(place)->triggerStage = event;
            NotificationCenter::getInstance()->postNotification("cmd_changetirggerstage", at(place));
        }
    }
};

// Each skill that waits, on card 1: what must happen for it, and what it then does.
TEST_F(TriggersTest, SkillsWaitForTheirMoment) {
    struct Case {
        int skill;
        std::function<void()> moment;
        std::function<int()> value;  // of what changes
        int before, after;
    };
    auto attack = [this] { return at(1)->currentAttack; };
    auto armour = [this] { return at(1)->currentArror; };
    auto magic = [this] { return at(1)->currentMagic; };
    auto hp = [this] { return at(1)->currentHp; };
    auto ownHp = [this] { return at(0)->currentHp; };
    auto shield = [this] { return int(at(1)->isDivineShield); };
    auto poisoned = [this] {
        return int(at(4)->debuffArray.size() + at(5)->debuffArray.size() + at(6)->debuffArray.size());
    };
    auto burning = [this] { return int(at(1)->debuffArray.size()); };
    auto event = [this](int number) { return [=, this] { boardEvent(number); }; };
    auto turn = [this](int number) { return [=, this] { turnStage(number); }; };
    const Case cases[] = {
        {201, [this] { kill(1); }, [this] { return at(5)->currentArror; }, 5, 3},
        {202,
         [this] {
             at(4)->currentHp = at(4)->currentArror = 1;
             cast(at(1), 2);
         },
         attack, 7, 8},
        {202,
         [this] {
             at(4)->attacker = at(1);
             kill(4);
         },
         attack, 7, 7},
        {202, [this] { strikeAfterSkill([this] { Debuff(Status::Poison).debuffLogic(at(4)); }); }, attack, 7,
         7},
        {202, [this] { strikeAfterSkill([this] { Debuff(Status::Firing).debuffLogic(at(4)); }); }, attack, 7,
         7},
        {203,
         [this] {
             at(4)->attacker = at(1);
             kill(4);
         },
         ownHp, 10, 11},
        {203,
         [this] {
             at(4)->addDebuff(new Debuff(Status::Frozen));
             cast(at(1), 46);  // destroys the frozen
         },
         ownHp, 10, 11},
        {204, [this] { kill(4); }, armour, 5, 6},
        {204, [this] { kill(0); }, armour, 5, 6},
        {205, event(5), magic, 2, 3},
        {206, event(6), hp, 10, 11},
        {207, event(7), hp, 10, 11},
        {208, [this] { kill(4); }, attack, 7, 8},
        {208, [this] { kill(0); }, attack, 7, 7},
        {209, [this] { kill(0); }, armour, 5, 6},
        {209, [this] { kill(4); }, armour, 5, 5},
        {210, event(11), shield, 0, 1},
        {211,
         [this] {
             strike(1, 4);
             strike(1, 4);
             strike(1, 5);
         },
         attack, 7, 9},
        {212, [this] { kill(1); }, poisoned, 0, 1},
        {213,
         [this] {
             at(2)->race = 1;
             kill(2);
         },
         ownHp, 10, 11},
        {213, [this] { kill(2); }, ownHp, 10, 10},
        {214, event(16), ownHp, 10, 11},
        {215, event(17), burning, 1, 0},
        {216, event(19), attack, 7, 8},
        {217, event(20), ownHp, 10, 11},
        {218, event(21), armour, 5, 6},
        {219, event(22), magic, 2, 3},
        {220, event(23), poisoned, 0, 1},
        {221, turn(TurnMoment::BattleStarts), shield, 0, 1},
        {222, turn(TurnMoment::TurnStarts), burning, 1, 0},
        {222, turn(TurnMoment::TurnBegins), burning, 1, 1},
        {223, turn(TurnMoment::OwnTurnStarts), burning, 1, 0},
        {224, turn(TurnMoment::OwnTurnEnds), burning, 1, 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::to_string(c.skill) + ": " +
                     data->getSkillTextFromConfig(std::to_string(c.skill) + "_skill"));
        stand();
        for (int place : {0, 1, 2}) at(place)->race = 0;
        install(at(1), c.skill);
        install(at(1), c.skill);
        EXPECT_EQ(at(1)->triggerArray.size(), 1u) << "one for each moment";
        at(0)->currentHp = at(1)->currentHp = 10;
        at(1)->addDebuff(new Debuff(Status::Firing));
        ASSERT_EQ(c.value(), c.before);
        c.moment();
        EXPECT_EQ(c.value(), c.after);
    }
}

TEST_F(TriggersTest, AClosedTriggerIsSilent) {
    install(at(1), 204);
    at(1)->triggerArray[0]->isClose = 1;
    kill(4);
    EXPECT_EQ(changes().find("1:"), std::string::npos);
}

}  // namespace
