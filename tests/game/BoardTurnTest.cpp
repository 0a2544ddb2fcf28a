/*
 * Drives a battle through its turns and compares its stage, round count, cards and gems with the
 * expected course. Each test calls begin() first, then acts on the battle by a drag, by a direct
 * call or by setting its flags. Where the result needs time, playFor or awaitStage lets the battle
 * run before the checks, because stage changes and gem movements spread over many frames. Tests
 * that call turnOver or setTriggerStage set data->isMyTurn themselves to choose whose turn it is.
 * The shuffle tests also copy the live gems into board::Colours, so that the board rules can judge
 * the result.
 */
#include <functional>

#include "BoardFixture.h"
#include "CoreFight/AI.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "engine/base/NotificationCenter.h"

// The course of a round: the stages of both turns, their triggers and statuses, and shuffles.

namespace {

// Gives these tests a suite name of their own and serves as the base of the shuffle fixture below.
class BoardTurnTest : public BoardTest {};

TEST_F(BoardTurnTest, ASwapOfThreeGemsTakesLessThanASecond) {
    begin();
    setBoard({"..5.....", "55......"});
    setNextGems({{0, "1"}, {1, "2"}, {2, "4"}});
    playFor(0.2);
    // The gem 5 in row 1 moves down to row 0, next to the two gems at columns 0 and 1, and
    // completes a row of three. The three gems queued above fill the columns that this match
    // empties.
    drag(1, 2, 0, 2);
    constexpr double frame = 1.0 / 60;
    double now = frame;
    // The clock is shared by all calls, so every time below counts from the drag and not from the
    // previous event. The conditions must therefore be asked in the order in which they happen. If
    // an event does not come, the loop gives up after about 10 seconds and the comparison fails
    // instead of hanging.
    auto timeUntil = [&](const std::function<bool()>& hasHappened) {
        while (!hasHappened() && now < 10) {
            playFor(frame);
            now += frame;
        }
        return now;
    };
    // The tolerance of 0.02 is slightly more than one frame of about 0.017 seconds, so an event
    // may shift by a single frame.
    EXPECT_NEAR(timeUntil([&] { return gem(0, 0)->isClearing; }), 0.15, 0.02);
    EXPECT_NEAR(timeUntil([&] { return row(7)[0] == '1'; }), 0.57, 0.02) << "New gems start to fall.";
    EXPECT_NEAR(timeUntil([&] { return data->roundCount == 2; }), 0.62, 0.02) << "The enemy's turn starts.";
    EXPECT_NEAR(timeUntil([&] { return battle->isActionOver; }), 1.6, 0.02) << "The enemy has moved.";
}

TEST_F(BoardTurnTest, CardsAreNotifiedOfEachStageOfTheirTurn) {
    struct Listener : Ref {
        // The moment arrives as text, and std::stoi throws if that text does not start with a
        // number.
        void hear(Ref* text) { moments.push_back(std::stoi(static_cast<TextObject*>(text)->getText())); }
        std::vector<int> moments;
    } listener;
    begin();
    NotificationCenter::getInstance()->addObserver(&listener, &Listener::hear, "cmd_changeturnstage");
    // Ends the player's turn without a swap. Waiting for both action stages then covers the
    // enemy's whole turn and the start of the player's next one.
    battle->changeRightStart(nullptr);
    awaitStage(BattleStage::EnemyAction);
    awaitStage(BattleStage::OwnAction);

    // Each side has three cards. A stage can have two moments, one of them only for this side's turn.
    const std::vector<std::vector<int>> momentsOfStages{
        {TurnMoment::TurnEnds, TurnMoment::OwnTurnEnds},      // the player's turn ends
        {TurnMoment::TurnStarts},                             // the enemy's turn
        {TurnMoment::TurnBegins},                             //
        {TurnMoment::SideActs},                               //
        {TurnMoment::TurnEnds},                               //
        {TurnMoment::TurnStarts, TurnMoment::OwnTurnStarts},  // the player's next turn
        {TurnMoment::TurnBegins},                             //
        {TurnMoment::SideActs},
    };
    // The order is by stage, then by card, then by moment. The first stage gives TurnEnds,
    // OwnTurnEnds three times in alternation, not three TurnEnds followed by three OwnTurnEnds.
    // The ten moments of the table make 30 entries for three cards.
    std::vector<int> expected;
    for (const std::vector<int>& moments : momentsOfStages) {
        for (int card = 0; card < 3; ++card) expected.insert(expected.end(), moments.begin(), moments.end());
    }
    EXPECT_EQ(listener.moments, expected);
}

// Some events happen a second time for a card in its side's turn: surges under the same number, others under
// a number of their own, which is sent only to cards with a trigger for it.
TEST_F(BoardTurnTest, SomeEventsAreSentTwiceDuringTheCardsOwnTurn) {
    constexpr int fullEnergyInOwnTurn = 16, energyInOwnTurn = 17;
    struct Listener : Ref {
        // The stage is read from the card at the moment of the notification, because a second
        // event overwrites it.
        void hear(Ref* card) { events[card].push_back(static_cast<CardSprite*>(card)->triggerStage); }
        std::map<Ref*, std::vector<int>> events;
    } listener;
    begin();
    NotificationCenter::getInstance()->addObserver(&listener, &Listener::hear, "cmd_changetirggerstage");
    // Only own(0) gets these triggers. own(1) is the comparison that shows which events depend on
    // having one.
    for (int event : {fullEnergyInOwnTurn, energyInOwnTurn}) addTrigger(own(0), event, 0)->isClose = 1;

    using Events = std::vector<int>;
    struct Case {
        bool isOwnTurn;
        int event;
        Events withTrigger, withoutTrigger;
    };
    constexpr bool inOwnTurn = true, inEnemyTurn = false;
    constexpr int fourthCombo = BattleEvent::FourthCombo, fullEnergy = BattleEvent::EnergyFull,
                  energy = BattleEvent::EnergyGained, redSurge = BattleEvent::RedSurge,
                  greenSurge = BattleEvent::GreenSurge;
    // The last column also applies to enemy(0). In the player's turn it hears a red surge twice,
    // as own(1) does, and in the enemy's turn it hears a green surge once.
    const Case cases[] = {
        {inOwnTurn, fourthCombo, {fourthCombo}, {fourthCombo}},
        {inOwnTurn, fullEnergy, {fullEnergy, fullEnergyInOwnTurn}, {fullEnergy}},
        {inOwnTurn, energy, {energy, energyInOwnTurn}, {energy}},
        {inOwnTurn, redSurge, {redSurge, redSurge}, {redSurge, redSurge}},
        {inEnemyTurn, fullEnergy, {fullEnergy}, {fullEnergy}},
        {inEnemyTurn, energy, {energy}, {energy}},
        {inEnemyTurn, greenSurge, {greenSurge}, {greenSurge}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE("event " + std::to_string(c.event) + (c.isOwnTurn ? ", own turn" : ", enemy's turn"));
        data->isMyTurn = c.isOwnTurn;
        // The listener stays registered for all cases, so events of the previous case would
        // otherwise be added to this one.
        listener.events.clear();
        battle->setTriggerStage(c.event);
        EXPECT_EQ(listener.events[own(0)], c.withTrigger);
        EXPECT_EQ(listener.events[own(1)], c.withoutTrigger);
        EXPECT_EQ(listener.events[enemy(0)], c.withoutTrigger);
    }
}

TEST_F(BoardTurnTest, AnExtraTurnStaysInTheActionStage) {
    begin();
    battle->colourSurgeFired[GemColour::Green] = true;
    battle->changeRightStart(nullptr);
    // This is set after the turn has been ended and before time runs, so it has to take effect
    // while the battle plays on. The surge flag set above must still be cleared, as for a new
    // turn, although the round count stays at 1.
    battle->isTurnPass = false;
    playFor(0.3);
    EXPECT_EQ(battle->gameStage, BattleStage::OwnAction);
    EXPECT_FALSE(battle->isActionOver);
    EXPECT_FALSE(battle->isInputLocked);
    EXPECT_FALSE(battle->colourSurgeFired[GemColour::Green]);
    EXPECT_EQ(data->roundCount, 1);
}

TEST_F(BoardTurnTest, TheFirstScriptedOpponentNeverGetsATurn) {
    begin();
    AI::getInstance()->aiType = AiType::Patient;
    battle->changeRightStart(nullptr);
    playFor(0.5);
    EXPECT_EQ(battle->gameStage, BattleStage::OwnAction);
}

// Some triggers wait for the first surge of a turn.
TEST_F(BoardTurnTest, TheFirstSurgeOfEachTurnIsRecognised) {
    begin();
    for (int nextTurn : {BattleStage::EnemyAction, BattleStage::OwnAction}) {
        // All flags are set before each change of turn, so a flag that is clear afterwards was
        // reset by the change itself. The loop covers the change in both directions.
        battle->colourSurgeFired.fill(true);
        battle->changeRightStart(nullptr);
        awaitStage(nextTurn);
        EXPECT_FALSE(battle->colourSurgeFired[GemColour::Blue]) << "stage " << nextTurn;
    }
}

// The end of a death animation continues the battle. It must not start a turn that has already started.
TEST_F(BoardTurnTest, ATurnStartsOnce) {
    begin();
    battle->changeRightStart(nullptr);
    awaitStage(BattleStage::EnemyStart);
    // A second start during the start stage must not count again. The round count goes up once per
    // turn: 1 for the player's first turn, 2 for the enemy's and 3 for the player's next.
    battle->DisplayTurn(nullptr);
    EXPECT_EQ(data->roundCount, 2);
    awaitStage(BattleStage::EnemyAction);
    EXPECT_EQ(data->roundCount, 2);
    awaitStage(BattleStage::OwnStart);
    battle->DisplayTurn(nullptr);
    awaitStage(BattleStage::OwnAction);
    EXPECT_EQ(data->roundCount, 3);

    data->isMyTurn = false;
    battle->isFightActive = false;
    battle->DisplayTurn(nullptr);
    EXPECT_EQ(data->roundCount, 3) << "No turn starts after the end of the battle.";
}

TEST_F(BoardTurnTest, StatusesTakeEffectInTheTurnsOfTheirSide) {
    constexpr int never = 0, always = 101;
    begin();
    auto add = [](CardSprite* card, int type, int chanceToEnd) {
        auto* status = new Debuff(type);
        status->triggerChance = 100;
        status->relieveChance = chanceToEnd;
        status->initDeBuffStage(card);
        card->addDebuff(status);
        return status;
    };
    own(0)->poison_defense = 30;
    // The chance of 0 keeps the poison on the card during the first turnOver, so this pointer can
    // still be read afterwards.
    const Debuff* poison = add(own(0), Status::Poison, never);
    add(own(1), Status::Frozen, always);
    add(own(1), Status::Cirrus, always);
    // noRelieve outweighs the chance to end: this status stays, while the two on own(1) with the
    // same chance are removed.
    add(own(2), Status::Dizzy, always)->noRelieve = 1;
    add(enemy(0), Status::Firing, never);

    battle->turnOver();
    EXPECT_EQ(own(0)->currentHp, startHp - 1);
    EXPECT_EQ(poison->relieveChance, 40) << "From the next turn on, the poison can end.";
    EXPECT_TRUE(own(1)->debuffArray.empty());
    EXPECT_TRUE(own(1)->isCanAttack);
    EXPECT_FALSE(own(1)->isWrap);
    EXPECT_FALSE(own(2)->debuffArray.empty()) << "This status cannot end.";
    EXPECT_FALSE(own(2)->isNotStun);
    // The enemy's status has not acted yet, because this was the end of the player's turn.
    EXPECT_EQ(enemy(0)->currentArror, startArmour);

    data->isMyTurn = false;
    battle->turnOver();
    EXPECT_EQ(enemy(0)->currentArror, startArmour - 2);
    // The poison has cost one point in total, so it did not act again at the end of the enemy's
    // turn.
    EXPECT_EQ(own(0)->currentHp, startHp - 1);
}

// --- Boards without a move

class BoardShuffleTest : public BoardTurnTest {
protected:
    // Both shuffle tests need a board without a match or a move, or there would be no reason to
    // shuffle. The two recoloured gems touch only at their corners, so they do not lie side by
    // side in a row or column.
    void setBoardWithoutMove() {
        setBoard({});
        gem(7, 5)->setImgIndex(GemColour::Purple);
        gem(6, 6)->setImgIndex(GemColour::Brown);
    }
    board::Colours colours() {
        board::Colours all{};
        for (size_t cell = 0; cell < all.size(); ++cell) all[cell] = battle->sushiMatrix[cell]->getImgIndex();
        return all;
    }
};

TEST_F(BoardShuffleTest, AShuffleMovesTheGemsUntilThereIsAMove) {
    begin();
    // The new order depends on chance, so one good shuffle would prove little.
    for (int i = 0; i < 100; ++i) {
        setBoardWithoutMove();
        const board::Colours before = colours();
        ASSERT_TRUE(battle->checkTableISOverLink());
        const board::Colours after = colours();
        // A shuffle may only move gems: the number of gems of each colour must stay the same.
        EXPECT_TRUE(std::is_permutation(after.begin(), after.end(), before.begin()));
        ASSERT_TRUE(board::hasMove(after));
        for (int cell = 0; cell < board::cells; ++cell) {
            // A gem stores its own cell index, which has to follow when the gem moves to another
            // place in sushiMatrix.
            ASSERT_EQ(battle->sushiMatrix[cell]->getCellIndex(), cell);
            ASSERT_FALSE(board::matchAt(after, cell));
        }
        // The new order is already in sushiMatrix when the call returns, but the gems still have
        // to travel there on screen. Touches stay blocked meanwhile.
        EXPECT_FALSE(PlayLayer::m_isTouchEnable);
        playFor(0.6);
        for (int cell = 0; cell < board::cells; ++cell) {
            // Rows have eight cells, so cell 13 is row 1, column 5.
            ASSERT_EQ(battle->sushiMatrix[cell]->getPosition(), battle->positionOfItem(cell / 8, cell % 8));
        }
        playFor(0.4);
    }
    EXPECT_EQ(battle->gameStage, BattleStage::OwnAction);
}

// For example, after a skill has recoloured gems.
TEST_F(BoardShuffleTest, ABoardWithoutAMoveIsShuffledInTheMiddleOfATurn) {
    begin();
    setBoardWithoutMove();
    // Nothing here asks for a shuffle; the battle has to notice the missing move by itself while
    // time passes.
    playFor(1.5);
    EXPECT_TRUE(board::hasMove(colours()));
}

// Two quick checks that only look for equal gems close to each other.
TEST_F(BoardShuffleTest, QuickChecksFindMatchingGemsNearby) {
    struct Case {
        const char* what;
        std::vector<std::array<int, 2>> equalGems;  // row and column
        bool areInLineWithAGap, areLinked;
    };
    // In the third case, the gems are cells 6, 7 and 9. By number alone they look like the second
    // case, with a gap at cell 8, but that cell is already in the next row. The corner satisfies
    // neither check, and the diagonal only the second.
    const Case cases[] = {
        {"no equal gems", {}, false, false},
        {"two, a gap and a third one", {{0, 0}, {0, 1}, {0, 3}}, true, false},
        {"the same across the edge of the board", {{0, 6}, {0, 7}, {1, 1}}, false, false},
        {"a corner", {{3, 3}, {3, 4}, {4, 3}}, false, false},
        {"a diagonal", {{3, 3}, {4, 4}, {5, 5}}, false, true},
    };
    begin();
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        for (size_t cell = 0; cell < battle->boardColours.size(); ++cell) {
            // Distinct values make sure that only the gems listed in the case can be equal. The
            // array is filled again for each case, which also removes the red gems of the previous
            // one.
            battle->boardColours[cell] = 10 + static_cast<int>(cell);  // all different
        }
        for (auto [row, col] : c.equalGems) {
            battle->boardColours[static_cast<size_t>(board::cellAt(row, col))] = GemColour::Red;
        }
        EXPECT_EQ(battle->IntervalJudgement(), c.areInLineWithAGap);
        EXPECT_EQ(battle->LineJudgement(), c.areLinked);
    }
}

}  // namespace
