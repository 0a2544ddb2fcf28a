#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/CommandData.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "SkillFixture.h"
#include "Tools/ParseData.h"
#include "engine/base/NotificationCenter.h"

namespace {

class SkillQueueTest : public SkillTest {
protected:
    using Messages = std::vector<std::string>;
    SkillManage* manager = SkillManage::getInstance();

    // Loads rows of [logic, click mode, second value] and gives the order in which they run.
    std::vector<std::array<int, 2>> order(const std::vector<std::array<int, 3>>& rows) {
        SkillData skill;
        for (const auto& [logic, dothing, second] : rows) {
            auto* row = new SkillCoreData;
            row->logicStage = logic;
            row->dothing = dothing;
            row->LogicP = {0, second, 0, 0};
            skill.rows.push_back(row);
        }
        manager->createSkill(&skill);
        manager->skillSort();
        std::vector<std::array<int, 2>> sorted;
        for (const Skill* slot : manager->skillArray) {
            if (slot->isActive) sorted.push_back({slot->logicStage, slot->dothing});
        }
        return sorted;
    }
};

TEST_F(SkillQueueTest, RowsRunInTheirOrder) {
    using Order = std::vector<std::array<int, 2>>;
    EXPECT_EQ(order({{4, 0, 0}, {0, 0, 0}, {2, 0, 0}, {28, 0, 0}, {1, 0, 0}}),
              (Order{{1, 0}, {2, 0}, {4, 0}, {0, 0}, {28, 0}}));
    EXPECT_EQ(order({{9, 0, 1}, {28, 0, 0}, {10, 0, 0}, {9, 0, 0}, {8, 0, 0}}),
              (Order{{8, 0}, {9, 0}, {10, 0}, {28, 0}, {9, 0}}));
    EXPECT_EQ(order({{3, 0, 0}, {3, 1, 0}, {3, -1, 0}}), (Order{{3, 1}, {3, 0}, {3, -1}}));
    EXPECT_EQ(order({{0, 0, 0}, {0, 1, 0}}), (Order{{0, 1}, {0, 0}}));
    EXPECT_EQ(order(std::vector<std::array<int, 3>>(8, {8, 0, 0})).size(), 6u) << "there are six slots";
}

TEST_F(SkillQueueTest, ACastPassesTheTurnAndIsShown) {
    cast(at(1), 2);
    EXPECT_EQ(messages, (Messages{"shown", "turn"}));
    seconds(0.9);
    EXPECT_EQ(told("over"), 0);
    seconds(0.2);
    EXPECT_EQ(messages, (Messages{"shown", "turn", "over"}));
}

TEST_F(SkillQueueTest, ACastCanKeepTheTurn) {
    PlayLayer::ISLockSkill = true;
    cast(at(1), 25);
    EXPECT_FALSE(PlayLayer::ISLockSkill);
    seconds(1.1);
    EXPECT_EQ(messages, (Messages{"shown", "over", "extra"}));
    cast(at(1), 2);
    EXPECT_EQ(told("turn"), 1) << "the next one passes it again";

    data->isMyTurn = false;
    cast(at(5), 25);
    EXPECT_EQ(messages, (Messages{"shown", "enemy goes on"}));

    // Whose turn it is goes on, wherever the caster has gone.
    teach({{1, 1, true, 33, {8, 0}}, {-1, -1, false, 14, {}}});
    cast(at(5), 900, at(1));
    EXPECT_EQ(at(5)->tagID, 1);
    EXPECT_EQ(told("enemy goes on"), 1);
}

// "When it dies: 2 damage to every enemy."
TEST_F(SkillQueueTest, ADeathSkillLeavesTheTurnAlone) {
    struct Case {
        const char* what;
        int skill;
        int turns, extraTurns;
    };
    for (const Case& c :
         {Case{"during a cast", 2, 1, 0}, Case{"during a cast that keeps the turn", 900, 0, 1},
          Case{"at a turn start", 0, 0, 0}}) {
        SCOPED_TRACE(c.what);
        stand();
        data->skillConfig = R"({
            "2_skill":{"parms":[[1,0,-1,-1,-1,-1,-1,-1,-1,-1,0,0,0,0,-1,0,-1,"3m","0",0]]},
            "900_skill":{"parms":[[1,0,-1,-1,-1,-1,-1,-1,-1,-1,0,0,0,0,-1,0,-1,"3m","0",0],
                                  [-1,-1,-1,-1,-1,-1,-1,-1,-1,-1,0,0,14,-1,-1,-1,-1,"0","0",0]]},
            "107_skill":{"parms":[[1,0,-1,-1,-1,-1,-1,-1,-1,-1,0,0,0,0,-1,0,-1,"2","0",0]]},
            "201_skill":{"parms":[[-1,-1,-1,-1,-1,-1,-1,-1,-1,-1,2,0,21,0,1,0,-1,"107","0",0]]}})";
        install(at(5), 201);
        at(5)->currentArror = 0;
        at(5)->currentHp = 1;
        messages.clear();
        if (c.skill) {
            cast(at(1), c.skill);
        } else {
            at(5)->loseCurrentHp(1);
        }
        EXPECT_EQ(at(0)->currentArror, 3) << "the dead card strikes its own enemies";
        EXPECT_EQ(at(4)->currentArror, c.skill ? 0 : 5);
        EXPECT_EQ(told("turn"), c.turns);
        EXPECT_TRUE(manager->isChangeRight);
        EXPECT_EQ(told("shown"), c.skill ? 2 : 1);
        EXPECT_EQ(SkillEffectManager::getInstance()->skillStartsIn, c.skill ? 0.5f : 0) << "one by one";
        seconds(1.5);
        EXPECT_EQ(told("over"), 1) << "a newer picture takes the place of the one before";
        EXPECT_EQ(told("extra"), c.extraTurns);
        EXPECT_TRUE(manager->isIdle);
        turnStage(TurnMoment::TurnStarts);
        EXPECT_EQ(at(0)->currentArror, 3) << "it has struck once";
    }
}

// "1 damage to every enemy for every 3 blue gems cleared" fells a card that strikes back for 2.
TEST_F(SkillQueueTest, ADeathSkillDealsNothingThatTheCastHasCounted) {
    install(at(5), 201);
    at(5)->currentArror = 0;
    at(5)->currentHp = 1;
    cast(at(1), 14);
    EXPECT_EQ(changes(), "0: armour 3, 1: armour 3, 2: armour 3, 4: armour 2, 5: hp 0 dead, 6: armour 2");
}

// It strikes the other side, also when the card is gone before its skill begins.
TEST_F(SkillQueueTest, WhoIsTakenAwayStrikesItsOwnEnemies) {
    for (int killer : {38, 46, 45}) {
        SCOPED_TRACE(killer);
        stand();
        const bool eatsAlly = killer == 45;
        CardSprite* victim = at(eatsAlly ? 0 : 5);
        install(victim, 201);
        victim->currentHp = 1;
        victim->addDebuff(new Debuff(Status::Frozen));
        cast(at(1), killer, killer == 46 ? nullptr : victim);
        EXPECT_FALSE(victim->isLive);
        EXPECT_EQ(at(2)->currentArror, eatsAlly ? 5 : 3);
        EXPECT_EQ(at(6)->currentArror, eatsAlly ? 3 : killer == 46 ? 2 : 5);
        EXPECT_EQ(told("turn"), 1);
    }
}

TEST_F(SkillQueueTest, TwoSkillsOfOneCastWaitInOrder) {
    install(at(4), 212);  // when it dies: poison
    install(at(5), 201);
    for (int place : {4, 5}) at(place)->currentArror = 0, at(place)->currentHp = 1;
    cast(at(1), 2);
    EXPECT_EQ(told("turn"), 1);
    EXPECT_EQ(at(0)->currentArror, 3);
    EXPECT_EQ(at(0)->debuffArray.size() + at(1)->debuffArray.size() + at(2)->debuffArray.size(), 1u);
    EXPECT_EQ(manager->haveCardSprite.get(), at(1)) << "the caster is the caster again";
}

// Damage of skills that show nothing is shown all the same, and nobody stays at 0.
TEST_F(SkillQueueTest, NobodyStandsWithoutHitPoints) {
    data->skillConfig = R"({"1_skill":{"parms":[[1,0,-1,-1,-1,-1,-1,-1,-1,-1,1,0,0,1,-1,0,-1,"20","0",0]]}})";
    cast(at(1), 1);
    EXPECT_TRUE(manager->enemyArmy->cards.empty());
    EXPECT_EQ(told("shown"), 0);
}

// A bonus is worked out for a card that is called in while a cast runs.
TEST_F(SkillQueueTest, ACastGoesOnAfterABonus) {
    struct CallIn : Ref {
        void run(Ref*) {
            auto* manager = SkillManage::getInstance();
            manager->haveCardSprite = card;
            manager->SynSkillArray(true);
            SkillData* bonus = skill();
            manager->runSkill(bonus);
            bonus->release();
        }
        static SkillData* skill() {
            auto* skill = new SkillData;
            auto* row = new SkillCoreData;
            row->logicStage = 22;
            row->type = 1;
            row->LogicP = {-1, -1, -1, 0};
            row->NumP1 = {"2", "0"};
            skill->rows.push_back(row);
            return skill;
        }
        CardSprite* card = nullptr;
    } callIn;
    callIn.card = at(6);
    NotificationCenter::getInstance()->addObserver(&callIn, &CallIn::run, "cmd_skilleffect_weaken_attack");
    cast(at(1), 27);  // every enemy loses 3 armour, the strongest one also 2 attack
    EXPECT_EQ(changes(), "4: attack 5 armour 2, 5: armour 2, 6: armour 2");
    EXPECT_EQ(told("turn"), 1);
    EXPECT_EQ(at(6)->beBuffData->beBuffArray.size(), 1u);
}

TEST_F(SkillQueueTest, NobodyIsAskedForWhatIsNotThere) {
    manager->myArmy->cards = {at(1)};
    PlayLayer::ISLockSkill = true;
    cast(at(1), 45);  // consume an ally
    EXPECT_EQ(at(1)->mp, 10) << "the energy comes back";
    EXPECT_TRUE(manager->isIdle);
    EXPECT_FALSE(PlayLayer::ISLockSkill);
    EXPECT_EQ(told("turn"), 0);

    cast(at(1), 50);  // trade places with an ally
    EXPECT_TRUE(manager->isIdle);
    EXPECT_EQ(told("turn"), 1);

    // A row that finds nobody does not speak for the next one.
    teach({{0, 1, true, 7, {}}, {1, 1, true, 10, {0}, "2"}});
    manager->myArmy->cards = {};
    cast(at(1), 900, at(5));
    EXPECT_EQ(changes(), "5: attack 5");
}

// An unknown skill, and skills on no field at all.
TEST_F(SkillQueueTest, WhatIsNotThereHoldsNothingUp) {
    manager->useEventSkill(at(1), 9999);
    EXPECT_TRUE(manager->isIdle);
    EXPECT_EQ(changes(), "");

    Army *own = manager->myArmy, *enemy = manager->enemyArmy;
    manager->setArmy(nullptr, nullptr);
    manager->setTable(nullptr);
    for (int skill : {1, 2, 13, 16, 17, 19, 23, 37, 43, 45, 47, 49, 50, 51, 54, 56}) {
        SkillData* table = ParseData::getInstance()->getSkillData(std::to_string(skill) + "_skill");
        manager->haveCardSprite = nullptr;
        manager->runSkill(table);
        manager->showWaitingHurts();
        table->release();
        EXPECT_TRUE(manager->isIdle);
    }
    manager->setArmy(own, enemy);

    data->skillConfig =
        R"({"900_skill":{"parms":[[0,2,-1,-1,-1,-1,-1,-1,-1,-1,1,0,9,0,0,-1,-1,"1","0",0]]}})";
    manager->useEventSkill(at(1), 900);
    teach({{0, 2, false, 9, {0, 0}, "1"}});
    cast(at(1), 900);
    EXPECT_EQ(told("shown"), 1) << "the silent skill before it has left no silence";
}

// --- A duel: what one device draws, the other one takes

class DuelSkillTest : public SkillQueueTest {
protected:
    DuelSkillTest() { data->isRealPvp = true; }
    std::queue<int>& numbers() { return CommandData::getInstance()->skillRanQueue; }

    std::vector<int> colours() {
        std::vector<int> all;
        for (int cell = 0; cell < 64; ++cell) all.push_back(gem(cell / 8, cell % 8)->getImgIndex());
        return all;
    }
};

TEST_F(DuelSkillTest, BothBoardsStayAlike) {
    for (int skill : {9, 11, 12, 13, 15, 17, 4, 5, 7, 26, 34, 36}) {
        SCOPED_TRACE(skill);
        const bool picksOwn = skill == 11 || skill == 13;
        stand();
        data->isMyTurn = true;
        numbers() = {};
        cast(at(1), skill, picksOwn ? at(0) : skill == 34 ? at(5) : nullptr);
        const auto board = colours();
        const int cleared = marked();
        std::vector<int> hp{at(4)->currentHp, at(5)->currentHp, at(6)->currentHp, at(0)->currentMagic};
        const auto told = numbers();

        // The other device sees the same from the other side.
        stand();
        data->isMyTurn = false;
        numbers() = told;
        cast(at(5), skill, picksOwn ? at(4) : skill == 34 ? at(1) : nullptr);
        EXPECT_EQ(colours(), board);
        EXPECT_EQ(marked(), cleared);
        EXPECT_EQ(
            (std::vector<int>{at(0)->currentHp, at(1)->currentHp, at(2)->currentHp, at(4)->currentMagic}),
            hp);
        EXPECT_TRUE(numbers().empty());
    }
}

// Targets that a skill draws for all its rows are drawn again with the pick: only the second draw counts.
TEST_F(DuelSkillTest, APickDrawsSharedTargetsAnew) {
    teach({{1, 3, false, 10, {1}, "1", "1", true},
           {-1, -1, false, 2, {-1, 5}, "4"},
           {0, 1, true, 9, {1, 0}, "1"}});
    for (int again = 0; again < 20; ++again) {
        stand();
        data->isMyTurn = true;
        numbers() = {};
        cast(at(1), 900, at(0));
        std::vector<int> armour{at(4)->currentArror, at(5)->currentArror, at(6)->currentArror};
        const auto board = colours();

        const auto told = numbers();
        stand();
        data->isMyTurn = false;
        numbers() = told;
        cast(at(5), 900, at(4));
        EXPECT_EQ((std::vector<int>{at(0)->currentArror, at(1)->currentArror, at(2)->currentArror}), armour);
        EXPECT_EQ(colours(), board);
        EXPECT_TRUE(numbers().empty());
    }
}

// The table counts slots from the caster's side; the other device sees them from its own.
TEST_F(DuelSkillTest, SlotsAreThoseOfTheCaster) {
    teach({{1, 1, true, 33, {4, 0}}});
    cast(at(1), 900, at(6));
    EXPECT_EQ(at(6)->arrayID, 0);
    EXPECT_EQ(at(4)->arrayID, 2);
    stand();
    data->isMyTurn = false;
    cast(at(5), 900, at(2));
    EXPECT_EQ(at(2)->arrayID, 0);
    EXPECT_EQ(at(0)->arrayID, 2);
}

TEST_F(DuelSkillTest, BadNumbersStayInRangeAndMissingOnesEndTheDraw) {
    data->isMyTurn = false;
    for (int number : {-7, 9999, 64, 3}) numbers().push(number);
    cast(at(5), 15);
    EXPECT_LE(marked(), 3);
    EXPECT_TRUE(manager->isIdle);
    EXPECT_EQ(manager->getPVPRanPercentNum(70, true), 1);
    EXPECT_EQ(manager->getPVPRanPercentNum(70, false), 0);
}

// Nobody tells the numbers of event skills: both devices work out the same ones.
TEST_F(DuelSkillTest, EventSkillsNeedNoNumbers) {
    std::vector<int> poisoned[2];
    for (bool isFirst : {true, false}) {
        stand();
        data->isMyTurn = isFirst;  // the player makes the first move on one device only
        manager->setArmy(manager->myArmy, manager->enemyArmy);
        numbers() = {};
        CardSprite* card = at(isFirst ? 1 : 5);
        for (int again = 0; again < 6; ++again) {
            for (int place : {0, 1, 2, 4, 5, 6}) {
                for (Debuff* status : std::exchange(at(place)->debuffArray, {})) delete status;
            }
            manager->useEventSkill(card, 104);  // poison a random enemy
            for (int slot : {0, 1, 2}) {
                if (!at(isFirst ? slot + 4 : slot)->debuffArray.empty()) poisoned[isFirst].push_back(slot);
            }
        }
        EXPECT_TRUE(numbers().empty());
    }
    EXPECT_EQ(poisoned[0].size(), 6u);
    EXPECT_EQ(poisoned[0], poisoned[1]);
}

// --- Flights

TEST_F(SkillQueueTest, AFlightThatNeverEndsHoldsNothingUp) {
    auto* effects = SkillEffectManager::getInstance();
    effects->moveTargetSprite(at(1), {900, 300}, 0.5f);
    EXPECT_FALSE(effects->isMoveOver || manager->isSkillEffectOver);
    at(1)->setLocalZOrder(10000);  // as the battle lets it fly
    seconds(0.9);
    EXPECT_FALSE(effects->isMoveOver);
    seconds(0.2);
    EXPECT_TRUE(effects->isMoveOver && manager->isSkillEffectOver);
    EXPECT_LT(at(1)->getPosition().distance(at(1)->originPosition), 1);
    EXPECT_NEAR(at(1)->getScale(), 1, 1e-3);
    EXPECT_EQ(at(1)->getLocalZOrder(), at(1)->arrayID) << "it covers nothing any more";

    effects->moveTargetSprite(at(1), {900, 300}, 0.5f);
    seconds(0.3);
    at(1)->removeFromParent();
    EXPECT_TRUE(effects->isMoveOver && manager->isSkillEffectOver);
}

}  // namespace
