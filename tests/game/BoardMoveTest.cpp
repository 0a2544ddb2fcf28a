/*
 * Covers how a move comes about, from a finger, from the computer or from a clock that runs out.
 * Tests of the player's input send touches through the engine, while others set the two gems and
 * call `swapSushi` directly. Hints, the computer's choices and duels each have a fixture that adds
 * its own settings to the shared battle. Many tests take over the ticks so that matches stay on
 * the board and can be inspected. Tests of turns, delays and hints let the battle tick by itself,
 * so their waiting times matter.
 */
#include <functional>
#include <set>

#include "BoardFixture.h"
#include "CoreFight/AI.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/SkillManage.h"
#include "NetWork/HelperPVP.h"
#include "NetWork/NetworkManager.h"
#include "Sounds.h"
#include "Tools/AudioManager.h"
#include "Tools/ParseData.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Text.h"

// Moves of the player and of the computer, hints, and the clock of a duel.

namespace {

class BoardMoveTest : public BoardTest {
protected:
    // Turns a cell into a point on the screen and runs one frame, so that the event has been
    // handled on return. The cell may lie outside the board: column -1 is a point to the left of
    // it.
    void touch(int finger, TouchPhase phase, int row, int col) {
        Input::touch(finger, phase, battle->positionOfItem(row, col) + battle->boardOffset);
        playFor(1.0 / 60);
    }
    // Starts a swap without a touch, so it also works in the enemy's turn.
    void swapGems(int row, int col, int toRow, int toCol) {
        battle->pickSushi = gem(row, col);
        battle->targetSushi = gem(toRow, toCol);
        constexpr bool isRemoteMove = false;
        battle->swapSushi(isRemoteMove);
    }
};

TEST_F(BoardMoveTest, DraggingSwapsGemsThatMakeAMatch) {
    struct Case {
        const char* what;
        std::array<int, 4> drag;  // from this row and column to that row and column
        bool swaps;
        std::function<void()> prepare = [] {};
    };
    // Moves the red gem from row 1 into the gap in row 0, where it completes three red gems. The
    // drag to (5, 2) below has the same effect, because a gem changes places just with its
    // neighbour.
    constexpr std::array<int, 4> down{1, 2, 0, 2};
    const Case cases[] = {
        {"a gem into the gap", down, true},
        {"the gem in the gap out of it", {0, 2, 1, 2}, true},
        {"far past the neighbour", {0, 2, 5, 2}, true},
        {"gems that make no match", {0, 0, 1, 0}, false},
        {"off the board", {0, 2, -1, 2}, false},
        {"diagonally", {1, 1, 0, 2}, false},
        {"a locked gem", down, false, [this] { gem(1, 2)->isLock = true; }},
        {"after the player has moved", down, false, [this] { battle->isInputLocked = true; }},
        {"after a move that has set off a skill", down, false,
         [this] {
             battle->changeRightStart(nullptr);
             battle->refreshUIAndRemove(nullptr);
         }},
        {"in the enemy's turn", down, false, [this] { data->isMyTurn = false; }},
    };
    begin();
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        tickByHand();
        setBoardWithMove();
        // Cases share the battle, and an earlier swap may have blocked touches. A refusal must
        // come from the case's own `prepare`.
        PlayLayer::m_isTouchEnable = true;
        c.prepare();
        const std::string before = row(0) + row(1);
        const auto [row, col, toRow, toCol] = c.drag;
        drag(row, col, toRow, toCol);
        // The structured binding above hides the method `row` behind a number, so `this->` is
        // needed.
        const std::string after = this->row(0) + this->row(1);
        EXPECT_EQ(after != before, c.swaps);
        EXPECT_EQ(PlayLayer::ISLockSkill, c.swaps);

        // No tick runs during this wait, so the match of a successful swap stays uncleared and
        // each cell still has a gem to compare.
        playFor(0.3);  // gems that make no match move back
        for (int cell = 0; cell < board::cells; ++cell) {
            ASSERT_EQ(battle->sushiMatrix[cell]->getPosition(), battle->positionOfItem(cell / 8, cell % 8));
        }
        // Undoes what a swap or a `prepare` has changed, or the next case would be refused for the
        // wrong reason.
        data->isMyTurn = true;
        battle->isInputLocked = false;
        PlayLayer::ISLockSkill = false;
        battle->rechangeRight();
    }

    constexpr int beforeTheFirstStage = 0;
    battle->gameStage = beforeTheFirstStage;
    Touch touch(0, {400, 100});
    EXPECT_FALSE(battle->onTouchBegan(&touch, nullptr));
}

TEST_F(BoardMoveTest, OnlyTheLastFingerMovesItsGem) {
    begin();
    tickByHand();
    setBoardWithMove();
    PlayLayer::m_isTouchEnable = true;
    // The second finger takes over the drag. A later move of the first one must not affect the new
    // gem, and its cancellation must not release that gem. The second finger can therefore still
    // bring the red gem down.
    constexpr int first = 0, second = 1;
    touch(first, TouchPhase::Began, 0, 2);
    touch(second, TouchPhase::Began, 1, 2);
    touch(first, TouchPhase::Moved, 0, 2);
    EXPECT_EQ(row(0)[2], '2') << "The first finger does not move the gem of the second one.";
    touch(first, TouchPhase::Cancelled, 0, 2);
    touch(second, TouchPhase::Moved, 0, 2);
    EXPECT_EQ(row(0)[2], '1');
}

TEST_F(BoardMoveTest, ATouchFromTheEnemysTurnDragsNoGem) {
    begin();
    tickByHand();
    setBoardWithMove();
    PlayLayer::m_isTouchEnable = true;
    constexpr int finger = 0;
    touch(finger, TouchPhase::Began, 1, 2);
    touch(finger, TouchPhase::Ended, 1, 2);
    data->isMyTurn = false;
    // This touch must not be accepted. If the battle still remembered the gem (1, 2) from the
    // earlier touch, the move to (0, 2) would swap it down and make a match.
    touch(finger, TouchPhase::Began, 0, 1);
    data->isMyTurn = true;
    touch(finger, TouchPhase::Moved, 0, 2);
    EXPECT_EQ(row(0)[2], '2') << "the gem of the earlier touch stays in place";
}

// The player may swipe while "Your turn" is still shown.
TEST_F(BoardMoveTest, AnEarlySwipeCountsWhenThePlayerCanAct) {
    constexpr int first = 0, second = 1;
    // Each event happens between the swipe and the moment when the player may act. The swipe is
    // kept until then, and the first four events drop it. The last one keeps it: the first
    // direction, down, counts even if the finger goes on to (1, 3).
    const struct {
        const char* what;
        std::function<void()> happens;
        bool swaps = false;
    } cases[] = {
        {"another finger touches the screen",
         [this] {
             Input::touch(second, TouchPhase::Began, {5, 5});
             Input::touch(second, TouchPhase::Ended, {5, 5});
         }},
        {"a call comes in", [this] { touch(first, TouchPhase::Cancelled, 0, 2); }},
        {"the gem moves to another cell",
         [this] {
             // Swapping the pointers is not enough. Each gem also stores its cell and has a
             // position, and both must follow, or the board would contradict itself.
             std::swap(battle->sushiMatrix[board::cellAt(1, 2)], battle->sushiMatrix[board::cellAt(5, 2)]);
             for (int row : {1, 5}) {
                 gem(row, 2)->SetSushiSpriteCell(board::cellAt(row, 2));
                 gem(row, 2)->setPosition(battle->positionOfItem(row, 2));
             }
         }},
        {"the turn ends", [this] { battle->endTurn(); }},
        {"the finger moves on", [this] { touch(first, TouchPhase::Moved, 1, 3); }, true},
    };
    begin();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        setBoardWithMove();
        // Starts the player's turn again. Half a second later, its announcement is still shown, so
        // the swipe below comes too early to be carried out at once.
        battle->changeGameStage(numberAsObject(BattleStage::OwnStart));
        playFor(0.5);
        const std::string before = row(0);
        touch(first, TouchPhase::Began, 1, 2);
        touch(first, TouchPhase::Moved, 0, 2);
        c.happens();
        touch(first, TouchPhase::Ended, 0, 2);
        EXPECT_EQ(row(0), before);
        awaitStage(BattleStage::OwnAction);
        EXPECT_EQ(battle->isActionOver, c.swaps);
        EXPECT_EQ(row(0)[2] == '1', c.swaps);
    }
}

// For example, because of an incoming call.
TEST_F(BoardMoveTest, ACancelledTouchReleasesItsGem) {
    begin();
    tickByHand();
    setBoardWithMove();
    PlayLayer::m_isTouchEnable = true;
    touch(0, TouchPhase::Began, 1, 2);
    EXPECT_TRUE(battle->pickSushi);
    touch(0, TouchPhase::Cancelled, 1, 2);
    EXPECT_FALSE(battle->pickSushi);
}

TEST_F(BoardMoveTest, DraggingBackOffTheBoardSwapsNothing) {
    begin();
    tickByHand();
    setBoard({});
    PlayLayer::m_isTouchEnable = true;
    touch(0, TouchPhase::Began, 0, 0);
    // Set again before each move of the finger, so that a refusal cannot come from a board that is
    // still blocked.
    PlayLayer::m_isTouchEnable = true;
    touch(0, TouchPhase::Moved, 0, 1);
    EXPECT_TRUE(gem(0, 0)->isBusy()) << "The gems make no match, so they move and come back.";
    playFor(0.3);
    PlayLayer::m_isTouchEnable = true;
    touch(0, TouchPhase::Moved, 0, -1);
    EXPECT_FALSE(gem(0, 0)->isBusy());
}

TEST_F(BoardMoveTest, TwoRingsMarkTheEnemysSwap) {
    // The animation lasts 30 seconds, far longer than the test. If the rings are gone after 0.9
    // seconds, the battle has removed them and not the end of the animation.
    write("SpineAnime/interface_Circle.json",
          R"({"parts": [{"name": "all"}], "animations": {"animation": {"length": 30}}})");
    write("SpineAnime/interface_Circle.atlas", R"({"picture": "transparent.png"})");
    begin();
    tickByHand();
    setBoardWithMove();
    data->isMyTurn = false;
    swapGems(1, 2, 0, 2);
    // The gem is already in its new cell of `sushiMatrix`, although its picture still stands at
    // (1, 2). The board changes at once, and the picture follows between 0.2 and 0.5 seconds
    // later.
    const WeakPtr<SushiSprite> moving = gem(0, 2);
    ASSERT_TRUE(battle->swapCircleSource);
    ASSERT_TRUE(battle->swapCircleTarget);
    EXPECT_FALSE(battle->swapCircleTarget->isVisible());
    playFor(0.2);
    EXPECT_TRUE(battle->swapCircleTarget->isVisible());
    EXPECT_EQ(moving->getPosition(), battle->positionOfItem(1, 2)) << "The gem starts to move later.";
    playFor(0.3);
    EXPECT_EQ(moving->getPosition(), battle->positionOfItem(0, 2));
    playFor(0.4);
    EXPECT_FALSE(battle->swapCircleSource);
    EXPECT_FALSE(battle->swapCircleTarget);
}

TEST_F(BoardMoveTest, SwapsPlayASoundWhenTheGemsMove) {
    const std::string sound = "battle_card_float.mp3";
    write("Music/" + sound, silentSecond());
    begin();
    tickByHand();
    // The sound file lasts one second, so 1.1 seconds of waiting end the last sound. Otherwise,
    // `heard` would still count it in the next part.
    auto prepare = [&](bool isOwnTurn) {
        setBoardWithMove();
        playFor(1.1);
        EXPECT_EQ(heard(sound), 0) << "The last sound is over.";
        data->isMyTurn = isOwnTurn;
    };

    prepare(true);
    swapGems(1, 2, 0, 2);
    playFor(0.1);
    EXPECT_EQ(heard(sound), 1);

    prepare(true);
    swapGems(0, 0, 1, 0);
    playFor(0.1);
    EXPECT_EQ(heard(sound), 1) << "Gems that make no match move and come back.";

    prepare(false);
    swapGems(1, 2, 0, 2);
    playFor(0.1);
    EXPECT_EQ(heard(sound), 0) << "The enemy's gems move a moment later.";
    playFor(0.3);
    EXPECT_EQ(heard(sound), 1);
}

// --- Hints

class BoardHintTest : public BoardMoveTest {
protected:
    // `AudioManager` is shared by all tests, so the destructor switches the hints off again. Hints
    // in other tests would add lights to gems.
    BoardHintTest() { AudioManager::getInstance()->setAudioTipsState(true); }
    ~BoardHintTest() override { AudioManager::getInstance()->setAudioTipsState(false); }

    // A hint adds a light to both gems of a possible swap.
    int hintedGems() {
        int count = 0;
        for (int cell = 0; cell < board::cells; ++cell) {
            if (!battle->sushiMatrix[cell]->getChildren().empty()) ++count;
        }
        return count;
    }
    void tapAGem() { drag(0, 0, 0, 0); }
};

TEST_F(BoardHintTest, AHintAppearsAfterThreeSecondsWithoutATouch) {
    begin();
    setBoard({});
    // The tap starts the waiting time afresh. After 2.9 seconds, there is no hint yet, and after
    // 3.5 seconds, there is one. The second tap removes it without any waiting.
    tapAGem();
    playFor(2.9);
    EXPECT_EQ(hintedGems(), 0);
    playFor(0.6);
    EXPECT_EQ(hintedGems(), 2);
    EXPECT_TRUE(PlayLayer::m_isTouchEnable) << "The animation of a hint does not block the board.";
    tapAGem();
    EXPECT_EQ(hintedGems(), 0);
}

TEST_F(BoardHintTest, SkillsEndAHint) {
    begin();
    setBoard({});
    playFor(3.5);
    ASSERT_TRUE(battle->tipWay);
    // The hint still refers to this gem when it is cleared. The battle ticks by itself here, so
    // the gap must be refilled within 1.5 seconds, and a new hint must appear later.
    battle->tipWay->fromSushi->setIsNeedRemove(true);  // a skill clears the gem with the hint
    battle->refreshUIAndRemove(nullptr);
    playFor(1.5);
    for (int cell = 0; cell < board::cells; ++cell) ASSERT_TRUE(battle->sushiMatrix[cell]) << cell;

    playFor(5);
    EXPECT_EQ(hintedGems(), 2);
    battle->skillstart(nullptr, own(0));
    EXPECT_EQ(hintedGems(), 0);
}

TEST_F(BoardHintTest, PlayersCanSwitchHintsOff) {
    begin();
    setBoard({});
    AudioManager::getInstance()->setAudioTipsState(false);
    playFor(5);
    EXPECT_EQ(hintedGems(), 0);
}

// The computer uses the same move if the player's time runs out.
TEST_F(BoardHintTest, HintsChooseAMoveForThePlayersCards) {
    begin();
    setBoard({});  // with a blue move
    // The two sides want different colours. A choice made for the enemy's cards would take the
    // blue move, so a purple one proves that the player's cards count.
    for (size_t i = 0; i < 3; ++i) {
        own(i)->type = {GemColour::Purple};
        enemy(i)->type = {GemColour::Blue};
    }
    gem(0, 0)->setImgIndex(GemColour::Purple);  // a purple move: gem (1, 2) already is purple
    // Cells (0, 0) and (0, 1) are purple now. Moving gem (1, 2) down to (0, 2) completes the row.
    gem(0, 1)->setImgIndex(GemColour::Purple);
    playFor(3.5);
    ASSERT_TRUE(battle->tipWay);
    EXPECT_EQ(battle->tipWay->getStageColor(), GemColour::Purple);
    battle->aicallback(nullptr);
    EXPECT_EQ(battle->pickSushi->getImgIndex(), GemColour::Purple);
}

// --- The computer's moves

class BoardComputerTest : public BoardMoveTest {
protected:
    // Loads a skill as if the enemy's second card cast it.
    void loadSkill(const std::vector<SkillRow>& rows) {
        // The number 900 must agree with the "900_skill" below. The caster has to be set before
        // the skill is created, because the computer's choice depends on whose friends and enemies
        // the cards are. The final `release` gives back the reference from `getSkillData`.
        data->skillConfig = skillTableWith({{900, rows}});
        SkillData* skill = ParseData::getInstance()->getSkillData("900_skill");
        skills->haveCardSprite = enemy(1);
        skills->createSkill(skill);
        skills->SynSkillArray(true);
        skill->release();
    }
    // Lets the computer pick a card or a gem for this skill.
    void pick() { AI::getInstance()->UseGainSkillLogic(battle->ownArmy, battle->enemyMaster->army); }

    SkillManage* skills = SkillManage::getInstance();
};

// The three cards of each side take blue, red and green gems, and need 10 energy. Besides the moves below,
// every board has one for three blue gems.
TEST_F(BoardComputerTest, EachComputerOpponentHasItsOwnStyle) {
    using Energies = std::array<int, 3>;
    using Rows = std::vector<const char*>;
    const Rows threeRed{"11.1...."}, threeAttack{"66.6...."}, fiveRed{"..1.....", "11.1...."};
    const std::string threeBlueGems = "3 blue", threeRedGems = "3 red", fiveRedGems = "5 red",
                      threeAttackGems = "3 attack", noSwap = "none";
    struct Case {
        const char* what;
        int aiType;
        Rows rows;
        std::string choice;
        Energies computers = {}, players = {};
    };
    // A choice is the number of gems and their colour, or "none" if the computer does not swap. In
    // the second case, its blue card has 8 energy, so three blue gems bring it to 11 and fill it.
    // That beats the three red gems, which win when no card is close to full.
    const Case cases[] = {
        {"in the first scripted battle, it never moves", AiType::Patient, threeRed, noSwap},
        {"it prefers gems that fully charge one of its cards",
         AiType::Plain,
         threeRed,
         threeBlueGems,
         {8, 0, 0}},
        {"then gems that would fully charge one of the player's cards",
         AiType::Plain,
         threeRed,
         threeBlueGems,
         {7, 0, 0},
         {9, 0, 0}},
        {"then the first move that gives its cards energy", AiType::Plain, threeRed, threeRedGems},
        {"it casts if it can", AiType::Plain, threeRed, noSwap, {0, 0, 10}},
        {"it avoids attack gems", AiType::SparesAttackGems, threeAttack, threeBlueGems},
        {"it prefers attack gems", AiType::LovesAttackGems, threeAttack, threeAttackGems},
        {"it prefers attack gems to casting",
         AiType::LovesAttackGems,
         threeAttack,
         threeAttackGems,
         {10, 0, 0}},
        {"it prefers five gems to casting", AiType::SparesAttackGems, fiveRed, fiveRedGems, {10, 0, 0}},
        {"it prefers five gems to casting", AiType::LovesAttackGems, fiveRed, fiveRedGems, {10, 0, 0}},
        {"it prefers casting to five gems", AiType::Plain, fiveRed, noSwap, {10, 0, 0}},
    };
    begin();
    tickByHand();
    AI* ai = AI::getInstance();
    data->isMyTurn = false;
    for (const Case& c : cases) {
        SCOPED_TRACE("AI type " + std::to_string(c.aiType) + ": " + c.what);
        setBoard(c.rows);
        for (size_t i = 0; i < 3; ++i) {
            enemy(i)->mp = c.computers[i];
            own(i)->mp = c.players[i];
        }
        ai->aiType = c.aiType;
        // Collects the possible swaps of the present board. It must run again after each
        // `setBoard`, before `createSelectWayOnce` chooses one of them.
        ai->createTwoConnectArray(battle->sushiMatrix);
        SelectWay* swap = ai->createSelectWayOnce(battle->enemyMaster->army, battle->ownArmy);
        EXPECT_EQ(
            swap ? std::to_string(swap->removeCount) + " " + GemColour::names[swap->getStageColor()] : noSwap,
            c.choice);
    }
}

TEST_F(BoardComputerTest, TheComputerSwapsGemsIfItsChargedCardIsFrozen) {
    begin();
    tickByHand();
    setBoard({});
    AI* ai = AI::getInstance();
    Army* enemies = battle->enemyMaster->army;
    data->isMyTurn = false;
    ai->aiType = AiType::Plain;
    ai->createTwoConnectArray(battle->sushiMatrix);
    enemy(0)->mp = energyCost;

    // The card has its full energy but cannot cast. The computer must not count on it: it finds a
    // swap, and a request to cast ends the turn instead. Once the card is free again, the same
    // request casts and spends the energy.
    enemy(0)->isCanSkill = false;
    EXPECT_NE(ai->createSelectWayOnce(enemies, battle->ownArmy), nullptr);
    ai->UseSkill(enemies, battle->ownArmy);
    EXPECT_EQ(timesSent("enemy casts"), 0);
    EXPECT_EQ(timesSent("turn over"), 1);

    enemy(0)->isCanSkill = true;
    ai->UseSkill(enemies, battle->ownArmy);
    EXPECT_EQ(timesSent("enemy casts"), 1);
    EXPECT_EQ(enemy(0)->mp, 0);
}

TEST_F(BoardComputerTest, TheComputerMakesOneMoveWhenTheBoardHasSettled) {
    begin();
    setBoard({});
    data->isMyTurn = false;
    battle->gameStage = BattleStage::EnemyAction;
    battle->AILogic(nullptr);  // it moves after a second
    playFor(0.6);
    battle->AILogic(nullptr);  // a second request does not restart that time
    // The move is due one second after the first request, but this gem is busy from 0.6 to 1.6
    // seconds. So nothing has happened after 1.4 seconds, and the move is made by 1.9 seconds.
    gem(0, 0)->runAction(wait(1));
    battle->isAnimating = true;
    playFor(0.8);
    EXPECT_FALSE(battle->isActionOver) << "A gem is still moving.";
    playFor(0.5);
    EXPECT_TRUE(battle->isActionOver);

    awaitStage(BattleStage::EnemyAction);
    battle->AILogic(nullptr);
    // The request has already been made when the battle ends. It must be dropped, not just
    // delayed, so `moveDueIn` is empty afterwards.
    battle->isFightActive = false;
    playFor(1.5);
    EXPECT_FALSE(battle->isActionOver) << "It does not move after the end of the battle.";
    EXPECT_FALSE(battle->moveDueIn);
}

TEST_F(BoardComputerTest, TheComputerPicksFriendsForHelpAndEnemiesForHarm) {
    const SkillRow shieldsFriend{Logic::AddStatus, pickedFriend}, freezesEnemy{Logic::AddStatus, pickedEnemy},
        hurtsEnemy{Logic::Damage, pickedEnemy}, hurtsAnyCard{Logic::Damage, pickedCard},
        healsAnyCard{Logic::Heal, pickedCard}, raisesItself{Logic::Raise, theCaster},
        raisesFriends{Logic::Raise, everyFriend};
    struct Case {
        const char* what;
        std::vector<SkillRow> rows;
        bool picksFriend;
    };
    // Harm to a picked enemy decides, even if the skill also strengthens its caster or friends,
    // and the order of the rows does not matter. For a skill that allows any card, healing goes to
    // a friend and damage to an enemy.
    const Case cases[] = {
        {"shields a friend", {shieldsFriend}, true},
        {"shields a friend and strengthens itself", {shieldsFriend, raisesItself}, true},
        {"freezes an enemy", {freezesEnemy}, false},
        {"strengthens itself and damages an enemy", {raisesItself, hurtsEnemy}, false},
        {"strengthens all friends and damages an enemy", {raisesFriends, hurtsEnemy}, false},
        {"freezes an enemy and strengthens itself", {freezesEnemy, raisesItself}, false},
        {"heals any card", {healsAnyCard}, true},
        {"damages any card", {hurtsAnyCard}, false},
    };
    begin();
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        loadSkill(c.rows);
        for (int again = 0; again < 10; ++again) {  // picks are random
            pick();
            ASSERT_TRUE(skills->twoclickCardSprite);
            // The caster is an enemy of the player, so its friends are the cards that are not on
            // the player's side.
            EXPECT_EQ(!skills->twoclickCardSprite->isOnOwnSide(), c.picksFriend);
        }
    }
}

TEST_F(BoardComputerTest, TheComputerPicksTheCasterOnlyIfTheSkillAllowsIt) {
    begin();
    loadSkill({{Logic::AddStatus, pickedAlly}});
    for (int again = 0; again < 30; ++again) {
        pick();
        EXPECT_NE(skills->twoclickCardSprite.get(), enemy(1)) << "The caster is not an ally of itself.";
    }

    // Works on a copy, so the shared `pickedCard` stays unchanged for other tests.
    SkillTargets anyOtherCard = pickedCard;
    anyOtherCard.withoutCaster = true;
    loadSkill({{Logic::Heal, anyOtherCard}});
    // Leaves the caster as the last living card of its side. It may not pick itself, so there is
    // no friend to heal.
    for (CardSprite* card : battle->enemyMaster->army->cards) card->isLive = card == enemy(1);
    pick();
    EXPECT_TRUE(skills->twoclickCardSprite) << "Without living allies, the computer must pick an enemy. "
                                               "Otherwise, the skill would wait forever.";
}

TEST_F(BoardComputerTest, TheComputerPicksOnlyGemsThatTheSkillCanRecolour) {
    begin();
    loadSkill({{Logic::Recolour, thePickedGem, {GemGroup::AnyColour, GemColour::Yellow}}});
    std::set<int> colours;
    // Picks are random, and 200 of them make it very unlikely that an allowed colour is missed.
    // The test needs each of the five to appear at least once.
    for (int again = 0; again < 200; ++again) {
        pick();
        ASSERT_TRUE(skills->twoclickSushiSprite);
        colours.insert(skills->twoclickSushiSprite->getImgIndex());
    }
    EXPECT_EQ(colours, (std::set<int>{GemColour::Blue, GemColour::Red, GemColour::Green, GemColour::Brown,
                                      GemColour::Purple}))
        << "All colours except yellow and attack gems.";
}

// --- The clock of a duel

class BoardClockTest : public BoardMoveTest {
protected:
    // Set before `begin`, so the battle is created as a duel. With a limit of 50 rounds, the duel
    // does not end early; the test of the last round lowers the limit itself.
    BoardClockTest() {
        data->isPvpAiFight = true;
        data->fightType = FightType::Ladder;
        data->pvpMaxRound = 50;
    }
};

TEST_F(BoardClockTest, TheComputerMovesForAPlayerWhoseTimeIsUp) {
    begin();
    setBoard({});
    const int round = data->roundCount;
    playFor(29);
    EXPECT_EQ(battle->gameStage, BattleStage::OwnAction);
    playFor(5);
    EXPECT_NE(battle->gameStage, BattleStage::OwnAction);
    awaitStage(BattleStage::EnemyAction);
    EXPECT_EQ(data->roundCount, round + 1);
}

TEST_F(BoardClockTest, TheEnemysClockStopsAtZero) {
    begin();
    data->isMyTurn = false;
    battle->pvpClock = 1;
    // The first call uses up the last second. The other two must not take the clock below zero.
    for (int i = 0; i < 3; ++i) battle->updateTimer(1);
    EXPECT_EQ(battle->pvpClock, 0);
}

TEST_F(BoardClockTest, ACastInTheLastSecondPreventsTheComputersMove) {
    begin();
    tickByHand();
    setBoardWithMove();
    tick();
    // The planned move is in rows 0 and 1, and the other moves of this board are at the upper
    // right. These four rows would show a swap in either place.
    const auto rows = [this] { return row(0) + row(1) + row(6) + row(7); };
    const std::string before = rows();
    battle->AILogic(nullptr);  // the time is up, so the computer starts to think
    // Four ticks are 0.8 seconds, and the computer moves after one. The next tick reaches that
    // time, but the skill has ended the turn by then, so the pending move must lapse.
    for (int i = 0; i < 4; ++i) tick();
    battle->changeRightStart(nullptr);  // the skill ends the turn
    tick();
    EXPECT_EQ(battle->gameStage, BattleStage::OwnEnd);
    EXPECT_EQ(rows(), before);
}

TEST_F(BoardClockTest, TheClockAppearsForTheLastFifteenSecondsAndTurnsRedForTheLastFive) {
    const struct {
        int secondsLeft;
        bool isShown, isRed;
    } cases[] = {{16, false, false}, {15, true, false}, {6, true, false}, {5, true, true}, {1, true, true}};
    begin();
    tickByHand();
    battle->DisplayMytime(nullptr);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.secondsLeft);
        battle->pvpClock = c.secondsLeft;
        // The text shows the seconds from before this call, which takes one off the clock. With 5
        // seconds left, it shows a red 5. Red is recognised by a green part of zero.
        battle->updateTimer(1);
        EXPECT_EQ(battle->myTimeNode->isVisible(), c.isShown);
        EXPECT_FALSE(battle->enemyTimeNode->isVisible());
        EXPECT_EQ(battle->myTimeText->getString(), std::to_string(c.secondsLeft));
        EXPECT_EQ(battle->myTimeText->getTextColor().g == 0, c.isRed);
    }
}

TEST_F(BoardClockTest, ASkillWithoutItsPickIsCancelledWhenTheTimeIsUp) {
    // More than the card's cost on purpose: a refund of just the cost would give 10, but the card
    // must get back 14.
    constexpr int energy = energyCost + 4;  // some skills give a card more energy than it needs
    begin();
    setBoard({});
    auto* skills = SkillManage::getInstance();
    own(1)->mp = energy;
    skills->beginQueue(own(1), {});
    EXPECT_EQ(own(1)->mp, 0);
    skills->skillArray.front()->isOpenTwoclickCardSprite = true;  // waits for the player's pick
    battle->pvpClock = 1;
    battle->updateTimer(1);
    EXPECT_EQ(own(1)->mp, energy) << "The card gets all its energy back.";
    EXPECT_TRUE(skills->isIdle);
    playFor(1.5);
    // After the cancelled skill, the turn must go on without the player. Either a move has been
    // made, or the battle has already left this stage.
    EXPECT_TRUE(battle->isActionOver || battle->gameStage != BattleStage::OwnAction);
}

TEST_F(BoardClockTest, DeadEnemiesGiveTokensOfThePlayersCapital) {
    begin();
    kill(enemy(0));
    playFor(0.6);
    EXPECT_EQ(data->ladderCityJeton, 0) << "The player has no capital yet.";
    data->capitalCity = "1";
    kill(enemy(0));
    // The loss of the player's own card earns nothing, so the count is 1 and not 2.
    kill(own(0));
    playFor(0.6);
    EXPECT_EQ(data->ladderCityJeton, 1);

    // Makes the present round the last one. After the enemy's turn, the player's next turn would
    // exceed the limit, so the duel ends and sends its report with the one token.
    data->pvpMaxRound = data->roundCount;
    battle->EnemyTurnAtcion();
    battle->MyTurnAtcion();
    const std::string& report = ParseData::getInstance()->requestText;
    EXPECT_NE(report.find(R"("get_city_jeton":1)"), std::string::npos)
        << "A duel that ends after its last round gives tokens, too.";
    // `NetworkManager` outlives this test, so the report must not stay in its queue.
    NetworkManager::getInstance()->forgetRequests();
}

TEST_F(BoardClockTest, TheFirstMoveOfADuelNeverGivesAnExtraTurn) {
    begin();
    data->isMyTurn = true;
    HelperPVP::getInstance()->m_isFirstAction = true;
    battle->changeRightStart(nullptr);
    // Normally, a turn that is not passed on gives the same side another move. The first action of
    // a duel overrides this, and the flag is used up by it, so later turns follow the usual rule.
    battle->isTurnPass = false;
    playFor(0.3);
    EXPECT_NE(battle->gameStage, BattleStage::OwnAction);
    EXPECT_FALSE(HelperPVP::getInstance()->m_isFirstAction);
}

}  // namespace
