#include <functional>

#include "BoardFixture.h"
#include "CoreFight/AI.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "engine/base/NotificationCenter.h"

namespace {

// A plain move of three, frame by frame: nothing waits for the next tick.
TEST_F(BoardTest, AMoveTakesItsTime) {
    begin();
    lay({"..5.....", "55......"});
    refill({{0, "1"}, {1, "2"}, {2, "4"}});
    seconds(0.2);
    drag(1, 2, 0, 2);
    double now = 1.0 / 60;
    auto when = [&](const std::function<bool()>& happened) {
        while (!happened() && now < 10) {
            seconds(1.0 / 60);
            now += 1.0 / 60;
        }
        return now;
    };
    EXPECT_NEAR(when([&] { return gem(0, 0)->isClearing; }), 0.15, 0.02);
    EXPECT_NEAR(when([&] { return row(7)[0] == '1'; }), 0.57, 0.02);
    EXPECT_NEAR(when([&] { return data->roundCount == 2; }), 0.62, 0.02);
    EXPECT_NEAR(when([&] { return battle->isActionOver; }), 1.6, 0.02);  // the enemy's swap
}

// What is said to the cards in a round: each stage of the battle for each card of its side.
TEST_F(BoardTest, CardsHearTheStepsOfATurn) {
    struct Listener : Ref {
        void hear(Ref* text) { heard += static_cast<TextObject*>(text)->getText(); }
        std::string heard;
    } listener;
    begin();
    NotificationCenter::getInstance()->addObserver(&listener, &Listener::hear, "cmd_changeturnstage");
    battle->changeRightStart(nullptr);
    awaitStage(BattleStage::EnemyAction);
    awaitStage(BattleStage::OwnAction);
    EXPECT_EQ(listener.heard,
              "484848"  // own end, for each of three cards
              "111"     // enemy start
              "222"     // begin
              "333"     // action
              "444"     // end
              "161616"  // own start
              "222"
              "333");
}

// Triggers see an event as it is, and some events once more in the player's turn.
TEST_F(BoardTest, EventsReachCardsWithTheirNumbers) {
    struct Listener : Ref {
        void hear(Ref* card) { heard[card].push_back(static_cast<CardSprite*>(card)->triggerStage); }
        std::map<Ref*, std::vector<int>> heard;
    } listener;
    begin();
    NotificationCenter::getInstance()->addObserver(&listener, &Listener::hear, "cmd_changetirggerstage");
    for (int event : {16, 17}) {
        Trigger* trigger = Trigger::create();
        trigger->triggerStage = event;
        trigger->isClose = 1;
        own(0)->triggerArray.pushBack(trigger);
    }
    struct Case {
        int event;
        std::vector<int> withTrigger, without;
    };
    for (bool isOwnTurn : {true, false}) {
        const std::vector<Case> cases =
            isOwnTurn ? std::vector<Case>{{5, {5}, {5}},
                                          {6, {6, 16}, {6}},
                                          {7, {7, 17}, {7}},
                                          {19, {19, 19}, {19, 19}}}
                      : std::vector<Case>{{6, {6}, {6}}, {7, {7}, {7}}, {20, {20}, {20}}};
        data->isMyTurn = isOwnTurn;
        for (const Case& c : cases) {
            listener.heard.clear();
            battle->setTriggerStage(c.event);
            EXPECT_EQ(listener.heard[own(0)], c.withTrigger) << c.event;
            EXPECT_EQ(listener.heard[own(1)], c.without) << c.event;
            EXPECT_EQ(listener.heard[enemy(0)], c.without) << c.event;
        }
    }
    data->isMyTurn = true;
}

TEST_F(BoardTest, AFurtherTurnKeepsTheStage) {
    begin();
    battle->colourSurgeFired[2] = true;
    battle->changeRightStart(nullptr);
    battle->isTurnPass = false;
    seconds(0.3);
    EXPECT_EQ(battle->gameStage, BattleStage::OwnAction);
    EXPECT_FALSE(battle->isActionOver || battle->isInputLocked || battle->colourSurgeFired[2]);
    EXPECT_EQ(data->roundCount, 1);

    AI::getInstance()->aiType = 1;  // the first scripted opponent never gets his turn
    battle->changeRightStart(nullptr);
    seconds(0.5);
    EXPECT_EQ(battle->gameStage, BattleStage::OwnAction);
}

// Skills wait for the first surge of a turn: the enemy's doesn't use up the player's.
TEST_F(BoardTest, EachTurnHasItsFirstSurge) {
    begin();
    for (int next : {BattleStage::EnemyAction, BattleStage::OwnAction}) {
        battle->colourSurgeFired.fill(true);
        battle->changeRightStart(nullptr);
        awaitStage(next);
        EXPECT_FALSE(battle->colourSurgeFired[GemColour::Blue]) << next;
    }
}

// A death that is shown at the wrong moment may ask for the turn's start early; it comes once all the same.
TEST_F(BoardTest, ATurnStartsOnce) {
    begin();
    battle->changeRightStart(nullptr);
    awaitStage(BattleStage::EnemyStart);
    battle->DisplayTurn(nullptr);
    EXPECT_EQ(data->roundCount, 2);
    awaitStage(BattleStage::EnemyAction);
    EXPECT_EQ(data->roundCount, 2);
    awaitStage(BattleStage::OwnStart);
    battle->DisplayTurn(nullptr);
    awaitStage(BattleStage::OwnAction);
    EXPECT_EQ(data->roundCount, 3);

    // The last death can be one that decided the fight.
    data->isMyTurn = battle->isFightActive = false;
    battle->DisplayTurn(nullptr);
    EXPECT_EQ(data->roundCount, 3);
}

TEST_F(BoardTest, StatusesWorkWhenTheirSideBegins) {
    begin();
    auto add = [](CardSprite* card, int type, int relieveChance) {
        auto* status = new Debuff(type);
        status->triggerChance = 100;
        status->relieveChance = relieveChance;
        status->initDeBuffStage(card);
        card->addDebuff(status);
        return status;
    };
    own(0)->poison_defense = 30;
    Debuff* poison = add(own(0), Status::Poison, 0);
    add(own(1), Status::Frozen, 101);
    add(own(1), Status::Cirrus, 101);
    add(own(2), Status::Dizzy, 101)->noRelieve = 1;
    add(enemy(0), Status::Firing, 0);
    battle->turnOver();
    EXPECT_EQ(own(0)->currentHp, 19);
    EXPECT_EQ(poison->relieveChance, 40);  // from the next turn on
    EXPECT_TRUE(own(1)->debuffArray.empty() && own(1)->isCanAttack && !own(1)->isWrap);
    EXPECT_FALSE(own(2)->debuffArray.empty() || own(2)->isNotStun);
    EXPECT_EQ(enemy(0)->currentArror, 5);
    data->isMyTurn = false;
    battle->turnOver();
    EXPECT_EQ(enemy(0)->currentArror, 3);
    EXPECT_EQ(own(0)->currentHp, 19);
    data->isMyTurn = true;
}

// Until nothing can be exchanged any more: the gems change places, and a move is there again.
TEST_F(BoardTest, AShuffleKeepsTheGemsAndGivesAMove) {
    begin();
    auto colours = [this] {
        std::array<int, 7> counts{};
        for (int cell = 0; cell < board::cells; ++cell)
            ++counts[static_cast<size_t>(battle->sushiMatrix[cell]->getImgIndex())];
        return counts;
    };
    for (int i = 0; i < 100; ++i) {
        lay({});
        gem(7, 5)->setImgIndex(5);
        gem(6, 6)->setImgIndex(3);  // the only move is gone
        const auto before = colours();
        ASSERT_TRUE(battle->checkTableISOverLink());
        EXPECT_EQ(colours(), before);
        board::Colours after{};
        for (size_t cell = 0; cell < after.size(); ++cell) {
            after[cell] = battle->sushiMatrix[cell]->getImgIndex();
            ASSERT_EQ(battle->sushiMatrix[cell]->getCellIndex(), static_cast<int>(cell));
            ASSERT_FALSE(board::matchAt(after, static_cast<int>(cell)) && cell == 63);
        }
        ASSERT_TRUE(board::hasMove(after));
        for (int cell = 0; cell < board::cells; ++cell) ASSERT_FALSE(board::matchAt(after, cell));
        EXPECT_FALSE(PlayLayer::m_isTouchEnable);
        seconds(0.6);
        for (int cell = 0; cell < board::cells; ++cell) {
            ASSERT_EQ(battle->sushiMatrix[cell]->getPosition(), battle->positionOfItem(cell / 8, cell % 8));
        }
        seconds(0.4);
    }
    EXPECT_EQ(battle->gameStage, BattleStage::OwnAction);

    // Nobody has to ask for it: a skill may have taken the last move away.
    lay({});
    gem(7, 5)->setImgIndex(5);
    gem(6, 6)->setImgIndex(3);
    seconds(1.5);
    AI::getInstance()->createTwoConnectArray(battle->sushiMatrix);
    EXPECT_FALSE(AI::getInstance()->selectWays.empty());
}

// The two looks at a board that only see whether equal gems lie close.
TEST_F(BoardTest, CloseGemsAreSeen) {
    struct Case {
        const char* what;
        std::vector<std::array<int, 2>> ones;
        bool inLine, linked;
    };
    const Case cases[] = {
        {"none", {}, false, false},
        {"two and one with a gap", {{0, 0}, {0, 1}, {0, 3}}, true, false},
        {"the same over the edge", {{0, 6}, {0, 7}, {1, 1}}, false, false},
        {"a corner", {{3, 3}, {3, 4}, {4, 3}}, false, false},
        {"a diagonal", {{3, 3}, {4, 4}, {5, 5}}, false, true},
    };
    begin();
    for (const Case& c : cases) {
        for (int cell = 0; cell < board::cells; ++cell)
            battle->boardColours[static_cast<size_t>(cell)] = 10 + cell;
        for (auto [row, col] : c.ones) battle->boardColours[static_cast<size_t>(board::cellAt(row, col))] = 1;
        EXPECT_EQ(battle->IntervalJudgement(), c.inLine) << c.what;
        EXPECT_EQ(battle->LineJudgement(), c.linked) << c.what;
    }
}

}  // namespace
