#include <functional>
#include <set>

#include "BoardFixture.h"
#include "CoreFight/AI.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Ear.h"
#include "NetWork/HelperPVP.h"
#include "NetWork/NetworkManager.h"
#include "Tools/AudioManager.h"
#include "Tools/ParseData.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Text.h"

namespace {

TEST_F(BoardTest, DragsExchangeGemsThatMakeARun) {
    struct Case {
        const char* what;
        std::array<int, 4> way;  // row and column, from and to
        std::function<void()> before;
        bool moves;
    };
    const Case cases[] = {
        {"down into the run", {1, 2, 0, 2}, [] {}, true},
        {"up: the neighbour makes it", {0, 2, 1, 2}, [] {}, true},
        {"a flick, far beyond the neighbour", {0, 2, 5, 2}, [] {}, true},
        {"without a run", {0, 0, 1, 0}, [] {}, false},
        {"off the board", {0, 2, -1, 2}, [] {}, false},
        {"across a corner", {1, 1, 0, 2}, [] {}, false},
        {"a dark gem", {1, 2, 0, 2}, [this] { gem(1, 2)->isLock = true; }, false},
        {"after the move was made", {1, 2, 0, 2}, [this] { battle->isInputLocked = true; }, false},
        {"after a move that has set off a skill",
         {1, 2, 0, 2},
         [this] {
             battle->changeRightStart(nullptr);
             battle->refreshUIAndRemove(nullptr);
         },
         false},
        {"in the enemy's turn", {1, 2, 0, 2}, [this] { data->isMyTurn = false; }, false},
    };
    begin();
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        tickByHand();
        lay({"..1.....", "11......"});
        PlayLayer::m_isTouchEnable = true;
        c.before();
        const auto [row, col, toRow, toCol] = c.way;
        const std::string rows = this->row(0) + this->row(1);
        drag(row, col, toRow, toCol);
        EXPECT_EQ(this->row(0) + this->row(1) != rows, c.moves);
        EXPECT_EQ(PlayLayer::ISLockSkill, c.moves);

        seconds(0.3);  // there, and back again
        for (int cell = 0; cell < board::cells; ++cell) {
            ASSERT_EQ(battle->sushiMatrix[cell]->getPosition(), battle->positionOfItem(cell / 8, cell % 8));
        }
        data->isMyTurn = true;
        battle->isInputLocked = PlayLayer::ISLockSkill = false;
        battle->rechangeRight();
    }
    battle->gameStage = 0;  // nothing has begun
    Touch touch(0, {400, 100});
    EXPECT_FALSE(battle->onTouchBegan(&touch, nullptr));
}

// Who rests a second finger on the board still moves what the last one has touched.
TEST_F(BoardTest, FingersDoNotDragEachOthersGems) {
    begin();
    tickByHand();
    lay({"..1.....", "11......"});
    PlayLayer::m_isTouchEnable = true;
    auto touch = [this](int finger, TouchPhase phase, int row, int col) {
        Input::touch(finger, phase, battle->positionOfItem(row, col) + battle->boardOffset);
        seconds(1.0 / 60);
    };
    touch(0, TouchPhase::Began, 0, 2);
    touch(1, TouchPhase::Began, 1, 2);
    touch(0, TouchPhase::Moved, 0, 2);
    EXPECT_EQ(row(0)[2], '2');
    touch(0, TouchPhase::Cancelled, 0, 2);
    touch(1, TouchPhase::Moved, 0, 2);
    EXPECT_EQ(row(0)[2], '1');

    seconds(0.2);
    battle->isInputLocked = false;
    PlayLayer::m_isTouchEnable = true;
    battle->rechangeRight();
    lay({"..1.....", "11......"});
    touch(0, TouchPhase::Began, 1, 2);
    touch(0, TouchPhase::Cancelled, 1, 2);  // a call comes in
    EXPECT_FALSE(battle->pickSushi);
}

// A finger that has tried one side may go on to another, where the board ends.
TEST_F(BoardTest, ADragOffTheBoardMovesNothing) {
    begin();
    tickByHand();
    lay({});
    auto touch = [this](TouchPhase phase, int col) {
        PlayLayer::m_isTouchEnable = true;
        Input::touch(0, phase, battle->positionOfItem(0, col) + battle->boardOffset);
        seconds(1.0 / 60);
    };
    touch(TouchPhase::Began, 0);
    touch(TouchPhase::Moved, 1);
    EXPECT_TRUE(gem(0, 0)->isBusy());
    seconds(0.3);
    touch(TouchPhase::Moved, -1);
    EXPECT_FALSE(gem(0, 0)->isBusy());
}

// The other side's swap is shown by two rings, and slowly.
TEST_F(BoardTest, TheEnemysSwapIsShown) {
    for (const char* ending : {"json", "atlas"}) {
        write(std::string("SpineAnime/interface_Circle.") + ending,
              *ending == 'j' ? R"({"parts": [{"name": "all"}], "animations": {"animation": {"length": 30}}})"
                             : R"({"picture": "transparent.png"})");
    }
    begin();
    tickByHand();
    lay({"..1.....", "11......"});
    data->isMyTurn = false;
    battle->pickSushi = gem(1, 2);
    battle->targetSushi = gem(0, 2);
    battle->swapSushi(false);
    WeakPtr<SushiSprite> moving = gem(0, 2);
    ASSERT_TRUE(battle->swapCircleSource && battle->swapCircleTarget);
    EXPECT_FALSE(battle->swapCircleTarget->isVisible());
    seconds(0.2);
    EXPECT_TRUE(battle->swapCircleTarget->isVisible());
    EXPECT_EQ(moving->getPosition(), battle->positionOfItem(1, 2));
    seconds(0.3);
    EXPECT_EQ(moving->getPosition(), battle->positionOfItem(0, 2));
    seconds(0.4);
    EXPECT_FALSE(battle->swapCircleSource || battle->swapCircleTarget);
    data->isMyTurn = true;
}

// As it is seen: the other side's after a moment.
TEST_F(BoardTest, SwapsAreHeard) {
    const std::string passing = "battle_card_float.mp3";
    write("Music/" + passing, silentSecond());
    begin();
    tickByHand();
    auto swap = [&](int row, int col, int toRow, int toCol, bool isOwn) {
        lay({"..1.....", "11......"});
        seconds(1.1);
        EXPECT_EQ(heard(passing), 0);
        data->isMyTurn = isOwn;
        battle->pickSushi = gem(row, col);
        battle->targetSushi = gem(toRow, toCol);
        battle->swapSushi(false);
        seconds(0.1);
    };
    swap(1, 2, 0, 2, true);
    EXPECT_EQ(heard(passing), 1);
    swap(0, 0, 1, 0, true);
    EXPECT_EQ(heard(passing), 1) << "the gems go back";
    swap(1, 2, 0, 2, false);
    EXPECT_EQ(heard(passing), 0);
    seconds(0.3);
    EXPECT_EQ(heard(passing), 1);
    data->isMyTurn = true;
}

TEST_F(BoardTest, IdlePlayersGetAHint) {
    begin();
    lay({});
    auto hinted = [this] {
        int count = 0;
        for (int cell = 0; cell < board::cells; ++cell)
            count += battle->sushiMatrix[cell]->getChildren().empty() ? 0 : 1;
        return count;
    };
    AudioManager::getInstance()->setAudioTipsState(true);
    drag(0, 0, 0, 0);
    seconds(2.9);
    EXPECT_EQ(hinted(), 0);
    seconds(0.6);
    EXPECT_EQ(hinted(), 2);
    EXPECT_TRUE(PlayLayer::m_isTouchEnable);  // a gem that beats does not keep the board busy
    drag(0, 0, 0, 0);
    EXPECT_EQ(hinted(), 0);

    // A skill may clear the very gem that the hint shows.
    seconds(3.5);
    ASSERT_TRUE(battle->tipWay);
    battle->tipWay->fromSushi->setIsNeedRemove(true);
    battle->refreshUIAndRemove(nullptr);
    seconds(1.5);
    for (int cell = 0; cell < board::cells; ++cell) ASSERT_TRUE(battle->sushiMatrix[cell]) << cell;
    seconds(5);
    EXPECT_EQ(hinted(), 2);
    battle->skillstart(nullptr, own(0));
    EXPECT_EQ(hinted(), 0);
    AudioManager::getInstance()->setAudioTipsState(false);
    seconds(5);
    EXPECT_EQ(hinted(), 0);
}

// How each kind of opponent chooses: from a board, from the energy that cards lack, from who may cast. There
// is always a run of three of colour 0 besides. Cards 0, 1 and 2 take the colours 0, 1 and 2.
TEST_F(BoardTest, OpponentsChooseByTheirKind) {
    using Energy = std::array<int, 3>;
    using Rows = std::vector<const char*>;
    const Rows plain, one{"11.1...."}, attack{"66.6...."}, five{"..1.....", "11.1...."};
    struct Case {
        const char* what;
        int type;
        Rows rows;
        Energy enemy, own;
        const char* chosen;  // colour and gems
    };
    const Case cases[] = {
        {"the first scripted one never moves", 1, one, {}, {}, "nothing"},
        {"a colour that fills a card of its own", 4, one, {8, 0, 0}, {}, "0 3"},
        {"else one that would fill a card of the player", 4, one, {7, 0, 0}, {9, 0, 0}, "0 3"},
        {"else the first colour that it takes", 4, one, {}, {}, "1 3"},
        {"who can cast does", 4, one, {0, 0, 10}, {}, "nothing"},
        {"attack gems are spared", 2, attack, {}, {}, "0 3"},
        {"or loved", 3, attack, {}, {}, "6 3"},
        {"also before casting", 3, attack, {10, 0, 0}, {}, "6 3"},
        {"five gems come before casting", 2, five, {10, 0, 0}, {}, "1 5"},
        {"five gems come before casting here too", 3, five, {10, 0, 0}, {}, "1 5"},
        {"but not for the plain one", 4, five, {10, 0, 0}, {}, "nothing"},
    };
    begin();
    tickByHand();
    AI* ai = AI::getInstance();
    Army* enemies = battle->enemyMaster->army;
    data->isMyTurn = false;
    for (const Case& c : cases) {
        lay({});
        for (size_t i = 0; i < c.rows.size(); ++i) {
            for (int col = 0; col < 8; ++col) {
                const char colour = c.rows[c.rows.size() - 1 - i][col];
                if (colour != '.') gem(static_cast<int>(i), col)->setImgIndex(colour - '0');
            }
        }
        for (size_t i = 0; i < 3; ++i) {
            enemy(i)->mp = c.enemy[i];
            own(i)->mp = c.own[i];
        }
        ai->aiType = c.type;
        ai->createTwoConnectArray(battle->sushiMatrix);
        SelectWay* way = ai->createSelectWayOnce(enemies, battle->ownArmy);
        EXPECT_EQ(
            way ? std::to_string(way->getStageColor()) + " " + std::to_string(way->removeCount) : "nothing",
            c.chosen)
            << c.what;
    }
    // Who is frozen cannot cast, and swaps.
    ai->aiType = 4;
    enemy(0)->isCanSkill = false;
    EXPECT_NE(ai->createSelectWayOnce(enemies, battle->ownArmy), nullptr);
    ai->UseSkill(enemies, battle->ownArmy);
    EXPECT_EQ(told("changeright"), 1);
    enemy(0)->isCanSkill = true;
    ai->UseSkill(enemies, battle->ownArmy);
    EXPECT_EQ(told("enemy casts"), 1);
    EXPECT_EQ(enemy(0)->mp, 0);
    data->isMyTurn = true;
}

TEST_F(BoardTest, TheComputerMovesOnceAndOnABoardAtRest) {
    begin();
    lay({});
    data->isMyTurn = false;
    battle->gameStage = BattleStage::EnemyAction;
    battle->AILogic(nullptr);
    seconds(0.6);
    battle->AILogic(nullptr);  // asked again, he thinks no longer
    gem(0, 0)->runAction(wait(1));
    battle->isAnimating = true;
    seconds(0.8);
    EXPECT_FALSE(battle->isActionOver);
    seconds(0.5);
    EXPECT_TRUE(battle->isActionOver);

    awaitStage(BattleStage::EnemyAction);
    battle->AILogic(nullptr);
    battle->isFightActive = false;
    seconds(1.5);
    EXPECT_FALSE(battle->isActionOver || battle->moveDueIn);
}

TEST_F(BoardTest, SkillsForFriendsFallOnFriends) {
    struct Row {
        int logic;
        std::vector<int> select;
        int pick;
    };
    struct Case {
        const char* what;
        std::vector<Row> rows;
        bool ofItsSide;
    };
    const Row raisesItself{Logic::Raise, {0, 2}, 0}, raisesAll{Logic::Raise, {0, 0}, 0},
        shieldsFriend{Logic::AddStatus, {0, 1}, 1}, freezesEnemy{Logic::AddStatus, {1, 1}, 1},
        hurtsEnemy{Logic::Damage, {1, 1}, 1}, healsAnybody{Logic::Heal, {2, 1}, 1},
        hurtsAnybody{Logic::Damage, {2, 1}, 1};
    const Case cases[] = {
        {"a shield for a friend", {shieldsFriend}, true},
        {"and strength for itself", {shieldsFriend, raisesItself}, true},
        {"ice for an enemy", {freezesEnemy}, false},
        {"strength for itself, then a blow", {raisesItself, hurtsEnemy}, false},
        {"strength for all, then a blow", {raisesAll, hurtsEnemy}, false},
        {"ice, then strength for itself", {freezesEnemy, raisesItself}, false},
        {"life for anybody", {healsAnybody}, true},
        {"a blow for anybody", {hurtsAnybody}, false},
    };
    begin();
    auto* skills = SkillManage::getInstance();
    skills->haveCardSprite = enemy(1);
    skills->SynSkillArray(true);
    for (const Case& c : cases) {
        for (size_t i = 0; i < skills->skillArray.size(); ++i) {
            Skill* slot = skills->skillArray[i];
            slot->isActive = i < c.rows.size();
            if (!slot->isActive) continue;
            slot->logicStage = c.rows[i].logic;
            slot->selectParameter = c.rows[i].select;
            slot->dothing = c.rows[i].pick;
        }
        for (int again = 0; again < 10; ++again) {
            AI::getInstance()->UseGainSkillLogic(battle->ownArmy, battle->enemyMaster->army);
            ASSERT_TRUE(skills->twoclickCardSprite) << c.what;
            EXPECT_EQ(!skills->twoclickCardSprite->isOnOwnSide(), c.ofItsSide) << c.what;
        }
    }
    skills->skillArray.front()->selectParameter = {0, 1, -1, -1, -1, -1, -1, -1, 0};  // not the caster
    for (int again = 0; again < 30; ++again) {
        AI::getInstance()->UseGainSkillLogic(battle->ownArmy, battle->enemyMaster->army);
        EXPECT_NE(skills->twoclickCardSprite.get(), enemy(1)) << "the cast would be lost";
    }
    for (CardSprite* card : battle->enemyMaster->army->cards) card->isLive = card == enemy(1);
    skills->skillArray.front()->logicStage = Logic::Heal;
    skills->skillArray.front()->selectParameter = {2, 1, -1, -1, -1, -1, -1, -1, 0};
    AI::getInstance()->UseGainSkillLogic(battle->ownArmy, battle->enemyMaster->army);
    EXPECT_TRUE(skills->twoclickCardSprite) << "his last friend is gone, and the cast waits for ever";
}

// So does the move that the computer makes when his time is over.
TEST_F(BoardTest, TheHintHelpsThePlayer) {
    begin();
    lay({});
    // One swap would charge his last card; any of the others would only do for the enemy.
    for (size_t i = 0; i < 3; ++i) {
        own(i)->type = {5};
        enemy(i)->type = {0};
    }
    gem(0, 0)->setImgIndex(5);
    gem(0, 1)->setImgIndex(5);  // a third one lies above their end; four in a row would suit either side
    AudioManager::getInstance()->setAudioTipsState(true);
    seconds(3.5);
    ASSERT_TRUE(battle->tipWay);
    EXPECT_EQ(battle->tipWay->getStageColor(), 5);
    battle->aicallback(nullptr);
    EXPECT_EQ(battle->pickSushi->getImgIndex(), 5);
}

// A gem of the colour that the skill makes, or one of attack, would be wasted.
TEST_F(BoardTest, TheComputerPicksAGemThatAPlayerCouldPick) {
    constexpr int made = 4;
    begin();
    auto* skills = SkillManage::getInstance();
    Skill* slot = skills->skillArray.front();
    slot->isActive = true;
    slot->logicStage = Logic::Recolour;
    slot->selectParameter = {0};
    slot->LogicP = {7, made, 0, -1};
    slot->dothing = 1;
    skills->SynSkillArray(true);
    std::set<int> colours;
    for (int again = 0; again < 200; ++again) {
        AI::getInstance()->UseGainSkillLogic(battle->ownArmy, battle->enemyMaster->army);
        ASSERT_TRUE(skills->twoclickSushiSprite);
        colours.insert(skills->twoclickSushiSprite->getImgIndex());
    }
    EXPECT_EQ(colours, (std::set{0, 1, 2, 3, 5}));
}

// --- The clock of a duel

class DuelTest : public BoardTest {
protected:
    DuelTest() {
        data->isPvpAiFight = true;
        data->fightType = FightType::Ladder;
        data->pvpMaxRound = 50;
    }
};

TEST_F(DuelTest, TheComputerMovesForWhoLetsHisTimeRunOut) {
    begin();
    lay({});
    const int round = data->roundCount;
    seconds(29);
    EXPECT_EQ(battle->gameStage, BattleStage::OwnAction);
    seconds(5);
    EXPECT_NE(battle->gameStage, BattleStage::OwnAction);
    awaitStage(BattleStage::EnemyAction);
    EXPECT_EQ(data->roundCount, round + 1);

    // The enemy's clock stands still at the end.
    data->isMyTurn = false;
    battle->pvpClock = 1;
    for (int i = 0; i < 3; ++i) battle->updateTimer(1);
    EXPECT_EQ(battle->pvpClock, 0);
}

// A skill cast in the last moment is his move: the computer makes no second one.
TEST_F(DuelTest, WhoActsInTheLastMomentActsOnce) {
    begin();
    tickByHand();
    lay({"..1.....", "11......"});
    tick();
    const std::string before = row(0) + row(1) + row(6) + row(7);
    battle->AILogic(nullptr);
    for (int i = 0; i < 4; ++i) tick();
    battle->changeRightStart(nullptr);
    tick();
    EXPECT_EQ(battle->gameStage, BattleStage::OwnEnd);
    EXPECT_EQ(row(0) + row(1) + row(6) + row(7), before);
}

TEST_F(DuelTest, TheClockShowsWhenItGetsLate) {
    struct Case {
        int seconds;
        bool isShown, isRed;
    };
    begin();
    tickByHand();
    battle->DisplayMytime(nullptr);
    for (const Case& c :
         {Case{16, false, false}, {15, true, false}, {6, true, false}, {5, true, true}, {1, true, true}}) {
        battle->pvpClock = c.seconds;
        battle->updateTimer(1);
        EXPECT_EQ(battle->myTimeNode->isVisible(), c.isShown) << c.seconds;
        EXPECT_FALSE(battle->enemyTimeNode->isVisible());
        EXPECT_EQ(battle->myTimeText->getString(), std::to_string(c.seconds));
        EXPECT_EQ(battle->myTimeText->getTextColor().g == 0, c.isRed) << c.seconds;
    }
}

TEST_F(DuelTest, ASkillThatStillWaitsForItsPickIsTakenBack) {
    begin();
    lay({});
    auto* skills = SkillManage::getInstance();
    own(1)->mp = own(1)->f_maxmp + 4;  // a gift, which the other device of a duel knows of
    skills->beginQueue(own(1), {});
    EXPECT_EQ(own(1)->mp, 0);
    skills->skillArray.front()->isOpenTwoclickCardSprite = true;
    battle->pvpClock = 1;
    battle->updateTimer(1);
    EXPECT_EQ(own(1)->mp, own(1)->f_maxmp + 4);
    EXPECT_TRUE(skills->isIdle);
    seconds(1.5);
    EXPECT_TRUE(battle->isActionOver || battle->gameStage != BattleStage::OwnAction);
}

TEST_F(DuelTest, FallenEnemiesLeaveTokensOfTheirCity) {
    begin();
    kill(enemy(0));
    seconds(0.6);
    EXPECT_EQ(data->ladderCityJeton, 0);  // the player has no capital
    data->capitalCity = "1";
    kill(enemy(0));
    kill(own(0));
    seconds(0.6);
    EXPECT_EQ(data->ladderCityJeton, 1);

    data->pvpMaxRound = data->roundCount;
    battle->EnemyTurnAtcion();
    battle->MyTurnAtcion();
    const std::string& report = ParseData::getInstance()->requestText;
    EXPECT_NE(report.find("\"get_city_jeton\":1"), std::string::npos) << "also of a duel that lasts too long";
    NetworkManager::getInstance()->forgetRequests();
}

TEST_F(DuelTest, TheOpeningMoveEarnsNoFurtherTurn) {
    begin();
    data->isMyTurn = true;
    HelperPVP::getInstance()->m_isFirstAction = true;
    battle->changeRightStart(nullptr);
    battle->isTurnPass = false;
    seconds(0.3);
    EXPECT_NE(battle->gameStage, BattleStage::OwnAction);
    EXPECT_FALSE(HelperPVP::getInstance()->m_isFirstAction);
}

}  // namespace
