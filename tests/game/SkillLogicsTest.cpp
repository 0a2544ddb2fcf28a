/*
 * Casts single skills in the battle of the fixture and compares the changed cards, gems and
 * messages with what is expected. The broad tests go through tables of cases that share one
 * battle, so each case resets it, prepares its cards and then casts. The order matters, because a
 * reset overwrites preparations and `cast` takes the snapshot that `changes` needs. Random effects
 * are repeated until their whole range should have occurred, and delayed ones are checked by
 * letting time pass with `playFor`. The last test feeds malformed rows to the skill manager.
 */
#include <functional>
#include <set>

#include "CoreFight/Board/FightStatistics.h"
#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Cards/Formula.h"
#include "CoreFight/Skills/SkillManage.h"
#include "GameSkills.h"
#include "SkillFixture.h"
#include "engine/base/Format.h"
#include "engine/base/Random.h"

namespace {

// One skill for each effect on cards. Card 1 casts, and the outcome must match the description in the game's
// table. Cards 0 to 2 are friends, cards 4 to 6 are enemies. At first, each has 7 attack, 5 armour, 20 hit
// points and 2 magic.
TEST_F(SkillTest, CardsChangeAsDescribed) {
    // Cannot be 0, because that is the place of a real card.
    constexpr int noCard = -1;
    struct Outcome {
        const char* usual;
        // If magic makes the skill stronger: the outcomes with 0 and with 8 magic instead of 2.
        const char *withoutMagic = nullptr, *withMuchMagic = nullptr;
    };
    struct Case {
        int skill, pickedCard;
        Outcome outcome;
        // Runs after the reset and after the caster's magic is set, so it can override both.
        std::function<void()> prepare = [] {};
    };
    // Returns a step that runs later. It copies `place` and `hp`, because the call that received
    // them is over by then.
    const auto setHp = [this](int place, int hp) { return [=, this] { at(place)->currentHp = hp; }; };
    // Armour absorbs damage before hit points do. The first skill deals 6 plus the caster's magic:
    // with 2 magic, 8 damage takes 5 armour and 3 hit points, which leaves 17. With none, 6 damage
    // leaves 19, and with 8 magic, 14 damage leaves 11. The second deals 3 plus magic, so without
    // magic 2 of the 5 armour remain.
    const Case cases[] = {
        {GameSkill::HitOneEnemy, 5, {"5: armour 0 hp 17", "5: armour 0 hp 19", "5: armour 0 hp 11"}},
        {GameSkill::HitEveryEnemy,
         noCard,
         {"4: armour 0, 5: armour 0, 6: armour 0", "4: armour 2, 5: armour 2, 6: armour 2",
          "4: armour 0 hp 14, 5: armour 0 hp 14, 6: armour 0 hp 14"}},
        {GameSkill::HitWeakestThroughArmour, noCard, {"6: hp 5", "6: hp 7", "6: hp 0 dead"}, setHp(6, 12)},
        {GameSkill::HitOneEnemyAndNeighbours,
         5,
         {"4: armour 3, 5: armour 0 hp 17, 6: armour 3", "4: armour 3, 5: armour 0 hp 19, 6: armour 3",
          "4: armour 3, 5: armour 0 hp 11, 6: armour 3"}},
        {GameSkill::HitOneEnemyAndNeighbours,
         4,
         {"4: armour 0 hp 17, 5: armour 3", "4: armour 0 hp 19, 5: armour 3",
          "4: armour 0 hp 11, 5: armour 3"}},
        {GameSkill::CleanseAndHealFriends,
         noCard,
         {"0: hp 14, 2: hp 20", "0: hp 12, 2: hp 19", "0: hp 20, 2: hp 20"},
         [this] {
             // The expected texts do not mention the poison, so the case fails if the skill leaves
             // it on the card.
             giveStatus(at(0), Status::Poison);
             at(0)->currentHp = 10;
             // Healing is 2 plus magic and stops at the maximum: 17 + 4 gives 20, not 21. The
             // caster is unhurt and therefore missing from the texts.
             at(2)->currentHp = 17;
         }},
        {GameSkill::HealWeakestFriend, noCard, {"2: hp 20"}, setHp(2, 1)},
        {GameSkill::RaiseFriendsAttack, noCard, {"0: attack 9, 1: attack 9, 2: attack 9"}},
        {GameSkill::ShieldAndTaunt, noCard, {"1: shielded taunting"}},
        {GameSkill::RaiseEveryValueOfAlly, 0, {"0: attack 9 armour 7 hp 22 magic 4"}},
        {GameSkill::GiveEnergyAndKeepTurn, noCard, {"0: energy 3, 2: energy 3"}},
        // Only the enemy with the most hit points also loses attack.
        {GameSkill::WeakenEveryEnemy,
         noCard,
         {"4: armour 2, 5: armour 2, 6: attack 5 armour 2"},
         setHp(6, 21)},
        {GameSkill::TakeMagicAndEnergy, 6, {"6: magic 0 energy 0"}, [this] { at(6)->mp = 8; }},
        {GameSkill::PoisonEveryEnemy, noCard, {"4: poisoned, 5: poisoned, 6: poisoned"}},
        {GameSkill::HitAndBurnLastEnemy,
         noCard,
         {"6: armour 0 burning", "6: armour 2 burning", "6: armour 0 hp 14 burning"}},
        {GameSkill::BindFirstEnemy, noCard, {"4: bound"}},
        {GameSkill::ShieldNeighbours, noCard, {"0: shielded, 2: shielded"}},
        {GameSkill::StealHp, 5, {"1: hp 25, 5: hp 15", "1: hp 23, 5: hp 17", "1: hp 31, 5: hp 9"}},
        {GameSkill::StealEnergy,
         noCard,
         {"1: energy 7, 4: energy 0, 5: energy 2"},
         [this] {
             // At most 4 energy is taken from each enemy: all 3 of this card and 4 of the next
             // one's 6. That makes 7 for the caster.
             at(4)->mp = 3;
             at(5)->mp = 6;
         }},
        {GameSkill::TurnEnemyAgainstNeighbours, 5, {"4: armour 0 hp 18, 6: armour 0 hp 18"}},
        {GameSkill::SwapOwnAttackAndArmour,
         noCard,
         {"1: attack 8 armour 7"},
         [this] { at(1)->currentArror = 4; }},
        {GameSkill::CleanseAllyAndSwapAttack,
         0,
         {"0: attack 7 hp 17, 1: attack 3", "0: attack 7 hp 15, 1: attack 3",
          "0: attack 7 hp 20, 1: attack 3"},
         [this] {
             giveStatus(at(0), Status::Poison);
             // Differs from the caster's 7, or the swap would not be visible.
             at(0)->currentAttack = 3;
             at(0)->currentHp = 10;
         }},
        {GameSkill::HitBurningEnemiesTwice,
         noCard,
         {"4: armour 0, 5: armour 0 hp 15 burning, 6: armour 0",
          "4: armour 2, 5: armour 0 hp 19 burning, 6: armour 2",
          "4: armour 0 hp 14, 5: armour 0 hp 3 burning, 6: armour 0 hp 14"},
         [this] { giveStatus(at(5), Status::Firing); }},
        {GameSkill::DevourAlly, 0, {"0: dead, 1: attack 14 armour 10 hp 40"}},
        {GameSkill::DestroyFrozenEnemies,
         noCard,
         {"4: armour 2, 5: frozen dead, 6: armour 2", "4: armour 4, 5: frozen dead, 6: armour 4",
          "4: armour 0 hp 16, 5: frozen dead, 6: armour 0 hp 16"},
         [this] { giveStatus(at(5), Status::Frozen); }},
        {GameSkill::HitWithHalfOfArmour,
         noCard,
         {"1: armour 11, 4: armour 0, 5: armour 0, 6: armour 0"},
         [this] { at(1)->currentArror = 9; }},
        {GameSkill::TakeThirdOfEnemiesHp, noCard, {"4: hp 14, 5: hp 14, 6: hp 4"}, setHp(6, 6)},
        {GameSkill::HitForYellowGems,
         noCard,
         {"4: armour 1, 5: armour 1, 6: armour 1", "4: armour 3, 5: armour 3, 6: armour 3",
          "4: armour 0 hp 15, 5: armour 0 hp 15, 6: armour 0 hp 15"}},
        {GameSkill::GainArmourFromEnemiesAttack, noCard, {"1: armour 10"}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::to_string(c.skill) + ": " +
                     data->getSkillTextFromConfig(std::to_string(c.skill) + "_skill"));
        // The first pair settles the type of the list, and the pairs in braces follow it. A null
        // outcome stands for the usual one, so skills without their own texts for 0 and 8 magic
        // are still cast with them, to show that magic makes no difference.
        for (auto [magic, outcome] :
             {std::pair(2, c.outcome.usual), {0, c.outcome.withoutMagic}, {8, c.outcome.withMuchMagic}}) {
            // The reset sets the magic back to 2, so it has to come before the next line. The
            // changed magic itself is not reported, as `cast` takes its snapshot later.
            resetBattle();
            at(1)->currentMagic = magic;
            c.prepare();
            cast(at(1), c.skill, c.pickedCard == noCard ? nullptr : at(c.pickedCard));
            EXPECT_EQ(changes(), outcome ? outcome : c.outcome.usual) << "with " << magic << " magic";
        }
    }
}

// Casts each skill with each status on its caster, and then on all other cards. Only the skills in the table
// may have another outcome than without the status.
TEST_F(SkillTest, EachStatusAffectsOnlyCertainSkills) {
    using Skills = std::set<int>;
    // An empty set is a claim, too: no tested skill may change its outcome.
    struct Case {
        int status;
        Skills changedByCasters, changedByOthers;  // the skills with another outcome if these cards have it
    };
    // What a shield on the other cards changes. Some skills for gems are here because they also
    // hurt the enemies: `TurnBlueGemsRed`, for instance, takes their armour.
    const Skills hits{GameSkill::HitOneEnemy,
                      GameSkill::HitEveryEnemy,
                      GameSkill::HitWeakestThroughArmour,
                      GameSkill::BreakToughestEnemy,
                      GameSkill::HitTwoRandomEnemies,
                      GameSkill::HitOneEnemyAndNeighbours,
                      GameSkill::ShootBoltsAtRandom,
                      GameSkill::TurnBlueGemsRed,
                      GameSkill::ClearBlueGems,
                      GameSkill::WeakenEveryEnemy,
                      GameSkill::HitAndBurnLastEnemy,
                      GameSkill::HitAndStunEnemies,
                      GameSkill::StealAttack,
                      GameSkill::TurnEnemyAgainstNeighbours,
                      GameSkill::HitBurningEnemiesTwice,
                      GameSkill::DestroyFrozenEnemies,
                      GameSkill::ShuffleEnemies,
                      GameSkill::HitWithHalfOfArmour,
                      GameSkill::TakeThirdOfEnemiesHp,
                      GameSkill::HitForYellowGems,
                      GameSkill::HitEveryEnemyHarder};
    const Case cases[] = {
        {Status::Poison, {}, {}},
        {Status::Firing, {}, {GameSkill::HitBurningEnemiesTwice}},
        {Status::Frozen, {}, {GameSkill::DestroyFrozenEnemies}},
        {Status::Silence, {GameSkill::StealEnergy}, {GameSkill::GiveEnergyAndKeepTurn}},  // gain no energy
        {Status::Cirrus,
         {GameSkill::RaiseFriendsAttack, GameSkill::SwapPlacesWithAlly},
         {GameSkill::RaiseFriendsAttack}},  // gain no attack
        {Status::Dizzy, {}, {}},
        {Status::DivineShield, {}, hits},
        {Status::SignHero, {}, {}},
    };
    // These sets tell `play` what to pick. A new skill that asks for a pick must be added to one
    // of them, or `cast` fails.
    const Skills forFriend{GameSkill::TurnGemsIntoPickedCardsColour,
                           GameSkill::TurnGemsIntoAllysColour,
                           GameSkill::RaiseEveryValueOfAlly,
                           GameSkill::CleanseAllyAndSwapAttack,
                           GameSkill::DevourAlly,
                           GameSkill::SwapPlacesWithAlly,
                           GameSkill::HealAllyAndTurnGemsYellow},
        forEnemy{GameSkill::HitOneEnemy,
                 GameSkill::HitOneEnemyAndNeighbours,
                 GameSkill::TakeMagicAndEnergy,
                 GameSkill::FreezeTwoEnemies,
                 GameSkill::HitAndStunEnemies,
                 GameSkill::StealHp,
                 GameSkill::TurnEnemyAgainstNeighbours},
        forGem{GameSkill::TurnPickedColourPurple, GameSkill::ClearRowAndColumn, GameSkill::BlowUpPickedGem};
    // The first one raises random values. The others finish after the call.
    const Skills untestable{GameSkill::RaiseRandomValues, GameSkill::TransformEnemy, GameSkill::FightDuel,
                            GameSkill::CastRandomSpell};

    constexpr int noStatus = -1;
    enum class Bearer { Caster, Others };

    // Casts the skill and returns the number of cleared gems and all values of the cards.
    auto play = [&](int skill, int status, Bearer bearer) {
        resetBattle();
        // The same seed each time, so two runs of a skill differ by the status and not by chance.
        Random::seed(7);
        for (int place : {0, 1, 2, 4, 5, 6}) {
            CardSprite* card = at(place);
            const Bearer role = place == 1 ? Bearer::Caster : Bearer::Others;
            if (status != noStatus && role == bearer) giveStatus(card, status);
            // Below the maximum of 20, so that healing shows. Card 6 has the fewest, so there is
            // no tie for the weakest enemy.
            card->currentHp = place == 6 ? 12 : 15;
            // Gives skills that take energy something to take. `cast` empties the caster's energy
            // again.
            card->mp = 4;
        }
        CardSprite* pickedCard = nullptr;  // `cast` fails if the skill wants another pick
        if (forFriend.contains(skill)) pickedCard = at(0);
        if (forEnemy.contains(skill)) pickedCard = at(5);
        cast(at(1), skill, pickedCard, forGem.contains(skill) ? gem(3, 4) : nullptr);
        // Statuses are not part of the text. Otherwise the given status alone would make each
        // outcome differ from the plain one.
        std::string outcome = std::to_string(markedGems());
        for (int place : {0, 1, 2, 4, 5, 6}) {
            CardSprite* card = at(place);
            outcome += format(", %d: %d/%d/%d/%d/%d", place, card->getCurrentAttack(true),
                              card->getCurrentArror(true), card->getCurrentHp(true),
                              card->getCurrentMagic(true), card->mp);
        }
        return outcome;
    };
    // Goes through the numbers and not through a list, so skills added within this range are
    // tested as well and may need an entry in the sets above.
    for (int skill = GameSkill::HitOneEnemy; skill <= GameSkill::ReduceEnemiesArmour; ++skill) {
        if (untestable.contains(skill)) continue;
        // The bearer has no meaning here, as no status is given.
        const std::string plain = play(skill, noStatus, Bearer::Others);
        for (const Case& c : cases) {
            SCOPED_TRACE(format("skill %d, status %d", skill, c.status));
            // Compares two truths, so it fails if a listed skill is unaffected and also if an
            // unlisted one is affected.
            EXPECT_EQ(play(skill, c.status, Bearer::Caster) != plain, c.changedByCasters.contains(skill));
            EXPECT_EQ(play(skill, c.status, Bearer::Others) != plain, c.changedByOthers.contains(skill));
        }
    }
}

// One skill for each effect on gems. At the start, there are 10 blue gems and 9 of each other colour. All
// cards are blue.
TEST_F(SkillTest, GemsChangeAsDescribed) {
    struct Case {
        int skill;
        CardSprite* pickedCard = nullptr;
        SushiSprite* pickedGem = nullptr;
        int colour, gems;  // the number of gems of this colour after the cast
        // Cleared gems are only marked and keep their colour and place. That is why ten blue gems
        // are still counted after all ten are cleared.
        int cleared = 0;
        const char* cardChanges = "";
        // Lowered where healing has to be visible. A card with full hit points would show no
        // change.
        int hpOfCard0 = startHp;
    };
    using enum GemColour::Value;
    // The pointers stay valid for all cases, because a reset keeps the same cards and gems.
    // Recolouring adds to the gems that already have the colour: 9 red and 10 blue ones give 19. A
    // row and a column share one gem, so 8 + 8 - 1 = 15 are cleared. A bomb clears the 3 by 3 gems
    // around it, which are 9 in the middle of the board but 4 in a corner.
    const Case cases[] = {
        {.skill = GameSkill::TurnBlueGemsRed,
         .colour = Red,
         .gems = 19,
         .cardChanges = "4: armour 0 burning, 5: armour 0, 6: armour 0"},
        {.skill = GameSkill::TurnGreenGemsBrown, .colour = Brown, .gems = 15},
        {.skill = GameSkill::TurnPickedColourPurple, .pickedGem = gem(1, 1), .colour = Purple, .gems = 18},
        {.skill = GameSkill::TurnGemsIntoPickedCardsColour, .pickedCard = at(2), .colour = Blue, .gems = 19},
        {.skill = GameSkill::TurnRandomGemsPurple, .colour = Purple, .gems = 17},
        {.skill = GameSkill::TurnGemsIntoAllysColour, .pickedCard = at(0), .colour = Blue, .gems = 18},
        {.skill = GameSkill::ClearBlueGems,
         .colour = Blue,
         .gems = 10,
         .cleared = 10,
         .cardChanges = "4: armour 2, 5: armour 2, 6: armour 2"},
        {.skill = GameSkill::ClearTenRandomGems, .colour = Blue, .gems = 10, .cleared = 10},
        {.skill = GameSkill::ClearRowAndColumn,
         .pickedGem = gem(3, 4),
         .colour = Blue,
         .gems = 10,
         .cleared = 15},
        {.skill = GameSkill::BlowUpPickedGem,
         .pickedGem = gem(0, 0),
         .colour = Blue,
         .gems = 10,
         .cleared = 4},
        {.skill = GameSkill::BlowUpPickedGem,
         .pickedGem = gem(3, 4),
         .colour = Blue,
         .gems = 10,
         .cleared = 9},
        {.skill = GameSkill::BurnBrownGems,
         .colour = Brown,
         .gems = 9,
         .cleared = 9,
         .cardChanges = "0: hp 24, 1: hp 24, 2: hp 24"},
        {.skill = GameSkill::HealAllyAndTurnGemsYellow,
         .pickedCard = at(0),
         .colour = Yellow,
         .gems = 17,
         .cardChanges = "0: hp 17",
         .hpOfCard0 = 10},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(data->getSkillTextFromConfig(std::to_string(c.skill) + "_skill"));
        resetBattle();
        // `cast` has not taken its snapshot yet, so the lowered value counts as the start: 10 + 5
        // + 2 magic gives the expected 17.
        at(0)->currentHp = c.hpOfCard0;
        cast(at(1), c.skill, c.pickedCard, c.pickedGem);
        EXPECT_EQ(gemsOfColour(c.colour), c.gems);
        EXPECT_EQ(markedGems(), c.cleared);
        EXPECT_EQ(changes(), c.cardChanges);
    }
}

// The bombs lie at random places, so the number of cleared gems has only limits.
TEST_F(SkillTest, BombsClearTheirNeighbours) {
    for (int again = 0; again < 20; ++again) {
        resetBattle();
        cast(at(1), GameSkill::BlowUpTwoRandomGems);
        // One bomb clears at least 4 gems, in a corner. More than that are required, but this
        // limit alone does not prove that there were two.
        EXPECT_GE(markedGems(), 5);
        // Two full blocks of 9 that do not overlap.
        EXPECT_LE(markedGems(), 18);
    }
}

TEST_F(SkillTest, ASkillThatNeedsMoreGemsThanExistTakesAllOfThem) {
    for (int row = 0; row < 8; ++row) {
        // Three gems get colour 2, and the other 61 get colour 6.
        for (int col = 0; col < 8; ++col) gem(row, col)->setImgIndex(row == 0 && col < 3 ? 2 : 6);
    }
    cast(at(1), GameSkill::TurnRandomGemsPurple);
    // On the usual board this skill turns 8 gems purple, from 9 to 17. Here it finds just the
    // three of colour 2 and must stop there.
    EXPECT_EQ(gemsOfColour(5), 3);
    cast(at(1), GameSkill::ClearTenRandomGems);
    // This skill does not depend on colours, so it still finds its full ten.
    EXPECT_EQ(markedGems(), 10);
}

TEST_F(SkillTest, SupportsRowsThatNoSkillUsesYet) {
    struct Case {
        const char* rule;
        std::vector<SkillRow> rows;
        // The place of the picked card, or `noCard`.
        int pick;
        const char* outcome;
        int cleared = 0;
        // Runs after the reset and before the cast, like `prepare` in the first test.
        std::function<void()> before = [] {};
    };
    constexpr int noCard = -1;
    constexpr int attackUpTo = 7, multiply = 0;  // codes of `ModifyAmounts`
    // Some of the numbers: draining all attack gives the caster 7 + 3 * 7 = 28. The ten blue gems
    // are two corners and the diagonal from the top right to the bottom left. Blown up, the
    // diagonal clears 6 + 7 + 8 + 7 + 6 = 34 gems and the corners 4 each, together 42. The swap
    // exchanges the caster's attack of 7 with the enemy's armour of 5. Unmodified damage of 6
    // takes 5 armour and 1 hit point. Four recoloured gems deal 4 damage, so 1 armour is left.
    const Case cases[] = {
        {"an amount below 0 drains the whole value",
         {{Logic::Drain, everyEnemy, {CardValue::Attack}, "-1"}},
         noCard,
         "1: attack 28, 4: attack 0, 5: attack 0, 6: attack 0"},
        {"an amount below 0 drains all energy",
         {{Logic::Drain, everyEnemy, {CardValue::Energy}, "-1"}},
         noCard,
         "1: energy 6, 5: energy 0",
         0,
         [this] { at(5)->mp = 6; }},
        {"the colour of the picked card is cleared",
         {{Logic::ClearGems, thePickedGem, {GemGroup::ColourOfPickedCard, GemChoice::All}}},
         5,
         "",
         10},
        {"the gems of this colour are burned",
         {{Logic::BurnGems, thePickedGem, {GemGroup::ColourOfPickedCard, GemChoice::All}}},
         5,
         "",
         10},
        {"the gems of this colour are blown up",
         {{Logic::BombGems, thePickedGem, {GemGroup::ColourOfPickedCard, GemChoice::All}}},
         5,
         "",
         42},
        {"the pick of one row is used by the next",
         {{Logic::Heal, pickedEnemy},
          {Logic::SwapValues, pickedEnemy, {CardValue::Attack, CardValue::Armour, 1}}},
         5,
         "1: attack 5, 5: armour 7"},
        {"a swap can ask for a pick itself",
         {{Logic::SwapValues, pickedEnemy, {CardValue::Attack, CardValue::Armour, 1}}},
         5,
         "1: attack 5, 5: armour 7"},
        {"a modifier of `Raise` does not change damage",
         {{Logic::ModifyAmounts, noCards, {attackUpTo, 9, multiply, ModifiedLogic::Raise}, "2"},
          {Logic::Damage, everyEnemy, {}, "6"},
          {Logic::Raise, theCaster, {CardValue::Armour}, "1"}},
         noCard,
         "1: armour 12, 4: armour 0 hp 19, 5: armour 0 hp 19, 6: armour 0 hp 19"},
        {"a friend has friends as neighbours",
         {{Logic::Damage, pickedCardAndNeighbours, {}, "1"}},
         0,
         "0: armour 4, 1: armour 4"},
        {"recoloured gems are counted",
         {{Logic::Recolour, noCards, {GemColour::Green, GemColour::Purple, GemChoice::Some}, "4"},
          {Logic::CountForOthers, noCards, {Logic::Damage, Counted::RecolouredGems, -1}, "1", "1"},
          {Logic::Damage, everyEnemy}},
         noCard,
         "4: armour 1, 5: armour 1, 6: armour 1"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.rule);
        resetBattle();
        c.before();
        teach(c.rows);
        cast(at(1), taught, c.pick == noCard ? nullptr : at(c.pick));
        EXPECT_EQ(changes(), c.outcome);
        EXPECT_EQ(markedGems(), c.cleared);

        // A plain raise by 1, cast by another card without a reset in between. If a modifier or a
        // count of the last skill were still active, the attack could rise by another amount.
        teach({{Logic::Raise, theCaster, {CardValue::Attack}, "1"}});
        // Read anew for each case, since the battle still has the changes of the first cast.
        const int attack = at(0)->currentAttack;
        cast(at(0), taught);
        EXPECT_EQ(at(0)->currentAttack, attack + 1) << "Modifiers end with their skill.";
    }
}

TEST_F(SkillTest, BurnedGemsGiveNoEnergy) {
    // The picked gem tells the row, and all 8 gems of it are burned.
    teach({{Logic::BurnGems, thePickedGem, {GemGroup::PickedRow, GemChoice::All}}});
    cast(at(1), taught, nullptr, gem(3, 4));
    EXPECT_EQ(markedGems(), 8);
    // `resetBattle` sets this flag for each gem, so a false value can only come from the skill.
    for (int col = 0; col < 8; ++col) EXPECT_FALSE(gem(3, col)->isCountable) << "column " << col;
}

TEST_F(SkillTest, RepeatedDoublingDoesNotOverflow) {
    // `anything` is the largest int, so no attack is too high for the modifier.
    constexpr int attackUpTo = 7, anything = 2147483647, multiply = 0;
    constexpr int raisedEnergy = 6;
    // The plus turns the enum values into ints, so that the list has a single type.
    for (int value : {+CardValue::Attack, +CardValue::Hp, raisedEnergy}) {
        // The raise alone almost fills an int. Three times 1999999999 is far beyond 2147483647, so
        // the first cast already reaches the limit.
        teach({{Logic::ModifyAmounts, noCards, {attackUpTo, anything, multiply, ModifiedLogic::Raise}, "3"},
               {Logic::Raise, theCaster, {value}, "1999999999"}});
        // Without a reset, so each cast starts from the values that the last one left.
        for (int again = 0; again < 50; ++again) {
            cast(at(1), taught);
            // A sum that wrapped around would typically be negative.
            ASSERT_GT(at(1)->currentAttack, 0);
            ASSERT_GT(at(1)->maxHp, 0);
            // Zero is allowed here, because `cast` empties the energy and two of the three skills
            // do not raise it.
            ASSERT_GE(at(1)->mp, 0);
        }
    }
}

// A bonus lies on top of the card's own value. If a swap or drain stored the sum as the own value
// and kept the bonus, it would count twice and grow with each cast.
TEST_F(SkillTest, BonusesDoNotGrowWhenValuesAreSwappedOrDrained) {
    auto* bonus = at(1)->beBuffData.get();
    // Makes the visible armour 5 + 3 = 8 and, with the next line, the hit points 20 + 4 = 24.
    bonus->addArror = bonus->fullArror = 3;
    bonus->addHp = bonus->fullHp = 4;
    teach({{Logic::SwapValues, theCaster, {CardValue::Attack, CardValue::Armour}}});
    // The second cast undoes the first. Each exchanges the visible values 7 and 8, so neither may
    // get larger.
    for (const char* outcome : {"1: attack 8 armour 7", "1: attack 7 armour 8"}) {
        cast(at(1), taught);
        EXPECT_EQ(changes(), outcome);
    }
    teach({{Logic::Drain, firstEnemy, {CardValue::Hp}, "5"}});
    cast(at(1), taught);
    // The visible 24 rise by the drained 5.
    EXPECT_EQ(changes(), "1: hp 29, 4: hp 15");
    // The maximum grows by the drained 5 from 20, without the bonus of 4.
    EXPECT_EQ(at(1)->maxHp, 25);
}

TEST_F(SkillTest, HealingDoesNotChangeTheBonus) {
    // Three of the four extra hit points are already used up.
    constexpr int leftOfBonus = 1, fullBonus = 4;
    // The amount is 4: 10 becomes 14, while 19 stops at the maximum of 20 and 20 stays.
    for (auto [before, after] : {std::pair(10, 14), {19, 20}, {20, 20}}) {
        resetBattle();
        at(0)->beBuffData->addHp = leftOfBonus;
        at(0)->beBuffData->fullHp = fullBonus;
        at(0)->currentHp = before;
        cast(at(1), GameSkill::CleanseAndHealFriends);  // heals 2 plus the caster's magic
        EXPECT_EQ(at(0)->currentHp, after);
        // The bonus still adds 1. Healing neither fills it up to 4 nor uses it.
        EXPECT_EQ(at(0)->getCurrentHp(true), after + leftOfBonus);
    }
}

TEST_F(SkillTest, LosingAllOfAValueAlsoRemovesItsBonus) {
    // Both logics treat an amount of -1 as the whole value.
    for (int logic : {+Logic::Lower, +Logic::Drain}) {
        resetBattle();
        auto* bonus = at(4)->beBuffData.get();
        // The visible attack is now 7 + 3 = 10.
        bonus->addAttack = bonus->fullAttack = 3;
        teach({{logic, firstEnemy, {CardValue::Attack}, "-1"}});
        cast(at(1), taught);
        EXPECT_EQ(at(4)->getCurrentAttack(true), 0);
        // A drain gives the caster the bonus as well: 7 + 10 = 17. Lowering gives the caster
        // nothing.
        EXPECT_EQ(at(1)->currentAttack, logic == Logic::Drain ? 17 : 7);
    }
}

// Random effects, many times: never outside their range, and both ends occur.
TEST_F(SkillTest, RandomEffectsStayInTheirRange) {
    auto* manager = SkillManage::getInstance();
    std::set<int> arrows, twoHit, cursed, stunned;
    // So many rounds make it very unlikely that a possible value is missing from the sets at the
    // end.
    for (int again = 0; again < 300; ++again) {
        resetBattle();
        cast(at(1), GameSkill::BreakToughestEnemy);  // destroys the armour, then deals 3 to 8 damage
        const int left = at(4)->currentHp;
        // From 20 - 8 to 20 - 3. The enemies are equal, and the test relies on the first one being
        // the target.
        EXPECT_TRUE(left >= 12 && left <= 17) << left;
        arrows.insert(left);

        resetBattle();
        cast(at(1), GameSkill::HitTwoRandomEnemies);
        // The damage is 8 or less but more than the 5 armour, so a hit always costs hit points.
        // Exactly two of the three enemies may lose some.
        EXPECT_EQ(int(at(4)->currentHp < 20) + int(at(5)->currentHp < 20) + int(at(6)->currentHp < 20), 2);
        twoHit.insert(at(4)->currentHp);

        resetBattle();
        cast(at(1), GameSkill::ShootBoltsAtRandom);
        // Which enemy a bolt hits is random, but the sum is not: three enemies with 5 armour and
        // 20 hit points have 75, and 8 are lost in total.
        EXPECT_EQ(at(4)->currentArror + at(5)->currentArror + at(6)->currentArror + at(4)->currentHp +
                      at(5)->currentHp + at(6)->currentHp,
                  75 - 8);

        resetBattle();
        at(5)->mp = 6;
        cast(at(1), GameSkill::FreezeTwoEnemies, at(5));
        EXPECT_EQ(at(5)->mp, 0);
        EXPECT_TRUE(at(5)->IShaveTargetDebuff(Status::Frozen));
        // The picked enemy is always frozen, and exactly one of the other two with it.
        EXPECT_NE(at(4)->IShaveTargetDebuff(Status::Frozen), at(6)->IShaveTargetDebuff(Status::Frozen));

        resetBattle();
        cast(at(1), GameSkill::SilenceTwoRandomEnemies);
        // One of the three can still gain energy, so two are silenced.
        EXPECT_EQ(int(at(4)->isCanAddMp) + int(at(5)->isCanAddMp) + int(at(6)->isCanAddMp), 1);

        resetBattle();
        cast(at(1), GameSkill::HitAndStunEnemies, at(5));
        EXPECT_EQ(at(5)->currentArror, 0);
        EXPECT_FALSE(at(5)->isNotStun);
        EXPECT_NE(at(4)->isNotStun, at(6)->isNotStun);
        // Collects whether card 4 was spared. The check after the loop wants both answers.
        stunned.insert(at(4)->isNotStun);

        resetBattle();
        // With a single enemy left, the random target is known. The next reset brings the others
        // back.
        manager->enemyArmy->cards = {at(6)};
        cast(at(1), GameSkill::CurseRandomEnemyForever);
        ASSERT_GE(at(6)->debuffArray.size(), 1u);
        EXPECT_EQ(at(6)->debuffArray[0]->type, Status::Poison);
        EXPECT_EQ(at(6)->debuffArray[0]->noRelieve, 1);
        // The random status is the last one. The list may have a single entry, which is then both
        // the first and the last.
        cursed.insert(at(6)->debuffArray.back()->type);
        const auto statuses = at(6)->debuffArray;
        // The card must cast on its own side's turn, so that it counts as a friend and the
        // cleansing reaches it.
        data->isMyTurn = false;
        cast(at(6), GameSkill::CleanseAndHealFriends);
        data->isMyTurn = true;
        EXPECT_EQ(at(6)->debuffArray, statuses) << "These statuses cannot be removed.";

        resetBattle();
        cast(at(1), GameSkill::StealAttack);
        // The caster gains 4 attack, and the enemies together lose the same: 21 - 4 = 17. Their
        // armour falls from 15 to 6 in total.
        EXPECT_EQ(at(1)->currentAttack, 11);
        EXPECT_EQ(at(4)->currentAttack + at(5)->currentAttack + at(6)->currentAttack, 17);
        EXPECT_EQ(at(4)->currentArror + at(5)->currentArror + at(6)->currentArror, 6);

        resetBattle();
        cast(at(1), GameSkill::RaiseRandomValues);
        // The four start values 7, 5, 20 and 2 add up to 34, and 3 points are spread over them at
        // random.
        EXPECT_EQ(at(0)->currentAttack + at(0)->currentArror + at(0)->currentHp + at(0)->currentMagic,
                  34 + 3);
    }
    EXPECT_EQ(arrows, (std::set<int>{12, 13, 14, 15, 16, 17}));
    EXPECT_EQ(twoHit, (std::set<int>{19, 20}));
    EXPECT_EQ(cursed, (std::set<int>{0, 1, 2, 3, 4, 5}));
    EXPECT_EQ(stunned, (std::set<int>{0, 1}));
}

// For the enemy's skills, the player's cards are the enemies. The computer picks before it casts.
TEST_F(SkillTest, TheEnemyCastsAtThePlayer) {
    // A reset leaves this flag alone, so it holds for all casts below. The destructor of the
    // fixture sets it back.
    data->isMyTurn = false;
    cast(at(5), GameSkill::HitOneEnemy, at(2));
    EXPECT_EQ(changes(), "2: armour 0 hp 17");
    resetBattle();
    cast(at(5), GameSkill::ShieldNeighbours);
    EXPECT_EQ(changes(), "4: shielded, 6: shielded");
    resetBattle();
    // Gives both a card and a gem. `cast` does not check whether an enemy's skill uses them.
    cast(at(5), GameSkill::TurnPickedColourPurple, at(0), gem(1, 1));
    EXPECT_EQ(gemsOfColour(5), 18);
    resetBattle();
    cast(at(5), GameSkill::TurnGemsIntoPickedCardsColour, at(0), gem(1, 1));
    // The gem has colour 9 % 7 = 2, but the card is blue. Nine gems are added to the ten blue
    // ones.
    EXPECT_EQ(gemsOfColour(0), 19) << "The colour comes from the picked card, not from the gem.";
}

// Adds the cards that transformations and duels need to the battle's data. All five have the same
// values and differ in their ids. The first number of each pair is what a card has at level 1, as
// the first test below checks.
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

TEST_F(OtherCardsTest, ACardTransformsAfterHalfASecond) {
    // Gives the card a trigger, so that the last check has something to lose.
    install(at(5), FavourSkill::DeathDamagesEnemies);
    cast(at(1), GameSkill::TransformEnemy, at(5));
    // Nothing may happen before the delay is over.
    EXPECT_EQ(changes(), "");
    // The delayed transformation must not depend on these rows, as it is due only after they have
    // been replaced.
    cast(at(1), GameSkill::HitEveryEnemy);  // replaces the rows of the first skill
    // Slightly more than the half second of the delay.
    playFor(0.6);
    EXPECT_EQ(at(5)->id, "53_card");
    EXPECT_EQ(at(5)->currentAttack, 3);
    EXPECT_EQ(at(5)->currentHp, 8);
    EXPECT_EQ(at(5)->lv, 1);
    EXPECT_NE(at(4)->id, "53_card");
    EXPECT_TRUE(at(5)->triggerArray.empty()) << "The triggers of the old card are removed.";
}

TEST_F(OtherCardsTest, AnAllysDeathTransformsAHeroWithoutChangingTheirValues) {
    constexpr int transformsWhenAnAllyDies = 225;
    install(at(1), transformsWhenAnAllyDies);
    at(0)->currentHp = 1;
    at(0)->currentArror = 0;
    // One damage is just enough for a card with 1 hit point and no armour. The death makes the
    // listener run the trigger of card 1.
    Formula::getInstance()->hurt_normalF(1, at(0));
    playFor(0.6);
    EXPECT_EQ(at(1)->id, "1001_card");
    // Nothing was cast, so this compares with the start of the battle and shows the values set by
    // hand. Card 1 is missing, because its values are the same despite its new id.
    EXPECT_EQ(changes(), "0: armour 0 hp 0 dead");
}

TEST_F(OtherCardsTest, TheWinnerOfADuelHitsEveryEnemy) {
    // Card 5 has 7 attack, so 8 wins the duel and 7 is a tie, which hits nobody.
    for (int attack : {8, 7}) {
        resetBattle();
        at(1)->currentAttack = attack;
        cast(at(1), GameSkill::FightDuel, at(5));
        // The turn is already over at this point, but the hit comes later, between 2.4 and 2.6
        // seconds after the cast.
        playFor(2.4);
        EXPECT_EQ(changes(), "");
        EXPECT_EQ(timesSent("turn over"), 1);
        playFor(0.2);
        EXPECT_EQ(changes(), attack == 8 ? "4: armour 0, 5: armour 0, 6: armour 0" : "");
        playFor(2);
        EXPECT_EQ(timesSent("turn over"), 1) << "The second skill does not end the turn again.";
        // The hit of the winner is a skill with its own animation, so a tie has just the one of
        // the duel.
        EXPECT_EQ(timesSent("animation starts"), attack == 8 ? 2 : 1);
    }
}

TEST_F(OtherCardsTest, ASkillCastsOneOfThreeSpells) {
    std::set<std::string> outcomes;
    // With three equally likely spells, the chance to miss a certain one in 20 rounds is about
    // 0.03 percent.
    for (int again = 0; again < 20; ++again) {
        resetBattle();
        cast(at(1), GameSkill::CastRandomSpell);
        playFor(2.1);
        outcomes.insert(changes());
        EXPECT_EQ(timesSent("turn over"), 1);
    }
    // Two spells are checked by their outcome. For the third, the last check only wants that it
    // changes something.
    EXPECT_TRUE(outcomes.count("4: armour 0, 5: armour 0, 6: armour 0"));
    EXPECT_TRUE(outcomes.count("4: hp 13"));
    EXPECT_FALSE(outcomes.count(""));
}

TEST_F(SkillTest, CardsSwapPlaces) {
    constexpr int withTheCaster = 8, shuffled = -1, oneSecondLater = 1;
    // Copies, because the swap assigns new positions to both cards.
    const Vec2 mine = at(1)->originPosition, others = at(2)->originPosition;
    cast(at(1), GameSkill::SwapPlacesWithAlly, at(2));
    // The new places count at once, while the cards on the screen still have to move there.
    EXPECT_EQ(at(1)->arrayID, 2);
    EXPECT_EQ(at(2)->tagID, 1);
    EXPECT_EQ(at(1)->originPosition, others);
    playFor(2.5);
    // Leaves room for rounding at the end of the movement.
    EXPECT_LT(at(2)->getPosition().distance(mine), 1);

    // If a card is swapped again while it is still moving, it ends at its newest place.
    resetBattle();
    cast(at(1), GameSkill::SwapPlacesWithAlly, at(2));
    // The first movement is not finished yet when the next swap starts.
    playFor(1.2);
    cast(at(1), GameSkill::SwapPlacesWithAlly, at(0));
    playFor(2.5);
    // Compares with each card's newest `originPosition`, as `at` still finds the cards by their
    // first place.
    for (int place : {0, 1, 2}) EXPECT_LT(at(place)->getPosition().distance(at(place)->originPosition), 1);

    // The sides have different layouts. The animations of statuses move along with their card.
    resetBattle();
    giveStatus(at(4), Status::Frozen);
    // Creates the ice animation, which has to survive the change of sides.
    at(4)->updateDebuff();
    EXPECT_TRUE(at(4)->iceSpine);
    teach({{Logic::ChangePlaces, pickedEnemy, {withTheCaster}}});
    cast(at(1), taught, at(4));
    auto* manager = SkillManage::getInstance();
    // Here the cards also change armies, and their tags are exchanged with them.
    EXPECT_TRUE(manager->myArmy->ISAmryCard(at(4)) && manager->enemyArmy->ISAmryCard(at(1)));
    EXPECT_EQ(at(4)->tagID, 1);
    EXPECT_EQ(at(1)->tagID, 4);
    playFor(1);
    EXPECT_TRUE(at(4)->iceSpine);

    resetBattle();
    teach({{Logic::ChangePlaces, everyEnemy, {shuffled, oneSecondLater}}});
    std::set<int> slots;
    // There is no reset between the rounds, so each shuffle starts from the order of the last one.
    for (int again = 0; again < 30; ++again) {
        cast(at(1), taught);
        std::set<int> taken{at(4)->arrayID, at(5)->arrayID, at(6)->arrayID};
        // A set drops duplicates, so this fails if two cards get the same place.
        EXPECT_EQ(taken, (std::set<int>{0, 1, 2}));
        slots.insert(at(4)->arrayID);
        // Tags count over both sides: the enemy's three places have the tags 4 to 6.
        EXPECT_EQ(at(4)->tagID, at(4)->arrayID + 4);
    }
    EXPECT_EQ(slots, (std::set<int>{0, 1, 2}));

    // If two rows choose the same cards, each card still gets one place.
    teach({{.logic = Logic::Cleanse, .to = everyEnemy, .isShared = true},
           {Logic::ChangePlaces, everyEnemy, {shuffled, oneSecondLater}}});
    for (int again = 0; again < 10; ++again) {
        cast(at(1), taught);
        EXPECT_EQ((std::set<int>{at(4)->tagID, at(5)->tagID, at(6)->tagID}), (std::set<int>{4, 5, 6}));
    }

    // A shuffle of both sides moves cards to the other side.
    for (int again = 0; again < 10; ++again) {
        // Sorts the cards back to their sides, as the last round left some on the other one.
        resetBattle();
        teach({{Logic::ChangePlaces, everyCard, {shuffled}}});
        cast(at(1), taught);
        teach({{Logic::ChangePlaces, pickedEnemy, {withTheCaster}}});
        cast(at(1), taught, at(4));
        EXPECT_TRUE(manager->myArmy->ISAmryCard(at(4)) && manager->enemyArmy->ISAmryCard(at(1)));
    }
}

// Skills from a server can contain anything.
TEST_F(SkillTest, InvalidRowsDoNoHarm) {
    std::string skills = "{";
    int number = 0;
    // The range starts below zero on purpose, and each logic meets all five value lists with both
    // sides. That makes 37 * 5 * 2 = 370 skills.
    for (int logic = -1; logic <= 35; ++logic) {
        for (const char* values : {"-1,-1,-1,-1,\"\",\"\"", "0,0,0,0,\"0\",\"0\"", "7,104,7,1,\"-5\",\"9\"",
                                   "8,2,2,2,\"99\",\"x\"", ""}) {
            for (int side : {-1, 2}) {
                // An empty value list also drops its comma, so the row is then too short but the
                // text is still valid JSON.
                const std::string row = "[" + std::to_string(side) + ",0,-1,-1,-1,-1,-1,-1,-1,-1,0,0," +
                                        std::to_string(logic) + (*values ? "," : "") + values + "]";
                // The row occurs twice, so the second one meets whatever the first has left
                // behind. After them come an empty row and a plain number in place of a row.
                skills += (number ? ",\"" : "\"") + std::to_string(number) + "_skill\":{\"parms\":[" + row +
                          "," + row + ",[],7,[0,0,-1,-1,-1,-1,-1,-1,-1,-1,0,2,8]]}";
                ++number;
            }
        }
    }
    // Replaces the whole table, so the numbers from 0 on are these skills and not those of the
    // game.
    data->skillConfig = skills + "}";
    for (int skill = 0; skill < number; ++skill) {
        SCOPED_TRACE(skill);
        resetBattle();
        // Without a pick, so `cast` also fails if a broken row makes the manager wait for one.
        cast(at(1), skill);
        EXPECT_TRUE(SkillManage::getInstance()->isIdle);
        // If `isChangeRight` is set, the sum equals the number of ended turns only if there was no
        // extra turn. Otherwise exactly one of the two messages must have been sent, so that the
        // battle goes on.
        EXPECT_EQ(timesSent("turn over") + timesSent("extra turn"),
                  SkillManage::getInstance()->isChangeRight ? timesSent("turn over") : 1);
    }
    // Lets delayed effects of these skills run while the cards and the board still exist.
    playFor(4);
}

}  // namespace
