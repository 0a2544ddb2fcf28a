/*
 * Casts skills through `SkillManage` and checks what they leave behind: the values of the cards,
 * the messages sent and whether the queue is idle again. A test usually writes rows with `teach`
 * or picks a skill of the game, prepares the cards, calls `cast` and, where time matters, moves it
 * on with `playFor`. The tests in the middle are about skills that start while another one runs,
 * through a death or a bonus. The duel tests cast a skill once for each side and feed the random
 * numbers of the first cast to the second. Loops call `resetBattle` for each case, since a cast
 * changes the cards and the board.
 */
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/CommandData.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "GameSkills.h"
#include "SkillFixture.h"
#include "Tools/ParseData.h"
#include "engine/base/NotificationCenter.h"

namespace {

// Cards 0 to 2 are the player's, cards 4 to 6 the enemy's. Each `cast` starts a new list of `messages`.
class SkillQueueTest : public SkillTest {
protected:
    using Messages = std::vector<std::string>;
    SkillManage* manager = SkillManage::getInstance();

    // One slot of the sorted queue, reduced to what decides its place. The defaulted comparison
    // lets `EXPECT_EQ` compare whole vectors, so all three fields must match.
    struct Step {
        int logic;
        int dothing = 0;  // 1: the row waits for a pick; 0 and -1: it runs at once
        bool wantsToRunLast = false;
        bool operator==(const Step&) const = default;
    };

    static constexpr int deathDamage = 2;  // of `FavourSkill::DeathDamagesEnemies`
    // The next damage kills the card, which then casts this skill.
    void prepareDeath(CardSprite* card, int deathSkill) {
        install(card, deathSkill);
        // Without armour and with 1 hp left, even a loss of 1 is deadly.
        card->currentArror = 0;
        card->currentHp = 1;
    }

    // The results that differ between a death during a cast and one without a cast. The defaults
    // fit the latter: no delay, no end of the turn and no extra turn.
    struct AfterDeath {
        int friendsArmour;           // of the dead card's friends
        int animations;              // that of the death skill, and that of the cast if there was one
        float secondsUntilLast = 0;  // until the last animation starts
        int turnsOver = 0, extraTurns = 0;
    };
    // Card 5 has died, and its skill has damaged the player's cards.
    void expectOneDeathSkill(const AfterDeath& expected) {
        EXPECT_EQ(at(0)->currentArror, startArmour - deathDamage);
        EXPECT_EQ(at(4)->currentArror, expected.friendsArmour);
        EXPECT_EQ(timesSent("turn over"), expected.turnsOver);
        EXPECT_TRUE(manager->isChangeRight) << "The next cast can end the turn again.";
        // This and the delay are read before any time passes. Both start messages have been sent
        // by then, even if the second animation is still waiting for its 0.5 seconds.
        EXPECT_EQ(timesSent("animation starts"), expected.animations);
        EXPECT_EQ(SkillEffectManager::getInstance()->skillStartsIn, expected.secondsUntilLast);
        // Long enough for the end message when the last animation starts 0.5 seconds late.
        playFor(1.5);
        EXPECT_EQ(timesSent("animation ends"), 1) << "One message, even for two skills.";
        EXPECT_EQ(timesSent("extra turn"), expected.extraTurns);
        EXPECT_TRUE(manager->isIdle);
        // A skill that was still waiting in the queue would get another chance to run here and
        // take 2 more armour from card 0.
        turnStage(TurnMoment::TurnStarts);
        EXPECT_EQ(at(0)->currentArror, startArmour - deathDamage) << "The death skill runs only once.";
    }

    // Sends the rows through the real queue: `createSkill` fills the slots of the manager,
    // `skillSort` orders them, and the active slots are read back. `skill` is local, so the result
    // holds copies of the values and no pointers to its rows.
    std::vector<Step> inTheirOrder(const std::vector<Step>& steps) {
        SkillData skill;
        for (const Step& step : steps) {
            auto* row = new SkillCoreData;
            row->logicStage = step.logic;
            row->dothing = step.dothing;
            // The flag is the second logic value, which `logicValue(1)` reads back below as 1 or
            // 0.
            row->LogicP = {0, step.wantsToRunLast, 0, 0};
            skill.rows.push_back(row);
        }
        manager->createSkill(&skill);
        manager->skillSort();
        std::vector<Step> sorted;
        for (const Skill* slot : manager->skillArray) {
            // A skill with fewer rows than slots leaves some inactive. They are no steps and would
            // spoil the comparison.
            if (slot->isActive) sorted.push_back({slot->logicStage, slot->dothing, slot->logicValue(1) == 1});
        }
        return sorted;
    }
};

TEST_F(SkillQueueTest, RowsRunInAFixedOrder) {
    using namespace Logic;
    using Steps = std::vector<Step>;
    // The same logic as a plain `Raise`, but the flag moves it from a place before `Lower` to one
    // behind `Transform`.
    const Step lastRaise{.logic = Raise, .wantsToRunLast = true};
    EXPECT_EQ(inTheirOrder({{BombGems}, {Damage}, {RecolourRandom}, {Transform}, {Recolour}}),
              (Steps{{Recolour}, {RecolourRandom}, {BombGems}, {Damage}, {Transform}}));
    EXPECT_EQ(inTheirOrder({lastRaise, {Transform}, {Lower}, {Raise}, {Heal}}),
              (Steps{{Heal}, {Raise}, {Lower}, {Transform}, lastRaise}));
    // Only the row with 1 has to move. Those with 0 and -1 stay in the order in which they were
    // passed.
    EXPECT_EQ(inTheirOrder({{ClearGems, 0}, {ClearGems, 1}, {ClearGems, -1}}),
              (Steps{{ClearGems, 1}, {ClearGems, 0}, {ClearGems, -1}}))
        << "Rows with a pick run first.";
    EXPECT_EQ(inTheirOrder({{Damage, 0}, {Damage, 1}}), (Steps{{Damage, 1}, {Damage, 0}}));
    // Eight equal rows go in and six come back, so surplus rows are dropped.
    EXPECT_EQ(inTheirOrder(Steps(8, {Heal})).size(), 6u) << "There are six slots.";
}

TEST_F(SkillQueueTest, ACastEndsTheTurnAndShowsAnAnimation) {
    cast(at(1), GameSkill::HitEveryEnemy);
    // The turn ends within the cast itself and does not wait for the animation.
    EXPECT_EQ(messages, (Messages{"animation starts", "turn over"}));
    // The two waits add up to 1.1 seconds, so the end of the animation must lie between 0.9 and
    // 1.1.
    playFor(0.9);
    EXPECT_EQ(timesSent("animation ends"), 0);
    playFor(0.2);
    EXPECT_EQ(messages, (Messages{"animation starts", "turn over", "animation ends"}));
}

TEST_F(SkillQueueTest, ACastCanKeepTheTurn) {
    // Set by hand, so that the check below proves that the cast releases the lock.
    PlayLayer::ISLockSkill = true;
    cast(at(1), GameSkill::GiveEnergyAndKeepTurn);
    EXPECT_FALSE(PlayLayer::ISLockSkill);
    playFor(1.1);
    // There is no "turn over", and the extra turn is granted only after the animation has ended.
    EXPECT_EQ(messages, (Messages{"animation starts", "animation ends", "extra turn"}));
    cast(at(1), GameSkill::HitEveryEnemy);
    EXPECT_EQ(timesSent("turn over"), 1) << "The next skill ends the turn again.";

    // On the enemy's turn, keeping the turn sends another message, and does so at once: no time
    // has passed when it is checked.
    data->isMyTurn = false;
    cast(at(5), GameSkill::GiveEnergyAndKeepTurn);
    EXPECT_EQ(messages, (Messages{"animation starts", "enemy goes on"}));

    // The side that cast the skill keeps the turn, even if the caster has moved to the other side.
    constexpr int withTheCaster = 8;
    // The exchange has to come before `KeepTurn` here, or the second row would still find the
    // caster on its old side. The check of `tagID` makes sure that the cards really moved.
    teach({{Logic::ChangePlaces, pickedEnemy, {withTheCaster}}, {Logic::KeepTurn}});
    cast(at(5), taught, at(1));
    EXPECT_EQ(at(5)->tagID, 1) << "The caster has moved to the place of card 1.";
    EXPECT_EQ(timesSent("enemy goes on"), 1);
}

TEST_F(SkillQueueTest, ADeathSkillDuringACastDoesNotChangeTheTurn) {
    constexpr int hitAndKeepTurn = taught;
    struct Case {
        int skill;
        int turns, extraTurns;
    };
    for (const Case& c : {Case{.skill = GameSkill::HitEveryEnemy, .turns = 1, .extraTurns = 0},
                          Case{.skill = hitAndKeepTurn, .turns = 0, .extraTurns = 1}}) {
        SCOPED_TRACE(c.skill);
        // The first case leaves card 5 dead and its friends without armour, so the second one
        // needs a new battle.
        resetBattle();
        // "3m" is 3 plus the caster's magic, as in `HitEveryEnemy`.
        teach({{Logic::Damage, everyEnemy, {}, "3m"}, {Logic::KeepTurn}});
        prepareDeath(at(5), FavourSkill::DeathDamagesEnemies);
        cast(at(1), c.skill);
        // Two animations: that of the cast at once and that of the death skill 0.5 seconds later.
        // What happens to the turn depends on the cast alone.
        expectOneDeathSkill({.friendsArmour = 0,  // the cast has damaged them
                             .animations = 2,
                             .secondsUntilLast = 0.5f,
                             .turnsOver = c.turns,
                             .extraTurns = c.extraTurns});
    }
}

TEST_F(SkillQueueTest, ADeathSkillWithoutACastDoesNotChangeTheTurn) {
    prepareDeath(at(5), FavourSkill::DeathDamagesEnemies);
    // No `cast` follows that would start a new list, so it is emptied by hand.
    messages.clear();
    at(5)->loseCurrentHp(1);
    expectOneDeathSkill({.friendsArmour = startArmour, .animations = 1});
}

// The cast deals 3 damage, because it has cleared ten blue gems. It kills card 5, whose own skill deals 2. If
// that skill counted the gems, too, it would deal 5.
TEST_F(SkillQueueTest, ASkillTriggeredByADeathIgnoresWhatTheCastCounted) {
    prepareDeath(at(5), FavourSkill::DeathDamagesEnemies);
    cast(at(1), GameSkill::ClearBlueGems);
    // The cast takes 3 of the 5 armour of cards 4 and 6, which leaves 2. The death skill takes 2
    // from cards 0 to 2, which leaves 3. With the gems counted again it would take 5 and leave 0.
    EXPECT_EQ(changes(), "0: armour 3, 1: armour 3, 2: armour 3, 4: armour 2, 5: hp 0 dead, 6: armour 2");
}

// Even if the card has left its army before its skill starts.
TEST_F(SkillQueueTest, ADeathSkillHitsTheEnemiesOfItsCard) {
    struct Case {
        int killer, victim;
        int ownArmour, enemyArmour;  // of a card of the caster's side and one of the other side
        bool picksVictim = true;
    };
    // A dead enemy takes 2 of the 5 armour of the caster's side, which leaves 3. In the last case
    // the victim is a friend of the caster, so the loss falls on the other side and the caster's
    // side keeps its 5.
    for (const Case& c :
         {Case{.killer = GameSkill::StealHp, .victim = 5, .ownArmour = 3, .enemyArmour = 5},
          Case{.killer = GameSkill::DestroyFrozenEnemies,
               .victim = 5,
               .ownArmour = 3,
               .enemyArmour = 2,  // this skill also deals damage to every enemy
               .picksVictim = false},
          Case{.killer = GameSkill::DevourAlly, .victim = 0, .ownArmour = 5, .enemyArmour = 3}}) {
        SCOPED_TRACE(c.killer);
        resetBattle();
        CardSprite* victim = at(c.victim);
        install(victim, FavourSkill::DeathDamagesEnemies);
        // Unlike `prepareDeath`, this leaves the armour alone, so each of these skills has to kill
        // in spite of it.
        victim->currentHp = 1;
        // The skill without a pick finds its victim by this status. The others do not need it, but
        // it does not change their results.
        victim->addDebuff(new Debuff(Status::Frozen));
        cast(at(1), c.killer, c.picksVictim ? victim : nullptr);
        EXPECT_FALSE(victim->isLive);
        EXPECT_EQ(at(2)->currentArror, c.ownArmour);
        EXPECT_EQ(at(6)->currentArror, c.enemyArmour);
        EXPECT_EQ(timesSent("turn over"), 1);
    }
}

TEST_F(SkillQueueTest, TwoDeathSkillsRunOneAfterTheOther) {
    prepareDeath(at(4), FavourSkill::DeathPoisonsAnEnemy);
    prepareDeath(at(5), FavourSkill::DeathDamagesEnemies);
    cast(at(1), GameSkill::HitEveryEnemy);
    EXPECT_EQ(timesSent("turn over"), 1);
    EXPECT_EQ(at(0)->currentArror, startArmour - deathDamage);
    // The poison hits one of three cards at random, so only the sum is certain.
    EXPECT_EQ(at(0)->debuffArray.size() + at(1)->debuffArray.size() + at(2)->debuffArray.size(), 1u);
    // Each death skill runs with its own card as the caster, so the manager has to go back to card
    // 1 afterwards.
    EXPECT_EQ(manager->haveCardSprite.get(), at(1)) << "The caster of the first skill is set again.";
}

TEST_F(SkillQueueTest, SilentSkillsRemoveTheCardsThatTheyKill) {
    teach({{.logic = Logic::Damage,
            .to = everyEnemy,
            .codes = {DamageKind::HpOnly},
            .amount = "20",
            .kind = RowKind::Silent}});
    cast(at(1), taught);
    // The dead cards leave the army although no animation starts, so their removal must not depend
    // on the end of one.
    EXPECT_TRUE(manager->enemyArmy->cards.empty());
    EXPECT_EQ(timesSent("animation starts"), 0);
}

// A card that joins the battle during a cast gets its bonuses at once, which interrupts the cast. Here, card
// 6 gets a bonus when the cast has weakened an enemy, but before it deals its damage.
TEST_F(SkillQueueTest, ACastContinuesAfterABonus) {
    // This logic finds the value to raise in the fourth code, so the first three are only filled
    // up.
    constexpr int unused = -1;
    teach({{.logic = Logic::GrantBonus,
            .codes = {unused, unused, unused, CardValue::Attack},
            .amount = "2",
            .kind = RowKind::Silent}});
    // Runs a second skill from within a notification, that is, while the manager is still working
    // on the rows of the cast.
    struct BonusDuringCast : Ref {
        void grant(Ref*) {
            auto* manager = SkillManage::getInstance();
            SkillData* bonus = ParseData::getInstance()->getSkillData(std::to_string(taught) + "_skill");
            // This replaces the caster of the running cast, which must have card 1 back before its
            // next row.
            manager->setCaster(card);
            manager->runSkill(bonus);
            // Gives back the reference from `getSkillData`, and only after the skill has run,
            // because the manager reads the rows from it.
            bonus->release();
        }
        CardSprite* card = nullptr;
    } bonusDuringCast;
    bonusDuringCast.card = at(6);
    NotificationCenter::getInstance()->addObserver(&bonusDuringCast, &BonusDuringCast::grant,
                                                   "cmd_skilleffect_weaken_attack");
    // Every enemy loses 2 armour and takes 1 damage. Only the toughest one, here card 4, also loses attack.
    cast(at(1), GameSkill::WeakenEveryEnemy);
    // Each enemy goes from 5 armour to 2, by 2 for the weakening and 1 for the damage. A lost cast
    // would leave 3. The bonus of card 6 does not appear in this text, so it is checked separately
    // below.
    EXPECT_EQ(changes(), "4: attack 5 armour 2, 5: armour 2, 6: armour 2");
    EXPECT_EQ(timesSent("turn over"), 1);
    EXPECT_EQ(at(6)->beBuffData->beBuffArray.size(), 1u);
}

TEST_F(SkillQueueTest, ASkillWithoutValidTargetsDoesNotAskForAPick) {
    // The caster is alone, so there is no ally to pick.
    manager->myArmy->cards = {at(1)};
    PlayLayer::ISLockSkill = true;
    cast(at(1), GameSkill::DevourAlly);
    EXPECT_EQ(at(1)->mp, 10) << "The card gets its energy back.";
    EXPECT_TRUE(manager->isIdle);
    EXPECT_FALSE(PlayLayer::ISLockSkill);
    EXPECT_EQ(timesSent("turn over"), 0);

    // This skill cannot pick anybody either, but it still counts as cast and ends the turn.
    cast(at(1), GameSkill::SwapPlacesWithAlly);
    EXPECT_TRUE(manager->isIdle);
    EXPECT_EQ(timesSent("turn over"), 1);

    // If the first row has no candidates, the second one still asks.
    teach({{Logic::Cleanse, pickedFriend}, {Logic::Lower, pickedEnemy, {CardValue::Attack}, "2"}});
    // Without friends the `Cleanse` row has nobody to ask for, so the pick of card 5 must reach
    // the `Lower` row.
    manager->myArmy->cards = {};
    cast(at(1), taught, at(5));
    EXPECT_EQ(changes(), "5: attack 5");
}

TEST_F(SkillQueueTest, UnknownSkillsAndMissingArmiesDoNotBlockTheQueue) {
    manager->useEventSkill(at(1), 9999);
    EXPECT_TRUE(manager->isIdle);
    EXPECT_EQ(changes(), "");

    // Kept to restore the armies after the loop, as the last two skills need them.
    Army *own = manager->myArmy, *enemy = manager->enemyArmy;
    manager->setArmy(nullptr, nullptr);
    manager->setTable(nullptr);
    // Runs each number between the two constants, both included, without armies, table or caster.
    // None of them may crash or leave the queue waiting.
    for (int skill = GameSkill::HitOneEnemy; skill <= GameSkill::ReduceEnemiesArmour; ++skill) {
        SkillData* table = ParseData::getInstance()->getSkillData(std::to_string(skill) + "_skill");
        manager->haveCardSprite = nullptr;
        manager->runSkill(table);
        manager->showWaitingHurts();
        table->release();
        EXPECT_TRUE(manager->isIdle);
    }
    manager->setArmy(own, enemy);

    const SkillRow raise{Logic::Raise, theCaster, {CardValue::Attack}, "1"};
    SkillRow silentRaise = raise;
    silentRaise.kind = RowKind::Silent;
    teach({silentRaise});
    manager->useEventSkill(at(1), taught);
    // Replaces the silent skill under the same number. The two rows differ only in their kind, so
    // a missing animation could only come from the earlier run.
    teach({raise});
    cast(at(1), taught);
    EXPECT_EQ(timesSent("animation starts"), 1) << "A silent skill does not silence the next one.";
}

// The computer and the other device of a duel pick before the cast, the player during it.
TEST_F(SkillQueueTest, OnlyThePickedGemChangesForBothSides) {
    // The first code names the logic that uses the count. The damage row below therefore has no
    // amount of its own.
    const SkillRow thirdOfHp{.logic = Logic::CountForOthers,
                             .to = everyEnemy,
                             .codes = {Logic::Damage, Counted::TargetsValue, CountedValue::Hp},
                             .amount = "3",
                             .secondAmount = "1"};
    teach({{Logic::Recolour, thePickedGem, {GemColour::Brown, GemColour::Purple, GemChoice::Picked}, "3"},
           thirdOfHp,
           {Logic::Damage, everyEnemy}});
    for (int caster : {1, 5}) {
        SCOPED_TRACE(caster);
        resetBattle();
        // Has to match the caster, since it decides whether the pick is made during the cast or
        // before it.
        data->isMyTurn = caster == 1;
        const int purpleGems = gemsOfColour(GemColour::Purple), blueGems = gemsOfColour(GemColour::Blue);
        cast(at(caster), taught, nullptr, gem(0, GemColour::Brown));
        EXPECT_EQ(gemsOfColour(GemColour::Purple), purpleGems + 1);
        EXPECT_EQ(gemsOfColour(GemColour::Blue), blueGems);
    }
}

// --- Duels: the other device uses the random numbers that it receives

class DuelSkillTest : public SkillQueueTest {
protected:
    // Makes random draws go through the queue of `numbers`: a cast on the player's turn fills it,
    // one on the enemy's turn uses it up.
    DuelSkillTest() { data->isRealPvp = true; }
    // A reference, so that tests can empty, copy and refill the queue itself.
    std::queue<int>& numbers() { return CommandData::getInstance()->skillRanQueue; }

    // The board as 64 numbers, so that two boards can be compared at once. Cell 10, for example,
    // is `gem(1, 2)`.
    std::vector<int> colours() {
        std::vector<int> all;
        for (int cell = 0; cell < 64; ++cell) all.push_back(gem(cell / 8, cell % 8)->getImgIndex());
        return all;
    }
};

TEST_F(DuelSkillTest, BothDevicesGetTheSameBoard) {
    for (int skill :
         {GameSkill::TurnGreenGemsBrown, GameSkill::TurnGemsIntoPickedCardsColour,
          GameSkill::TurnRandomGemsPurple, GameSkill::TurnGemsIntoAllysColour, GameSkill::ClearTenRandomGems,
          GameSkill::BlowUpTwoRandomGems, GameSkill::BreakToughestEnemy, GameSkill::HitTwoRandomEnemies,
          GameSkill::ShootBoltsAtRandom, GameSkill::RaiseRandomValues, GameSkill::HitAndStunEnemies,
          GameSkill::CurseRandomEnemyForever}) {
        SCOPED_TRACE(skill);
        const bool picksFriend =
            skill == GameSkill::TurnGemsIntoPickedCardsColour || skill == GameSkill::TurnGemsIntoAllysColour;
        const bool picksEnemy = skill == GameSkill::HitAndStunEnemies;
        resetBattle();
        data->isMyTurn = true;
        // Only the numbers of this cast may be passed on to the other side.
        numbers() = {};
        cast(at(1), skill, picksFriend ? at(0) : picksEnemy ? at(5) : nullptr);
        const auto board = colours();
        const int cleared = markedGems();
        // The enemies show damage, and the magic of card 0 shows what was raised for a friend.
        // Below, the same places are read on the opposite sides: card 4 becomes card 0, and card 0
        // becomes card 4.
        std::vector<int> hp{at(4)->currentHp, at(5)->currentHp, at(6)->currentHp, at(0)->currentMagic};
        // A copy, because the queue itself changes with the next cast.
        const auto sentNumbers = numbers();

        // On the other device, the enemy casts the same skill.
        resetBattle();
        data->isMyTurn = false;
        numbers() = sentNumbers;
        cast(at(5), skill, picksFriend ? at(4) : picksEnemy ? at(1) : nullptr);
        EXPECT_EQ(colours(), board);
        EXPECT_EQ(markedGems(), cleared);
        EXPECT_EQ(
            (std::vector<int>{at(0)->currentHp, at(1)->currentHp, at(2)->currentHp, at(4)->currentMagic}),
            hp);
        // A number left over means that the second cast drew fewer than the first one sent. It
        // would shift the draws of the next skill.
        EXPECT_TRUE(numbers().empty());
    }
}

// Random targets that several rows share are drawn again after the player's pick. Only the second draw
// counts.
TEST_F(DuelSkillTest, APickDrawsSharedTargetsAgain) {
    // The random recolouring also takes numbers from the queue. If those of the first draw stayed
    // in it, both the target and the gems would differ on the other side.
    teach({{Logic::Lower, randomEnemy, {CardValue::Armour}, "1", "1", true},
           {Logic::RecolourRandom, noCards, {-1, GemColour::Purple}, "4"},
           {Logic::Raise, pickedFriend, {CardValue::Armour}, "1"}});
    // With three enemies, a wrong number can still hit the right one by luck, so one round proves
    // little.
    for (int again = 0; again < 20; ++again) {
        resetBattle();
        data->isMyTurn = true;
        numbers() = {};
        cast(at(1), taught, at(0));
        std::vector<int> armour{at(4)->currentArror, at(5)->currentArror, at(6)->currentArror};
        const auto board = colours();

        const auto sentNumbers = numbers();
        resetBattle();
        data->isMyTurn = false;
        numbers() = sentNumbers;
        cast(at(5), taught, at(4));
        EXPECT_EQ((std::vector<int>{at(0)->currentArror, at(1)->currentArror, at(2)->currentArror}), armour);
        EXPECT_EQ(colours(), board);
        EXPECT_TRUE(numbers().empty());
    }
}

// Slot 4 is the first slot of the caster's opponent, on both devices.
TEST_F(DuelSkillTest, SlotsAreCountedFromTheCastersSide) {
    constexpr int firstEnemySlot = 4;
    teach({{Logic::ChangePlaces, pickedEnemy, {firstEnemySlot}}});
    cast(at(1), taught, at(6));
    // Card 6 goes to the first place and card 4 to the third. `at` still returns the same cards
    // after the exchange.
    EXPECT_EQ(at(6)->arrayID, 0);
    EXPECT_EQ(at(4)->arrayID, 2);
    resetBattle();
    data->isMyTurn = false;
    // Now the opponent is the player's side, so the same slot 4 means the place of card 0.
    cast(at(5), taught, at(2));
    EXPECT_EQ(at(2)->arrayID, 0);
    EXPECT_EQ(at(0)->arrayID, 2);
}

TEST_F(DuelSkillTest, InvalidNumbersStayInRangeAndMissingOnesEndTheDraw) {
    data->isMyTurn = false;
    // One number below the range, one far above it, one just past the last of the 64 cells, and a
    // valid one. They are too few for ten gems.
    for (int number : {-7, 9999, 64, 3}) numbers().push(number);
    cast(at(5), GameSkill::ClearTenRandomGems);
    EXPECT_LE(markedGems(), 3);
    EXPECT_TRUE(manager->isIdle);
    // When there is no number to read, the second argument decides the result, not chance.
    EXPECT_EQ(manager->getPVPRanPercentNum(70, true), 1);
    EXPECT_EQ(manager->getPVPRanPercentNum(70, false), 0);
}

// The numbers of event skills are not sent. Both devices calculate the same ones.
TEST_F(DuelSkillTest, EventSkillsDrawTheSameNumbersOnBothDevices) {
    constexpr int poisonsRandomEnemy = 104;
    // The index is `isFirst`: 1 for the device that moves first, 0 for the other.
    std::vector<int> poisoned[2];
    for (bool isFirst : {true, false}) {
        resetBattle();
        data->isMyTurn = isFirst;  // the player makes the first move on one device only
        manager->setArmy(manager->myArmy, manager->enemyArmy);
        numbers() = {};
        CardSprite* card = at(isFirst ? 1 : 5);
        for (int again = 0; again < 6; ++again) {
            // Removes the poison of the last round, so that each round finds only its own target.
            // The array holds plain pointers, so the statuses are deleted before it is cleared.
            for (int place : {0, 1, 2, 4, 5, 6}) {
                for (Debuff* status : at(place)->debuffArray) delete status;
                at(place)->debuffArray.clear();
            }
            manager->useEventSkill(card, poisonsRandomEnemy);
            for (int slot : {0, 1, 2}) {
                // Slots are counted from the opponent's first card: slot 1 is card 5 on one device
                // and card 1 on the other.
                if (!at(isFirst ? slot + 4 : slot)->debuffArray.empty()) poisoned[isFirst].push_back(slot);
            }
        }
        EXPECT_TRUE(numbers().empty());
    }
    // One target for each of the six rounds. Without this check, two empty lists would pass as
    // equal.
    EXPECT_EQ(poisoned[0].size(), 6u);
    EXPECT_EQ(poisoned[0], poisoned[1]);
}

// --- Flights

TEST_F(SkillQueueTest, AFlightThatNeverEndsDoesNotBlockTheBattle) {
    auto* effects = SkillEffectManager::getInstance();
    effects->moveTargetSprite(at(1), {900, 300}, 0.5f);
    // Both flags stay false during a flight, and the battle waits for them.
    EXPECT_FALSE(effects->isMoveOver || manager->isSkillEffectOver);
    at(1)->setLocalZOrder(10000);  // as the battle lets it fly
    // The flight should take 0.5 seconds, but nothing reports its end. The manager gives up
    // between 0.9 and 1.1 seconds and puts the card back.
    playFor(0.9);
    EXPECT_FALSE(effects->isMoveOver);
    playFor(0.2);
    EXPECT_TRUE(effects->isMoveOver && manager->isSkillEffectOver);
    EXPECT_LT(at(1)->getPosition().distance(at(1)->originPosition), 1);
    EXPECT_NEAR(at(1)->getScale(), 1, 1e-3);
    EXPECT_EQ(at(1)->getLocalZOrder(), at(1)->arrayID) << "The card is no longer above the others.";

    effects->moveTargetSprite(at(1), {900, 300}, 0.5f);
    // Shorter than the flight, so it is the removal of the card that ends the wait and not the
    // time limit.
    playFor(0.3);
    at(1)->removeFromParent();
    EXPECT_TRUE(effects->isMoveOver && manager->isSkillEffectOver);
}

}  // namespace
