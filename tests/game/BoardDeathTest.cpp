/*
 * Plays whole battles on the fixture's small board and checks what happens when cards die, retreat
 * or leave, and how a duel follows the reports of the other device. The tests change cards
 * directly, let time pass with `playFor`, and then look at the armies, so the moment of a check
 * matters as much as its value. In the duel tests, the other device is imitated by filling the
 * lists in `HelperPVP` and the fields of `CommandData`, which `SynPVPData`, `updateBuffer` and
 * `MoveCell` then apply. Those objects are singletons, so whatever a test leaves in them reaches
 * the next one.
 */
#include <functional>
#include <set>

#include "BoardFixture.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/CommandData.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "NetWork/HelperPVP.h"
#include "engine/base/NotificationCenter.h"
#include "engine/ui/Text.h"

namespace {

TEST_F(BoardTest, ADeadCardLeavesItsArmyOnlyOnce) {
    begin();
    // A weak pointer turns false once the card is destroyed. This lets the test tell "has left the
    // army" from "no longer exists".
    WeakPtr<CardSprite> dead = enemy(1);
    enemy(0)->attacker = dead.get();
    enemy(2)->attacker = dead.get();
    dead->addHurtNum(1);  // a second hit, so the battle is notified of the death twice
    kill(dead);
    // 0.6 seconds are enough for the card to leave the army, but not for its death animation to
    // finish. Hence the army has two cards here while the object still exists.
    playFor(0.6);
    EXPECT_EQ(battle->enemyMaster->army->cards.size(), 2u);
    ASSERT_TRUE(dead) << "The death animation still needs the card.";
    playFor(3);
    EXPECT_EQ(timesSent("card died"), 2) << "The second message must not remove another card.";
    EXPECT_FALSE(dead);
    EXPECT_FALSE(enemy(0)->attacker);
    EXPECT_TRUE(battle->isFightActive);
}

// `takeAway` marks the card as leaving instead of hurting it. The card must be gone after a
// thirtieth of a second, whereas a killed card still exists after 0.6 seconds.
TEST_F(BoardTest, ACardThatLeavesTheBattleIsRemovedWithoutADeathAnimation) {
    begin();
    const WeakPtr<CardSprite> leaving = enemy(1);
    takeAway(leaving);
    playFor(1.0 / 30);
    EXPECT_FALSE(leaving);
}

TEST_F(BoardTest, ACardThatDiesWhileItRetreatsIsRemovedOnce) {
    begin();
    for (int retreats = 0; retreats < 3; ++retreats) {
        EXPECT_TRUE(battle->isFightActive);
        battle->enenyQuitFight(enemy(0));
        // The retreating card must still be in slot 0 here, so that the same card gets both
        // reasons to disappear. The army then shrinks by one per pass, from 3 to 2, 1 and 0, and
        // the last removal ends the fight.
        kill(enemy(0));
        playFor(4);
        EXPECT_EQ(battle->enemyMaster->army->cards.size(), static_cast<size_t>(2 - retreats));
    }
    EXPECT_FALSE(battle->isFightActive);
}

TEST_F(BoardTest, ADeadCardShowsZeroHitPoints) {
    begin();
    const WeakPtr<CardSprite> dead = enemy(0);
    // The text starts with "20", so reading "0" later proves that the battle has rewritten it. The
    // damage of 30 must not lead to a negative number.
    auto* hitPoints = Text::create("20", "", 20);
    dead->addChild(hitPoints);
    dead->textHP = hitPoints;
    dead->currentArror = 0;
    dead->currentHp = 0;
    dead->addHurtNum(30);
    NotificationCenter::getInstance()->postNotification("cmd_dishurt", dead);
    playFor(0.1);
    EXPECT_EQ(hitPoints->getString(), "0");
    EXPECT_EQ(battle->enemyMaster->army->cards.size(), 3u) << "The damage number is still being shown.";
    playFor(0.6);
    EXPECT_EQ(battle->enemyMaster->army->cards.size(), 2u);
}

// In one challenge room, a second group of enemies follows the first one: three cards "53_card" and one
// "5017_card", all with level 15.
TEST_F(BoardTest, ASecondWaveContinuesTheBattle) {
    for (const char* id : {"53_card", "5017_card"}) {
        auto* definition = new CardBase(*data->allCardBase[0]);
        definition->id = id;
        data->allCardBase.push_back(definition);
    }
    begin();
    setBoard({});
    battle->changeRightStart(nullptr);
    // Slots 0 to 2 can be used in turn because dead cards stay in the army until time passes. If
    // they left at once, the later cards would move up and the index would miss them.
    for (size_t i = 0; i < 3; ++i) kill(enemy(i));
    // Set before any time passes, so the flag is already there when the third death empties the
    // army.
    GuankaManager::getInstance()->isNewWave = true;
    playFor(4);
    Army* wave = battle->enemyMaster->army;
    ASSERT_EQ(wave->cards.size(), 4u);
    EXPECT_EQ(wave->cards[3]->id, "5017_card");
    EXPECT_EQ(wave->cards[3]->tagID, 7);
    EXPECT_EQ(wave->cards[3]->lv, 15);
    // Compares addresses: skills must work on the very army that the battle now uses, not on one
    // from before the wave.
    EXPECT_EQ(SkillManage::getInstance()->enemyArmy, wave);
    EXPECT_TRUE(battle->isFightActive);
    awaitStage(BattleStage::EnemyAction);
    awaitStage(BattleStage::OwnAction);
}

// --- Duels against another player, whose device sends reports

class BoardDuelTest : public BoardTest {
protected:
    // The fight type and the first board have to be in place before `begin()` creates the battle,
    // which is why they are set in the constructor and not in the tests.
    BoardDuelTest() {
        data->isRealPvp = true;
        data->fightType = FightType::Ladder;
        data->pvpMaxRound = 50;
        setFirstDuelBoard();
    }
    // The flag and the list would otherwise outlive the test, and the next duel would apply a
    // shuffle that does not belong to it.
    ~BoardDuelTest() override {
        CommandData::getInstance()->IsFreshTable = false;
        helper->m_freshTableAction.clear();
    }
    // Adds a card to the report of the other device.
    static void report(std::vector<std::unique_ptr<CardSendData>>& list, CardSprite* card, int hp,
                       std::vector<int> statuses = {}) {
        // The record is filled from the card first. Hit points and statuses are then overwritten,
        // so a test can report values that differ from the card's own.
        auto record = std::make_unique<CardSendData>();
        record->setCardSendData(card);
        record->c_hp = hp;
        record->debuffArray = std::move(statuses);
        list.push_back(std::move(record));
    }
    HelperPVP* helper = HelperPVP::getInstance();
};

// The report contradicts the battle in several ways: a living card has 0 hit points, a dead one
// has 20, one status is absent and several cards are not listed. Just the hit points of enemy 0
// are taken over. Deaths and ends of statuses need their own messages, as the second half shows
// for `Frozen`.
TEST_F(BoardDuelTest, AReportCorrectsHitPointsButKillsNoCardAndEndsNoStatus) {
    begin();
    for (int type : {Status::Frozen, Status::Cirrus}) {
        giveStatus(enemy(0), type);
    }
    // The death is written into the fields instead of using `kill`, so no "card died" message is
    // sent and the count of 0 below depends on the report alone.
    CardSprite* dead = own(2);
    dead->currentHp = 0;
    dead->isLive = false;

    report(helper->m_enemyCardList, enemy(0), 18, {Status::Frozen});  // without `Cirrus`
    report(helper->m_myCardList, own(0), 0);
    report(helper->m_myCardList, dead, 20);
    battle->SynPVPData(nullptr);
    playFor(1);
    EXPECT_EQ(enemy(0)->currentHp, 18);
    EXPECT_EQ(enemy(0)->debuffArray.size(), 2u);
    EXPECT_TRUE(enemy(0)->isWrap && !enemy(0)->isCanSkill);
    EXPECT_EQ(battle->enemyMaster->army->cards.size(), 3u) << "Cards that are missing in the report stay.";
    EXPECT_TRUE(own(0)->isLive);
    EXPECT_TRUE(own(1)->isLive);
    EXPECT_FALSE(dead->isLive);
    EXPECT_EQ(timesSent("card died"), 0);
    EXPECT_TRUE(battle->isFightActive);

    // The other device reports the ends of its own cards' statuses, so card 0 is our first enemy.
    auto endOfFrost = std::make_unique<buffsimple>();
    *endOfFrost = {.ArrayID = 0, .BuffID = Status::Frozen, .ISRelieve = true};
    // `updateBuffer` must take the entry out of the list after applying it. Otherwise, the same
    // end of a status would be applied again at the next update.
    helper->m_buffList.push_back(std::move(endOfFrost));
    battle->updateBuffer(nullptr);
    EXPECT_TRUE(enemy(0)->isCanSkill);
    EXPECT_TRUE(helper->m_buffList.empty());
}

// On the other device, dead cards have left the battle before it receives the move. Moving earlier here could
// make different cards strike on the two devices.
TEST_F(BoardDuelTest, PlayersCannotMoveUntilDeadCardsHaveLeft) {
    begin();
    tickByHand();
    setBoardWithMove();
    kill(own(0));
    // This drag would complete three gems of colour 1 in row 0. The same drag is repeated after
    // the dead card has left, so the first attempt must leave the board unchanged, and the dead
    // card is the only reason for the refusal.
    drag(1, 2, 0, 2);
    EXPECT_FALSE(battle->isActionOver);
    playFor(1);
    EXPECT_EQ(battle->ownArmy->cards.size(), 2u);
    drag(1, 2, 0, 2);
    EXPECT_TRUE(battle->isActionOver);
}

// The two devices of a duel see the sides swapped: our first card is the enemy's first card there. A trigger
// must run equally often on both devices, so these tests compare our card with the enemy's card after
// swapping the turn.
class BoardDuelTriggerTest : public BoardDuelTest {
protected:
    struct Runs {
        int ofOwnCard, ofEnemyCard;
    };

    // Gives both first cards a trigger with these filters, and returns how often each of them runs.
    Runs countRuns(int turnMoment, int event, bool isOwnTurn, const std::function<void()>& happen) {
        constexpr int gainsOneAttack = 101;
        constexpr int nothingHappens = -1;  // otherwise, the last moment or event could run the new trigger
        // Both cards start from the same state in each call: one fresh trigger and the initial
        // attack. Without this, runs from an earlier call would be counted again.
        for (CardSprite* card : {own(0), enemy(0)}) {
            card->triggerArray.clear();
            addTrigger(card, event, gainsOneAttack)->turnStage = turnMoment;
            card->currentAttack = startAttack;
            card->turnStage = nothingHappens;
            card->triggerStage = nothingHappens;
        }
        data->isMyTurn = isOwnTurn;
        happen();
        // Each run adds one attack, so the gain is the number of runs: an attack of `startAttack`
        // + 2 means that the trigger ran twice.
        return {own(0)->currentAttack - startAttack, enemy(0)->currentAttack - startAttack};
    }
    void enterStage(int stage) { post("cmd_changegamestage", numberAsObject(stage)); }
};

TEST_F(BoardDuelTriggerTest, TurnTriggersRunEquallyOftenOnBothDevices) {
    data->skillConfig = table("skill_config.json");
    begin();
    tickByHand();
    constexpr int stagesOfASide = 4;
    std::set<int> stagesWithRuns;
    for (int stage = BattleStage::OwnStart; stage <= BattleStage::EnemyEnd; ++stage) {
        const bool isOwnTurn = stage <= BattleStage::OwnEnd;
        // The first four stages belong to us and the next four to the enemy. `OwnStart` here is
        // therefore the stage four later on the other device, and an enemy stage maps back by
        // subtracting four.
        const int stageThere = isOwnTurn ? stage + stagesOfASide : stage - stagesOfASide;
        for (int moment = TurnMoment::TurnStarts; moment <= TurnMoment::EnemyTurnEnds; ++moment) {
            SCOPED_TRACE("stage " + std::to_string(stage) + ", moment " + std::to_string(moment));
            // The calls alternate between a stage and its counterpart four stages away, so `here`
            // and `there` both enter a stage that the battle was not in. Entering the current
            // stage again runs nothing, as `again` checks.
            const Runs here = countRuns(moment, BattleEvent::Any, isOwnTurn, [&] { enterStage(stage); });
            const Runs there =
                countRuns(moment, BattleEvent::Any, !isOwnTurn, [&] { enterStage(stageThere); });
            EXPECT_EQ(here.ofOwnCard, there.ofEnemyCard);
            EXPECT_EQ(here.ofEnemyCard, there.ofOwnCard);
            // Equal counts would also result if no trigger ever ran, since 0 equals 0. Collecting
            // the stages with at least one run rules that out.
            if (here.ofOwnCard > 0) stagesWithRuns.insert(stage);

            const Runs again =
                countRuns(moment, BattleEvent::Any, !isOwnTurn, [&] { enterStage(stageThere); });
            EXPECT_EQ(again.ofOwnCard + again.ofEnemyCard, 0) << "The battle is already in this stage.";
        }
    }
    EXPECT_EQ(stagesWithRuns.size(), 8u) << "Every stage runs some triggers.";
}

TEST_F(BoardDuelTriggerTest, EventTriggersRunEquallyOftenOnBothDevices) {
    data->skillConfig = table("skill_config.json");
    begin();
    tickByHand();
    // In its own side's turn, a card gets each energy event a second time, with one of these numbers.
    constexpr int fullEnergyInOwnTurn = 16, energyInOwnTurn = 17;
    const struct {
        int event, triggerWaitsFor;
    } cases[] = {{BattleEvent::EnergyFull, fullEnergyInOwnTurn},
                 {BattleEvent::EnergyGained, energyInOwnTurn},
                 {BattleEvent::RedSurge, BattleEvent::RedSurge},
                 {BattleEvent::GreenSurge, BattleEvent::GreenSurge}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.event);
        auto happen = [&] { battle->setTriggerStage(c.event); };
        const Runs here = countRuns(TurnMoment::Any, c.triggerWaitsFor, true, happen);
        const Runs there = countRuns(TurnMoment::Any, c.triggerWaitsFor, false, happen);
        EXPECT_EQ(here.ofOwnCard, there.ofEnemyCard);
        EXPECT_EQ(here.ofEnemyCard, there.ofOwnCard);
        // This also makes sure that the trigger runs at all: with 0 runs on both sides, the two
        // comparisons above would pass.
        EXPECT_GT(here.ofOwnCard, here.ofEnemyCard) << "The trigger runs more often in its own side's turn.";
    }
}

TEST_F(BoardDuelTest, ShufflesFromTheOtherDeviceAreApplied) {
    begin();
    // Eight strings are given, so the first one is row 7. The digits are the quiet colours of
    // these cells, (5 + 3 * 7) % 7 = 5 at (7, 5) and (6 + 3 * 6) % 7 = 3 at (6, 6), and replace
    // the blue gems that `setBoard` puts there.
    setBoard({".....5..", "......3.", "", "", "", "", "", ""});  // without the usual move
    const std::string lowestRow = row(0);
    auto shuffle = [&] {
        // The flag must be cleared even if the shuffle is rejected, so that a bad one is not tried
        // again and again.
        CommandData::getInstance()->IsFreshTable = true;
        battle->SynPVPData(nullptr);
        EXPECT_FALSE(CommandData::getInstance()->IsFreshTable);
    };
    helper->m_freshTableAction = {{"0", 1}, {"1", 1}};  // invalid: two gems come from the same cell
    shuffle();
    EXPECT_EQ(row(0), lowestRow);

    helper->m_freshTableAction.clear();
    for (int cell = 0; cell < board::cells; ++cell) {
        // Turns the board by half a turn: cell 2 in row 0 changes places with cell 61 in row 7,
        // column 5. Row 0 is "01234560", so row 7 must become "06543210".
        helper->m_freshTableAction[std::to_string(cell)] = 63 - cell;
    }
    shuffle();
    EXPECT_EQ(row(7), std::string(lowestRow.rbegin(), lowestRow.rend()));
}

TEST_F(BoardDuelTest, SwapsFromTheOtherDeviceAreApplied) {
    begin();
    tickByHand();
    setBoardWithMove();
    data->isMyTurn = false;
    // Cell 10 is row 1, column 2. Cell 63 is in the opposite corner and not a neighbour, -1 is
    // outside the board, and cell 2 lies directly below cell 10. The valid swap comes last because
    // it changes the board.
    const struct {
        int cell, neighbour;
        bool isValid;
    } cases[] = {{10, 63, false}, {-1, 7, false}, {10, 2, true}};
    auto* command = CommandData::getInstance();
    for (const auto& c : cases) {
        command->cell = c.cell;
        command->tocell = c.neighbour;
        battle->rechangeRight();
        battle->MoveCell(nullptr);
        // Cell 2 has colour 2 until the valid swap brings down the 1 from cell 10.
        EXPECT_EQ(row(0)[2] == '1', c.isValid);
        EXPECT_TRUE(battle->isActionOver) << "An invalid swap also uses up the turn. Otherwise, the opponent "
                                             "could delay the duel.";
    }
}

TEST_F(BoardDuelTest, ADuelEndsAfterItsLastRound) {
    // Replaces the limit of 50 from the constructor before the battle starts. With 2 rounds, the
    // duel goes on through the enemy's first turn and ends when our second turn begins.
    data->pvpMaxRound = 2;
    begin();
    EXPECT_EQ(data->roundCount, 1);
    battle->EnemyTurnAtcion();
    EXPECT_TRUE(battle->isFightActive);
    battle->MyTurnAtcion();
    EXPECT_FALSE(battle->isFightActive);
    EXPECT_FALSE(PlayLayer::m_isTouchEnable);
    // The request to end the duel is sent with a delay, so it is checked after a little more than
    // a second.
    playFor(1.1);
    EXPECT_TRUE(helper->m_isEndRequested);
}

}  // namespace
