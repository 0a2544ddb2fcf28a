#include <functional>
#include <set>

#include "CoreFight/Board/FightStatistics.h"
#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Cards/Formula.h"
#include "CoreFight/Skills/SkillManage.h"
#include "SkillFixture.h"
#include "engine/base/Format.h"
#include "engine/base/Random.h"

namespace {

void give(CardSprite* card, int status) {
    auto* made = new Debuff(status);
    made->initDeBuffStage(card);
    card->addDebuff(made);
}

// One skill for each thing that skills do to cards. Card 1 casts; the table says what its card promises.
TEST_F(SkillTest, CardsGetWhatTheSkillPromises) {
    constexpr int nobody = -1;
    struct Case {
        int skill, pick;
        const char* outcome;
        std::function<void()> before = {};
        // With the least and the most magic that a caster can have, where "#" adds it.
        const char *least = nullptr, *most = nullptr;
    };
    const Case cases[] = {
        {1, 5, "5: armour 0 hp 17", {}, "5: armour 0 hp 19", "5: armour 0 hp 11"},
        {2,
         nobody,
         "4: armour 0, 5: armour 0, 6: armour 0",
         {},
         "4: armour 2, 5: armour 2, 6: armour 2",
         "4: armour 0 hp 14, 5: armour 0 hp 14, 6: armour 0 hp 14"},
        {3, nobody, "6: hp 5", [this] { at(6)->currentHp = 12; }, "6: hp 7", "6: hp 0 dead"},
        {6,
         5,
         "4: armour 3, 5: armour 0 hp 17, 6: armour 3",
         {},
         "4: armour 3, 5: armour 0 hp 19, 6: armour 3",
         "4: armour 3, 5: armour 0 hp 11, 6: armour 3"},
        {6,
         4,
         "4: armour 0 hp 17, 5: armour 3",
         {},
         "4: armour 0 hp 19, 5: armour 3",
         "4: armour 0 hp 11, 5: armour 3"},
        {20, nobody, "0: hp 14, 2: hp 20",
         [this] {
             give(at(0), Status::Poison);
             at(0)->currentHp = 10;
             at(2)->currentHp = 17;
         },
         "0: hp 12, 2: hp 19", "0: hp 20, 2: hp 20"},
        {21, nobody, "2: hp 20", [this] { at(2)->currentHp = 1; }},
        {22, nobody, "0: attack 9, 1: attack 9, 2: attack 9"},
        {23, nobody, "1: status 7 status 8"},
        {24, 0, "0: attack 9 armour 7 hp 22 magic 4"},
        {25, nobody, "0: energy 3, 2: energy 3"},
        {27, nobody, "4: armour 2, 5: armour 2, 6: attack 5 armour 2", [this] { at(6)->currentHp = 21; }},
        {28, 6, "6: magic 0 energy 0", [this] { at(6)->mp = 8; }},
        {29, nobody, "4: status 0, 5: status 0, 6: status 0"},
        {30, nobody, "6: armour 0 status 1", {}, "6: armour 2 status 1", "6: armour 0 hp 14 status 1"},
        {33, nobody, "4: status 4"},
        {35, nobody, "0: status 7, 2: status 7"},
        {38, 5, "1: hp 25, 5: hp 15", {}, "1: hp 23, 5: hp 17", "1: hp 31, 5: hp 9"},
        {39, nobody, "1: energy 7, 4: energy 0, 5: energy 2",
         [this] {
             at(4)->mp = 3;
             at(5)->mp = 6;
         }},
        {40, 5, "4: armour 0 hp 18, 6: armour 0 hp 18"},
        {41, nobody, "1: attack 8 armour 7", [this] { at(1)->currentArror = 4; }},
        {42, 0, "0: attack 7 hp 17, 1: attack 3",
         [this] {
             give(at(0), Status::Poison);
             at(0)->currentAttack = 3;
             at(0)->currentHp = 10;
         },
         "0: attack 7 hp 15, 1: attack 3", "0: attack 7 hp 20, 1: attack 3"},
        {43, nobody, "4: armour 0, 5: armour 0 hp 15 status 1, 6: armour 0",
         [this] { give(at(5), Status::Firing); }, "4: armour 2, 5: armour 0 hp 19 status 1, 6: armour 2",
         "4: armour 0 hp 14, 5: armour 0 hp 3 status 1, 6: armour 0 hp 14"},
        {45, 0, "0: dead, 1: attack 14 armour 10 hp 40"},
        {46, nobody, "4: armour 2, 5: status 2 dead, 6: armour 2", [this] { give(at(5), Status::Frozen); },
         "4: armour 4, 5: status 2 dead, 6: armour 4",
         "4: armour 0 hp 16, 5: status 2 dead, 6: armour 0 hp 16"},
        {51, nobody, "1: armour 11, 4: armour 0, 5: armour 0, 6: armour 0",
         [this] { at(1)->currentArror = 9; }},
        {52, nobody, "4: hp 14, 5: hp 14, 6: hp 4", [this] { at(6)->currentHp = 6; }},
        {53,
         nobody,
         "4: armour 1, 5: armour 1, 6: armour 1",
         {},
         "4: armour 3, 5: armour 3, 6: armour 3",
         "4: armour 0 hp 15, 5: armour 0 hp 15, 6: armour 0 hp 15"},
        {54, nobody, "1: armour 10"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::to_string(c.skill) + ": " +
                     data->getSkillTextFromConfig(std::to_string(c.skill) + "_skill"));
        for (auto [magic, outcome] : {std::pair(2, c.outcome), {0, c.least}, {8, c.most}}) {
            stand();
            at(1)->currentMagic = magic;
            if (c.before) c.before();
            cast(at(1), c.skill, c.pick == nobody ? nullptr : at(c.pick));
            EXPECT_EQ(changes(), outcome ? outcome : c.outcome) << "with " << magic << " magic";
        }
    }
}

// Each skill, with each status on its caster, then with each on all others: it does just what it does without
// one, by the same chance, but for those that the table names.
TEST_F(SkillTest, StatusesChangeOnlyWhatTheySay) {
    using Skills = std::set<int>;
    struct Case {
        int status;
        Skills onCaster, onOthers;
    };
    const Skills hits{1, 2, 3, 4, 5, 6, 7, 8, 14, 27, 30, 34, 37, 40, 43, 46, 49, 51, 52, 53, 55};
    const Case cases[] = {
        {Status::Poison, {}, {}},         {Status::Firing, {}, {43}},  // twice as much
        {Status::Frozen, {}, {46}},                                    // destroyed
        {Status::Silence, {39}, {25}},                                 // no more energy
        {Status::Cirrus, {22, 50}, {22}},                              // no more attack
        {Status::Dizzy, {}, {}},          {Status::DivineShield, {}, hits}, {Status::SignHero, {}, {}},
    };
    const Skills forFriend{11, 13, 24, 42, 45, 50, 56}, forEnemy{1, 6, 28, 31, 34, 38, 40},
        forGem{10, 16, 18};
    // One gives a value drawn by lot; the others go on after the call.
    const Skills others{26, 44, 47, 48};

    auto play = [&](int skill, int status, bool onCaster) {
        stand();
        Random::seed(7);
        for (int place : {0, 1, 2, 4, 5, 6}) {
            CardSprite* card = at(place);
            if (status >= 0 && (place == 1) == onCaster) give(card, status);
            card->currentHp = place == 6 ? 12 : 15;
            card->mp = 4;
        }
        cast(at(1), skill,
             forFriend.contains(skill)  ? at(0)
             : forEnemy.contains(skill) ? at(5)
                                        : nullptr,
             forGem.contains(skill) ? gem(3, 4) : nullptr);
        std::string outcome = std::to_string(marked());
        for (int place : {0, 1, 2, 4, 5, 6}) {
            CardSprite* card = at(place);
            outcome += format(", %d: %d/%d/%d/%d/%d", place, card->getCurrentAttack(true),
                              card->getCurrentArror(true), card->getCurrentHp(true),
                              card->getCurrentMagic(true), card->mp);
        }
        return outcome;
    };
    for (int skill = 1; skill <= 57; ++skill) {
        if (others.contains(skill)) continue;
        const std::string plain = play(skill, -1, false);
        for (const Case& c : cases) {
            SCOPED_TRACE(format("skill %d, status %d", skill, c.status));
            EXPECT_EQ(play(skill, c.status, true) != plain, c.onCaster.contains(skill)) << "on the caster";
            EXPECT_EQ(play(skill, c.status, false) != plain, c.onOthers.contains(skill)) << "on the others";
        }
    }
}

// The same for the board: what became of the colours, and how many gems will be cleared. Each colour has 9
// gems, colour 0 has 10.
TEST_F(SkillTest, GemsDoWhatTheSkillPromises) {
    struct Case {
        int skill;
        int pickCard, pickGem;  // a place, a cell
        int colour, gems;       // so many of this colour
        int cleared;
        const char* outcome = "";
    };
    constexpr int none = -1;
    const Case cases[] = {
        {8, none, none, 1, 19, 0, "4: armour 0 status 1, 5: armour 0, 6: armour 0"},
        {9, none, none, 3, 15, 0},
        {10, none, 8 + 1, 5, 18, 0},  // colour 2
        {11, 2, none, 0, 19, 0},
        {12, none, none, 5, 17, 0},
        {13, 0, none, 0, 18, 0},
        {14, none, none, 0, 10, 10, "4: armour 2, 5: armour 2, 6: armour 2"},
        {15, none, none, 0, 10, 10},
        {16, none, 3 * 8 + 4, 0, 10, 15},
        {18, none, 0, 0, 10, 4},
        {18, none, 3 * 8 + 4, 0, 10, 9},
        {19, none, none, 3, 9, 9, "0: hp 24, 1: hp 24, 2: hp 24"},
        {56, 0, none, 4, 17, 0, "0: hp 17"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::to_string(c.skill) + ": " +
                     data->getSkillTextFromConfig(std::to_string(c.skill) + "_skill"));
        stand();
        if (c.skill == 56) at(0)->currentHp = 10;
        if (c.skill == 11 || c.skill == 13) at(c.pickCard)->type = {0};
        cast(at(1), c.skill, c.pickCard == none ? nullptr : at(c.pickCard),
             c.pickGem == none ? nullptr : gem(c.pickGem / 8, c.pickGem % 8));
        EXPECT_EQ(count(c.colour), c.gems);
        EXPECT_EQ(marked(), c.cleared);
        EXPECT_EQ(changes(), c.outcome);
    }
}

TEST_F(SkillTest, ABombTakesItsNeighboursAlong) {
    for (int again = 0; again < 20; ++again) {
        stand();
        cast(at(1), 17);
        EXPECT_GE(marked(), 5);
        EXPECT_LE(marked(), 18);
    }
}

TEST_F(SkillTest, MoreGemsThanThereAreIsAllOfThem) {
    for (int row = 0; row < 8; ++row) {
        for (int col = 0; col < 8; ++col) gem(row, col)->setImgIndex(row == 0 && col < 3 ? 2 : 6);
    }
    cast(at(1), 12);
    EXPECT_EQ(count(5), 3);
    cast(at(1), 15);
    EXPECT_EQ(marked(), 10);
}

// What rows can do and no card asks for yet.
TEST_F(SkillTest, RareRowsKeepTheirWord) {
    struct Case {
        std::vector<Row> rows;
        int pick;
        const char* outcome;
        int cleared = 0;
        std::function<void()> before = [] {};
    };
    constexpr int nobody = -1, own = 0, other = 1, both = 2, everybody = 0, itself = 2, picked = 1,
                  withNeighbours = 6;
    const Case cases[] = {
        // An amount below 0 takes everything, and the caster gets just that.
        {{{other, everybody, false, 13, {0}, "-1"}},
         nobody,
         "1: attack 28, 4: attack 0, 5: attack 0, 6: attack 0"},
        {{{other, everybody, false, 13, {4}, "-1"}},
         nobody,
         "1: energy 6, 5: energy 0",
         0,
         [this] { at(5)->mp = 6; }},
        // A colour of the picked card is cleared, or blown up.
        {{{-1, -1, true, 3, {8, 0}}}, 5, "", 10},
        {{{-1, -1, true, 5, {8, 0}}}, 5, "", 10},
        {{{-1, -1, true, 4, {8, 0}}}, 5, "", 42},
        // The pick of one row serves the next.
        {{{other, picked, true, 8, {}, "0"}, {other, picked, true, 16, {0, 1, 1}}},
         5,
         "1: attack 5, 5: armour 7"},
        {{{other, picked, true, 16, {0, 1, 1}}}, 5, "1: attack 5, 5: armour 7"},
        // What changes the amounts of one logic leaves the others alone.
        {{{-1, -1, false, 19, {7, 9, 0, 1}, "2"},
          {other, everybody, false, 0, {0, -1, 0}, "6"},
          {own, itself, false, 9, {1, 0}, "1"}},
         nobody,
         "1: armour 12, 4: armour 0 hp 19, 5: armour 0 hp 19, 6: armour 0 hp 19"},
        // Either side can be meant, and each card has the neighbours of its own.
        {{{both, withNeighbours, true, 0, {0, -1, 0}, "1"}}, 0, "0: armour 4, 1: armour 4"},
        // However gems are turned, each counts.
        {{{-1, -1, false, 1, {2, 5, 2}, "4"},
          {-1, -1, false, 12, {0, 1, -1}, "1", "1"},
          {other, everybody, false, 0, {0, -1, 0}, "0"}},
         nobody,
         "4: armour 1, 5: armour 1, 6: armour 1"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.rows[0].logic);
        stand();
        c.before();
        teach(c.rows);
        cast(at(1), 900, c.pick == nobody ? nullptr : at(c.pick));
        EXPECT_EQ(changes(), c.outcome);
        EXPECT_EQ(marked(), c.cleared);
        teach({{own, itself, false, 9, {0, 0}, "1"}});
        const int attack = at(0)->currentAttack;
        cast(at(0), 900);
        EXPECT_EQ(at(0)->currentAttack, attack + 1) << "what changed the amounts went with its skill";
    }
}

TEST_F(SkillTest, WhatIsDoubledForEverEndsSomewhere) {
    constexpr int upTo = 7, all = 2147483647, ofRaise = 1;
    for (int value : {0, 2, 6}) {  // attack, hit points, energy
        teach({{-1, -1, false, 19, {upTo, all, 0, ofRaise}, "3"}, {0, 2, false, 9, {value}, "1999999999"}});
        for (int again = 0; again < 50; ++again) {
            cast(at(1), 900);
            ASSERT_GT(at(1)->currentAttack, 0);
            ASSERT_GT(at(1)->maxHp, 0);
            ASSERT_GE(at(1)->mp, 0);
        }
    }
}

// A bonus stands on top of a value; whoever trades or steals does not gain it anew each time.
TEST_F(SkillTest, BonusesDoNotGrowByTrading) {
    auto* bonus = at(1)->beBuffData.get();
    bonus->addArror = bonus->fullArror = 3;
    bonus->addHp = bonus->fullHp = 4;
    teach({{0, 2, false, 16, {0, 1, 0}}});
    for (const char* outcome : {"1: attack 8 armour 7", "1: attack 7 armour 8"}) {
        cast(at(1), 900);
        EXPECT_EQ(changes(), outcome);
    }
    teach({{1, 4, false, 13, {2}, "5"}});
    cast(at(1), 900);
    EXPECT_EQ(changes(), "1: hp 29, 4: hp 15");
    EXPECT_EQ(at(1)->maxHp, 25);
}

TEST_F(SkillTest, HealingLeavesTheBonusAsItIs) {
    constexpr int left = 1, full = 4;  // of the bonus
    for (auto [before, after] : {std::pair(10, 14), {19, 20}, {20, 20}}) {
        stand();
        at(0)->beBuffData->addHp = left;
        at(0)->beBuffData->fullHp = full;
        at(0)->currentHp = before;
        cast(at(1), 20);  // 2, and the caster's magic
        EXPECT_EQ(at(0)->currentHp, after);
        EXPECT_EQ(at(0)->getCurrentHp(true), after + left);
    }
}

TEST_F(SkillTest, WhoLosesAllOfAValueLosesItsBonusToo) {
    for (int logic : {10, 13}) {
        stand();
        auto* bonus = at(4)->beBuffData.get();
        bonus->addAttack = bonus->fullAttack = 3;
        teach({{1, 4, false, logic, {0}, "-1"}});
        cast(at(1), 900);
        EXPECT_EQ(at(4)->getCurrentAttack(true), 0);
        EXPECT_EQ(at(1)->currentAttack, logic == 13 ? 17 : 7);
    }
}

// What falls by chance, many times over: never beyond its bounds, and both ends are met.
TEST_F(SkillTest, ChanceStaysInItsBounds) {
    auto* manager = SkillManage::getInstance();
    std::set<int> arrows, twoHit, cursed, stunned;
    for (int again = 0; again < 300; ++again) {
        stand();
        cast(at(1), 4);  // 3 to 8 damage after the armour is broken
        const int left = at(4)->currentHp;
        EXPECT_TRUE(left >= 12 && left <= 17) << left;
        arrows.insert(left);

        stand();
        cast(at(1), 5);
        EXPECT_EQ(int(at(4)->currentHp < 20) + int(at(5)->currentHp < 20) + int(at(6)->currentHp < 20), 2);
        twoHit.insert(at(4)->currentHp);

        stand();
        cast(at(1), 7);
        EXPECT_EQ(at(4)->currentArror + at(5)->currentArror + at(6)->currentArror + at(4)->currentHp +
                      at(5)->currentHp + at(6)->currentHp,
                  75 - 8);

        stand();
        at(5)->mp = 6;
        cast(at(1), 31, at(5));
        EXPECT_EQ(at(5)->mp, 0);
        EXPECT_TRUE(at(5)->IShaveTargetDebuff(Status::Frozen));
        EXPECT_NE(at(4)->IShaveTargetDebuff(Status::Frozen), at(6)->IShaveTargetDebuff(Status::Frozen));

        stand();
        cast(at(1), 32);
        EXPECT_EQ(int(at(4)->isCanAddMp) + int(at(5)->isCanAddMp) + int(at(6)->isCanAddMp), 1);

        stand();
        cast(at(1), 34, at(5));
        EXPECT_EQ(at(5)->currentArror, 0);
        EXPECT_FALSE(at(5)->isNotStun);
        EXPECT_NE(at(4)->isNotStun, at(6)->isNotStun);
        stunned.insert(at(4)->isNotStun);

        stand();
        manager->enemyArmy->cards = {at(6)};
        cast(at(1), 36);
        ASSERT_GE(at(6)->debuffArray.size(), 1u);
        EXPECT_EQ(at(6)->debuffArray[0]->type, Status::Poison);
        EXPECT_EQ(at(6)->debuffArray[0]->noRelieve, 1);
        cursed.insert(at(6)->debuffArray.back()->type);
        const auto statuses = at(6)->debuffArray;
        data->isMyTurn = false;
        cast(at(6), 20);
        data->isMyTurn = true;
        EXPECT_EQ(at(6)->debuffArray, statuses) << "nobody cleans it";

        stand();
        cast(at(1), 37);
        EXPECT_EQ(at(1)->currentAttack, 11);
        EXPECT_EQ(at(4)->currentAttack + at(5)->currentAttack + at(6)->currentAttack, 17);
        EXPECT_EQ(at(4)->currentArror + at(5)->currentArror + at(6)->currentArror, 6);

        stand();
        cast(at(1), 26);
        EXPECT_EQ(at(0)->currentAttack + at(0)->currentArror + at(0)->currentHp + at(0)->currentMagic,
                  34 + 3);
    }
    EXPECT_EQ(arrows, (std::set<int>{12, 13, 14, 15, 16, 17}));
    EXPECT_EQ(twoHit, (std::set<int>{19, 20}));
    EXPECT_EQ(cursed, (std::set<int>{0, 1, 2, 3, 4, 5}));
    EXPECT_EQ(stunned, (std::set<int>{0, 1}));
}

// The enemy's skills look at the field from the other side, and the computer has picked before.
TEST_F(SkillTest, TheEnemyCastsAtThePlayer) {
    data->isMyTurn = false;
    cast(at(5), 1, at(2));
    EXPECT_EQ(changes(), "2: armour 0 hp 17");
    stand();
    cast(at(5), 35);
    EXPECT_EQ(changes(), "4: status 7, 6: status 7");
    stand();
    cast(at(5), 10, at(0), gem(1, 1));
    EXPECT_EQ(count(5), 18);
    stand();
    cast(at(5), 11, at(0), gem(1, 1));
    EXPECT_EQ(count(0), 19) << "the picked gem keeps its colour";
}

class OtherCardsTest : public SkillTest {
protected:
    OtherCardsTest() {
        auto* raider = new CardBase;
        raider->id = "53_card";
        raider->name = "Ditch Raider";
        raider->attack = {3, 9};
        raider->defense = {1, 9};
        raider->hp = {8, 9};
        raider->maxmp = {0, 9};
        for (const char* id : {"2_card", "3_card", "5_card", "1001_card"}) {
            auto* mage = new CardBase(*raider);
            mage->id = id;
            data->allCardBase.push_back(mage);
        }
        data->allCardBase.push_back(raider);
    }
};

TEST_F(OtherCardsTest, ACardBecomesAnotherAfterHalfASecond) {
    constexpr int explodesWhenItDies = 201;
    install(at(5), explodesWhenItDies);
    cast(at(1), 44, at(5));
    EXPECT_EQ(changes(), "");
    cast(at(1), 2);  // the slots have other work by then
    seconds(0.6);
    EXPECT_EQ(at(5)->id, "53_card");
    EXPECT_EQ(at(5)->currentAttack, 3);
    EXPECT_EQ(at(5)->currentHp, 8);
    EXPECT_EQ(at(5)->lv, 1);
    EXPECT_NE(at(4)->id, "53_card");
    EXPECT_TRUE(at(5)->triggerArray.empty()) << "the old form's skills went with it";
}

TEST_F(OtherCardsTest, AHeroTakesHisOtherFormWhenAFriendDiesAndKeepsWhatHeHas) {
    constexpr int takesOtherForm = 225;
    install(at(1), takesOtherForm);
    at(0)->currentHp = 1;
    at(0)->currentArror = 0;
    Formula::getInstance()->hurt_normalF(1, at(0));
    seconds(0.6);
    EXPECT_EQ(at(1)->id, "1001_card");
    EXPECT_EQ(changes(), "0: armour 0 hp 0 dead");
}

TEST_F(OtherCardsTest, TheWinnerOfADuelStrikesAll) {
    for (int attack : {8, 7}) {
        stand();
        at(1)->currentAttack = attack;
        cast(at(1), 47, at(5));
        seconds(2.4);
        EXPECT_EQ(changes(), "");
        EXPECT_EQ(told("turn"), 1);
        seconds(0.2);
        EXPECT_EQ(changes(), attack == 8 ? "4: armour 0, 5: armour 0, 6: armour 0" : "");
        seconds(2);
        EXPECT_EQ(told("turn"), 1) << "what follows passes no turn";
        EXPECT_EQ(told("shown"), attack == 8 ? 2 : 1);
    }
}

TEST_F(OtherCardsTest, OneOfThreeSpellsFollows) {
    std::set<std::string> outcomes;
    for (int again = 0; again < 20; ++again) {
        stand();
        cast(at(1), 48);
        seconds(2.1);
        outcomes.insert(changes());
        EXPECT_EQ(told("turn"), 1);
    }
    EXPECT_TRUE(outcomes.count("4: armour 0, 5: armour 0, 6: armour 0"));
    EXPECT_TRUE(outcomes.count("4: hp 13"));
    EXPECT_FALSE(outcomes.count(""));
}

TEST_F(SkillTest, CardsTradePlaces) {
    const Vec2 mine = at(1)->originPosition, others = at(2)->originPosition;
    cast(at(1), 50, at(2));
    EXPECT_EQ(at(1)->arrayID, 2);
    EXPECT_EQ(at(2)->tagID, 1);
    EXPECT_EQ(at(1)->originPosition, others);
    seconds(2.5);
    EXPECT_LT(at(2)->getPosition().distance(mine), 1);

    // Whoever is called elsewhere on his way ends where he was called last.
    stand();
    cast(at(1), 50, at(2));
    seconds(1.2);
    cast(at(1), 50, at(0));
    seconds(2.5);
    for (int place : {0, 1, 2}) EXPECT_LT(at(place)->getPosition().distance(at(place)->originPosition), 1);

    // The two sides have different layouts; what lies on a card comes along.
    stand();
    give(at(4), Status::Frozen);
    at(4)->updateDebuff();
    EXPECT_TRUE(at(4)->iceSpine);
    teach({{1, 1, true, 33, {8, 0}}});
    cast(at(1), 900, at(4));
    auto* manager = SkillManage::getInstance();
    EXPECT_TRUE(manager->myArmy->ISAmryCard(at(4)) && manager->enemyArmy->ISAmryCard(at(1)));
    EXPECT_EQ(at(4)->tagID, 1);
    EXPECT_EQ(at(1)->tagID, 4);
    seconds(1);
    EXPECT_TRUE(at(4)->iceSpine);

    stand();
    teach({{1, 0, false, 33, {-1, 1}}});
    std::set<int> slots;
    for (int again = 0; again < 30; ++again) {
        cast(at(1), 900);
        std::set<int> taken{at(4)->arrayID, at(5)->arrayID, at(6)->arrayID};
        EXPECT_EQ(taken, (std::set<int>{0, 1, 2}));
        slots.insert(at(4)->arrayID);
        EXPECT_EQ(at(4)->tagID, at(4)->arrayID + 4);
    }
    EXPECT_EQ(slots, (std::set<int>{0, 1, 2}));

    // Two rows may choose the same cards: none of them comes to two places.
    teach({{1, 0, false, 7, {}, "0", "0", true}, {1, 0, false, 33, {-1, 1}}});
    for (int again = 0; again < 10; ++again) {
        cast(at(1), 900);
        EXPECT_EQ((std::set<int>{at(4)->tagID, at(5)->tagID, at(6)->tagID}), (std::set<int>{4, 5, 6}));
    }

    // A shuffle of both sides gives cards places of the other one.
    for (int again = 0; again < 10; ++again) {
        stand();
        teach({{2, 0, false, 33, {-1, 0}}});
        cast(at(1), 900);
        teach({{1, 1, true, 33, {8, 0}}});
        cast(at(1), 900, at(4));
        EXPECT_TRUE(manager->myArmy->ISAmryCard(at(4)) && manager->enemyArmy->ISAmryCard(at(1)));
    }
}

// A card table may hold anything.
TEST_F(SkillTest, OddRowsDoNoHarm) {
    std::string skills = "{";
    int number = 0;
    for (int logic = -1; logic <= 35; ++logic) {
        for (const char* values : {"-1,-1,-1,-1,\"\",\"\"", "0,0,0,0,\"0\",\"0\"", "7,104,7,1,\"-5\",\"9\"",
                                   "8,2,2,2,\"99\",\"x\"", ""}) {
            for (int side : {-1, 2}) {
                const std::string row = "[" + std::to_string(side) + ",0,-1,-1,-1,-1,-1,-1,-1,-1,0,0," +
                                        std::to_string(logic) + (*values ? "," : "") + values + "]";
                skills += (number ? ",\"" : "\"") + std::to_string(number) + "_skill\":{\"parms\":[" + row +
                          "," + row + ",[],7,[0,0,-1,-1,-1,-1,-1,-1,-1,-1,0,2,8]]}";
                ++number;
            }
        }
    }
    data->skillConfig = skills + "}";
    for (int skill = 0; skill < number; ++skill) {
        SCOPED_TRACE(skill);
        stand();
        cast(at(1), skill);
        EXPECT_TRUE(SkillManage::getInstance()->isIdle);
        EXPECT_EQ(told("turn") + told("extra"), SkillManage::getInstance()->isChangeRight ? told("turn") : 1);
    }
    seconds(4);
}

}  // namespace
