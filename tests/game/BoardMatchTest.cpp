/*
 * Checks what a tick does with matching gems, and what cards, triggers and falling gems make of
 * it. Many tests take over the ticks, lay out a board, call `tick` and read the cards at once.
 * Others skip the board and pass counts of cleared gems by colour to `addMPData`,
 * `createFightData` or `aotoChange`. The trigger tests make the runs of many triggers readable
 * from a single number, the attack of card 0. Cases in a loop share one battle, so each must reset
 * the energy, combos and surges that it depends on.
 */
#include "BoardFixture.h"
#include "CoreFight/BattleRecords.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "Numbers.h"

// Tests the effects of a match: gems are cleared, cards get energy or strike, and new gems fall.
//
// `setBoard` gets the rows from the top to the bottom. A digit is a `GemColour` (0 blue, 1 red, 2 green, 6
// attack), and '.' is a gem that belongs to no match.

namespace {

using Energies = std::array<int, 3>;  // of the player's cards, which take blue, red and green gems

class BoardMatchTest : public BoardTest {
protected:
    static constexpr double clearingSeconds = 0.45, fallingSeconds = 0.2;  // the second is for three cells

    void setOwnEnergies(const Energies& energies) {
        for (size_t i = 0; i < energies.size(); ++i) own(i)->mp = energies[i];
    }
    Energies ownEnergies() { return {own(0)->mp, own(1)->mp, own(2)->mp}; }
    Energies enemyEnergies() { return {enemy(0)->mp, enemy(1)->mp, enemy(2)->mp}; }

    // The cell of a gem is recorded three times: by its place in `sushiMatrix`, in its own cell
    // index and by its position. After a fall, the three must agree. `ASSERT_TRUE` leaves just
    // this helper, before a missing gem is used.
    void expectEveryGemInItsCell() {
        for (int cell = 0; cell < board::cells; ++cell) {
            SushiSprite* gem = battle->sushiMatrix[cell];
            ASSERT_TRUE(gem) << cell;
            EXPECT_EQ(gem->getCellIndex(), cell);
            EXPECT_EQ(gem->getPosition(), battle->positionOfItem(board::rowOf(cell), board::colOf(cell)));
        }
    }
    // Marked gems need 0.45 seconds to vanish. The tick then drops the new gems, which land well
    // within the next second. No tick follows, so chance matches among the new gems stay on the
    // board until the next `setBoard`.
    void refillBoard() {
        playFor(0.5);
        tick();
        playFor(1);
    }
};

TEST_F(BoardMatchTest, MatchesGiveEnergyOrStrikeTheEnemy) {
    struct Case {
        const char* what;
        std::vector<const char*> rows;
        Energies energies = {0, 0, 0};
        int damage = 0, combos = 1;
        bool givesExtraTurn = false;
    };
    // A gem gives one energy, or two in a surge. In the case with two rows, the five green gems
    // force a surge, but the blue row lies lower and gets it: blue earns 3 x 2 = 6, and green
    // earns a plain 5.
    const Case cases[] = {
        {.what = "three gems", .rows = {"000....."}, .energies = {3, 0, 0}},
        {.what = "four gems", .rows = {"1111...."}, .energies = {0, 4, 0}, .givesExtraTurn = true},
        {.what = "five gems always surge, which doubles the energy",
         .rows = {"11111..."},
         .energies = {0, 10, 0},
         .givesExtraTurn = true},
        {.what = "two matches", .rows = {"000.222."}, .energies = {3, 0, 3}, .combos = 2},
        // The battle looks for matches from the bottom to the top. So it finds this whole shape at its
        // corner, but of the next one, it finds the column first.
        {.what = "an L shape with its corner at the bottom",
         .rows = {"1.......", "1.......", "111....."},
         .energies = {0, 10, 0},
         .givesExtraTurn = true},
        {.what = "an L shape with its corner at the top counts as two matches",
         .rows = {"111.....", "1.......", "1......."},
         .energies = {0, 10, 0},
         .combos = 2,
         .givesExtraTurn = true},
        {.what = "the lowest colour gets the surge",
         .rows = {"22222...", "...000.."},
         .energies = {6, 0, 5},
         .combos = 2,
         .givesExtraTurn = true},
        {.what = "three attack gems", .rows = {"666....."}, .damage = 7},
        {.what = "five attack gems", .rows = {"66666..."}, .damage = 9, .givesExtraTurn = true},
    };
    begin();
    tickByHand();
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        setBoard(c.rows);
        setOwnEnergies({0, 0, 0});
        enemy(0)->currentArror = startArmour;
        enemy(0)->currentHp = startHp;
        battle->comboCount = 0;
        battle->isSureSurge = false;
        battle->changeRightStart(nullptr);  // as after a swap

        tick();
        EXPECT_EQ(ownEnergies(), c.energies);
        // Damage uses up armour before hit points, so both losses are added. A strike of 7 takes
        // all 5 armour and 2 of the 20 hit points.
        EXPECT_EQ(startArmour - enemy(0)->currentArror + startHp - enemy(0)->currentHp, c.damage);
        EXPECT_EQ(battle->comboCount, c.combos);
        EXPECT_EQ(!battle->isTurnPass, c.givesExtraTurn);

        refillBoard();
        expectEveryGemInItsCell();
    }
}

TEST_F(BoardMatchTest, GemsFallIntoClearedCells) {
    constexpr int column = 2, cleared = 3, cellSize = 80;
    begin();
    tickByHand();
    setBoard({"..1.....", "..1.....", "..1....."});
    std::string expected;
    // Must be read before the tick. The gems of rows 3 to 7 will end up in rows 0 to 4, and the
    // new ones in rows 5 to 7, with the 2 lowest.
    for (int r = cleared; r < board::side; ++r) expected += row(r)[column];
    setNextGems({{column, "250"}});
    expected += "250";

    // This tick clears the column, the second one drops the gems, and the third one finds the
    // board settled.
    tick();
    EXPECT_FALSE(battle->isBoardSettled);
    playFor(clearingSeconds);
    EXPECT_EQ(row(0)[column], '-');

    tick();
    EXPECT_FALSE(PlayLayer::m_isTouchEnable) << "Players cannot touch falling gems.";
    std::string colours;
    for (int r = 0; r < board::side; ++r) colours += row(r)[column];
    EXPECT_EQ(colours, expected);
    EXPECT_EQ(gem(7, column)->getPositionY() - battle->positionOfItem(7, column).y, cleared * cellSize)
        << "New gems start above the board and fall as far as the old ones.";
    // The landing is checked from both sides: after 0.16 seconds, the gem is still falling, and
    // after 0.2 seconds, it rests.
    constexpr double shortlyBefore = 0.04;
    playFor(fallingSeconds - shortlyBefore);
    EXPECT_TRUE(gem(0, column)->isBusy());
    playFor(shortlyBefore);
    EXPECT_FALSE(gem(0, column)->isBusy());
    EXPECT_FALSE(gem(7, column)->isBusy());
    tick();
    EXPECT_TRUE(battle->isBoardSettled);
}

// While a gem breaks, a skill can ask several times for marked gems to be cleared.
TEST_F(BoardMatchTest, AGemIsClearedOnlyOnce) {
    begin();
    tickByHand();
    setBoard({"012....."});
    setOwnEnergies({0, 0, 0});
    SushiSprite *blue = gem(0, 0), *red = gem(0, 1);
    blue->setIsNeedRemove(true);
    red->setIsNeedRemove(true);
    red->isCountable = false;
    // The first call starts to clear both gems. The other two find them already breaking, so they
    // add neither energy nor a second action.
    for (int i = 0; i < 3; ++i) battle->refreshUIAndRemove(nullptr);
    EXPECT_EQ(ownEnergies(), (Energies{1, 0, 0})) << "The red gem does not count.";
    EXPECT_EQ(blue->runningActions(), 1);
    playFor(clearingSeconds);
    EXPECT_EQ(row(0).substr(0, 3), "--2");
}

// Challenge rooms mark gems during a dialogue, and the board is redrawn in the meantime.
TEST_F(BoardMatchTest, AMarkedGemKeepsItsMarkUntilItsColourChanges) {
    begin();
    tickByHand();
    setBoard({});
    SushiSprite* marked = gem(0, 0);
    marked->setIsNeedRemove(true);
    marked->setDisplayMode(GemMode::ClearsRow);
    marked->updateIMG();
    // Setting the colour that a gem already has must change nothing. Only a real change of colour
    // makes it a plain, unmarked gem again, as the red one below shows.
    marked->setImgIndex(GemColour::Blue);
    EXPECT_TRUE(marked->getIsNeedRemove()) << "It was blue before.";
    EXPECT_EQ(marked->getDisplayMode(), GemMode::ClearsRow);
    marked->setImgIndex(GemColour::Red);
    EXPECT_FALSE(marked->getIsNeedRemove());
    EXPECT_EQ(marked->getDisplayMode(), GemMode::Plain);
}

TEST_F(BoardMatchTest, TheEffectOfAColourChangeEndsWithoutItsGem) {
    begin();
    tickByHand();
    setBoard({});
    // The two nodes of the effect belong to `battleEffectNode` and not to the gem. They do not
    // disappear with it, so they must end by themselves. Comparing with the earlier count ignores
    // other effects.
    const size_t before = data->battleEffectNode->getChildren().size();
    gem(0, 0)->ChangeBallEffectcy(GemColour::Blue, GemColour::Red);
    EXPECT_EQ(data->battleEffectNode->getChildren().size(), before + 2);
    gem(0, 0)->removeFromParent();
    battle->sushiMatrix[0] = nullptr;
    playFor(1);
    EXPECT_EQ(data->battleEffectNode->getChildren().size(), before);
}

// The first two cards are blue here. Eight blue gems are cleared.
TEST_F(BoardMatchTest, SurplusEnergyGoesToTheNextCardOfItsColour) {
    struct Case {
        const char* what;
        int firstEnergy;
        bool isFirstSilenced;
        Energies energies;
    };
    // Eight gems give eight energy. A first card with 7 takes 3 of it to reach 10, and the other 5
    // go on to the second card. A card that is full or silenced takes nothing, so all 8 go on.
    const Case cases[] = {
        {"the first card needs three", 7, false, {10, 5, 0}},
        {"the first card has full energy", 10, false, {10, 8, 0}},
        {"the first card is silenced", 0, true, {0, 8, 0}},
    };
    begin();
    own(1)->type = {GemColour::Blue};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        setOwnEnergies({c.firstEnergy, 0, 0});
        if (c.isFirstSilenced) own(0)->addDebuff(new Debuff(Status::Silence));
        // One counter for each `GemColour` from 0 to 6. The three attack gems are there to show
        // that they add no energy.
        std::array<int, 7> clearedGems{};
        clearedGems[GemColour::Blue] = 8;
        clearedGems[GemColour::Attack] = 3;
        battle->addMPData(battle->ownArmy, clearedGems.data());
        EXPECT_EQ(ownEnergies(), c.energies);
        own(0)->endStatuses(Status::Silence);
    }
}

// Card 0 has a trigger for each of these events. Every trigger raises its attack by another power of ten, so
// the digits of the attack show how often each of them has run.
class BoardTriggerTest : public BoardMatchTest {
protected:
    struct EventTrigger {
        int event;
        const char *name, *attack;
    };
    // The order matters: `triggersRun` reads the digits from the lowest up, so the entry with
    // index i must raise the attack by 10 to the power of i. A trigger may run up to nine times
    // before it spills into the next digit. Nine digits still fit into an `int`.
    static constexpr EventTrigger triggers[] = {
        {BattleEvent::EnergyGained, "energy gained", "1"},
        {BattleEvent::EnergyFull, "energy full", "10"},
        {BattleEvent::FourthCombo, "fourth combo", "100"},
        {BattleEvent::BlueSurge, "blue surge", "1000"},
        {BattleEvent::RedSurge, "red surge", "10000"},
        {BattleEvent::GreenSurge, "green surge", "100000"},
        {BattleEvent::BrownSurge, "brown surge", "1000000"},
        {BattleEvent::YellowSurge, "yellow surge", "10000000"},
        {BattleEvent::PurpleSurge, "purple surge", "100000000"},
    };

    BoardTriggerTest() {
        std::map<int, std::vector<SkillRow>> skills;
        for (const EventTrigger& trigger : triggers) {
            skills[skillOf(trigger)] = {{.logic = Logic::Raise,
                                         .to = theCaster,
                                         .codes = {CardValue::Attack},
                                         .amount = trigger.attack,
                                         .kind = RowKind::Silent}};
        }
        data->skillConfig = skillTableWith(skills);
    }
    static int skillOf(const EventTrigger& trigger) { return 900 + trigger.event; }

    // Returns the triggers that have run, for example "energy gained, red surge, red surge".
    std::string triggersRun() {
        // An attack of 20001, for example, has the digit 1 for the first trigger and the digit 2
        // for the fifth. The result is "energy gained, red surge, red surge".
        std::string names;
        int digits = own(0)->currentAttack;
        for (const EventTrigger& trigger : triggers) {
            for (int runs = digits % 10; runs > 0; --runs) {
                names += (names.empty() ? "" : ", ") + std::string(trigger.name);
            }
            digits /= 10;
        }
        return names;
    }
};

TEST_F(BoardTriggerTest, MatchesRunTheTriggersOfTheirEvents) {
    struct Case {
        const char* what;
        int colour;  // of three gems in a row
        int redEnergy, combos;
        bool surges;
        const char* triggersRun;
    };
    // With 8 energy, three red gems reach 11, which is more than the card needs, so it is full. A
    // surge from 0 gives just 3 x 2 = 6, so "energy full" is missing there. Red and green surges
    // run their trigger twice in the player's turn, but blue ones once.
    const Case cases[] = {
        {"a card gains energy", GemColour::Red, 0, 0, false, "energy gained"},
        {"a card gets full energy", GemColour::Red, 8, 0, false, "energy gained, energy full"},
        {"no card takes the colour", GemColour::Yellow, 0, 0, false, ""},
        {"the third match", GemColour::Yellow, 0, 2, false, ""},
        {"the fourth match", GemColour::Yellow, 0, 3, false, "fourth combo"},
        {"a blue surge", GemColour::Blue, 0, 0, true, "energy gained, blue surge"},
        {"a red surge in the player's turn", GemColour::Red, 0, 0, true,
         "energy gained, red surge, red surge"},
        {"a green surge in the player's turn", GemColour::Green, 0, 0, true,
         "energy gained, green surge, green surge"},
        {"a brown surge", GemColour::Brown, 0, 0, true, "brown surge"},
        {"a yellow surge", GemColour::Yellow, 0, 0, true, "yellow surge"},
        {"a purple surge", GemColour::Purple, 0, 0, true, "purple surge"},
    };
    begin();
    tickByHand();
    // Added once, outside the loop, because each call gives the card a further trigger.
    for (const EventTrigger& trigger : triggers) addTrigger(own(0), trigger.event, skillOf(trigger));
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        setOwnEnergies({0, c.redEnergy, 0});
        battle->comboCount = c.combos;
        battle->isSureSurge = c.surges;
        // Without this, a surge from an earlier case could still count as fired.
        battle->colourSurgeFired.fill(false);
        const std::string threeGems(3, static_cast<char>('0' + c.colour));
        setBoard({threeGems.c_str()});
        // The card starts with an attack of 7, which `triggersRun` would read as seven runs of the
        // first trigger.
        own(0)->currentAttack = 0;
        tick();
        EXPECT_EQ(triggersRun(), c.triggersRun);
        battle->Post_TriggerTurnStage(own(0), TurnMoment::TurnEnds);
        EXPECT_EQ(triggersRun(), c.triggersRun) << "The end of the turn does not run them again.";
        refillBoard();
    }
}

// The skill of a trigger can mark gems, too, so the battle must not forget the gems that it has already
// marked.
TEST_F(BoardTriggerTest, ATriggerDoesNotStopTheClearingOfGems) {
    begin();
    tickByHand();
    addTrigger(own(0), BattleEvent::FourthCombo, skillOf(triggers[0]));
    battle->comboCount = 2;
    // The red shape has five gems and the green row three, which makes eight. From two combos, the
    // fourth is reached within this tick, so the trigger runs while gems are being marked. Its
    // skill merely raises the attack; what counts is that a skill runs at this moment.
    setBoard({"..1", "..1", "111222"});
    tick();
    EXPECT_EQ(std::count_if(battle->sushiMatrix, battle->sushiMatrix + board::cells,
                            [](const SushiSprite* gem) { return gem && gem->isClearing; }),
              8);
}

TEST_F(BoardMatchTest, SurgesDependOnTheElementsOfTheSide) {
    begin();
    const struct {
        int nature, percent;
    } chances[] = {{0, 0}, {1, 1}, {20, 16}, {50, 33}, {100, 50}, {300, 75}};
    // The table fits nature x 100 / (nature + 100), rounded down: 20 gives 2000 / 120 = 16. A
    // nature of 1 would round down to 0, but still gives 1.
    for (const auto& [nature, percent] : chances) {
        battle->ownMaster->nature[GemColour::Brown] = nature;
        EXPECT_EQ(battle->getMagicEnergy(battle->ownMaster, GemColour::Brown), percent);
    }

    constexpr int surgesAlways = 100000;
    constexpr bool bySkill = true, byMatch = false;
    battle->ownMaster->nature.fill(surgesAlways);
    FightMessage cleared;
    cleared.counts[GemColour::Blue] = 4;
    // The exact result is 5.6, and the fraction is dropped.
    battle->createFightData(&cleared, Node::create(), bySkill);
    EXPECT_EQ(own(0)->mp, 5) << "Gems that a skill has cleared give only 70 % of the energy: 4 x 2 x 0.7.";

    data->isMyTurn = false;
    // The message is used again, so it gets its four gems anew, whatever the first call has left
    // in it.
    cleared.counts = {};
    cleared.counts[GemColour::Blue] = 4;
    battle->createFightData(&cleared, Node::create(), byMatch);
    EXPECT_EQ(enemy(0)->mp, 4) << "The player's nature does not help the enemy.";
}

// Each side has a capital. Three blue and three red gems are cleared.
TEST_F(BoardMatchTest, TheColoursOfACapitalGiveItsOwnerMoreEnergy) {
    struct Case {
        const char* what;
        std::vector<int> capitalsColours;
        Energies energies;
    };
    // Three gems of a capital's single colour give 5 instead of 3. With two colours, the bonus is
    // smaller, and each of them gives 4.
    const Case cases[] = {{"one colour", {GemColour::Blue}, {5, 3, 0}},
                          {"two colours", {GemColour::Blue, GemColour::Red}, {4, 4, 0}},
                          {"a colour that was not cleared", {GemColour::Green}, {3, 3, 0}}};
    begin();
    for (const char* id : {"1", "2"}) {
        auto* city = new CurentCityData;
        city->cityId = id;
        data->allCityData.pushBack(city);
        // The list keeps its own reference, so this gives up the one from `new`.
        city->release();
    }
    for (const Case& c : cases) {
        for (bool isOwnTurn : {true, false}) {
            SCOPED_TRACE(std::string(c.what) + (isOwnTurn ? ", player" : ", enemy"));
            data->isMyTurn = isOwnTurn;
            // City 1, the one with colours, belongs to the side whose turn it is, and city 2 to
            // the other side. Swapping them tests the same bonus for the player and the enemy.
            data->capitalCity = isOwnTurn ? "1" : "2";
            data->enemyMaster->capital = isOwnTurn ? "2" : "1";
            data->getTargetIndexCurentCityData("1")->types = c.capitalsColours;
            for (size_t i = 0; i < 3; ++i) {
                own(i)->mp = 0;
                enemy(i)->mp = 0;
            }
            FightMessage cleared;
            cleared.counts[GemColour::Blue] = 3;
            cleared.counts[GemColour::Red] = 3;
            constexpr bool bySkill = false;
            battle->createFightData(&cleared, Node::create(), bySkill);
            EXPECT_EQ(isOwnTurn ? ownEnergies() : enemyEnergies(), c.energies);
        }
    }
}

TEST_F(BoardMatchTest, StrikesHitTheFirstLivingCardOrTheOneThatTaunts) {
    begin();
    auto target = [this] {
        constexpr bool ofPlayer = false;
        return battle->getNormalhurtTargetCard(ofPlayer);
    };
    EXPECT_EQ(target(), enemy(0));
    enemy(0)->isLive = false;
    EXPECT_EQ(target(), enemy(1));
    // Card 1 is alive and comes earlier, but a card that taunts goes before the order of the
    // slots.
    enemy(2)->isSignHero = true;
    EXPECT_EQ(target(), enemy(2));
}

TEST_F(BoardMatchTest, AttackGemsClearedByASkillStrikeForTheCastersSide) {
    begin();
    enemy(2)->isSignHero = true;  // it taunts, but its own side strikes
    auto* skills = SkillManage::getInstance();
    FightMessage cleared;
    cleared.counts[GemColour::Attack] = 3;
    // It is the player's turn, but the caster is an enemy, so the strike goes to the player's
    // first card. Its 7 damage takes the 5 armour and 2 hit points.
    skills->isUseSkill = true;
    skills->useSkillCard = enemy(2);
    own(0)->isSkillHurt = true;
    battle->aotoChange(&cleared);
    EXPECT_EQ(own(0)->currentHp, startHp - 2);
    EXPECT_FALSE(own(0)->isSkillHurt) << "The damage comes from a strike, not from a skill.";
    EXPECT_FALSE(skills->isUseSkill);

    // The first call has reset `isUseSkill`, so the side whose turn it is strikes again: the
    // player. The enemy that taunts is the target, and three gems take 3 of its 5 armour.
    skills->isSkillEnd = true;  // now each gem deals only 1 damage
    battle->aotoChange(&cleared);
    EXPECT_EQ(enemy(2)->currentArror, startArmour - 3);
}

}  // namespace
