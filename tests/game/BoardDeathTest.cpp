#include <functional>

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

TEST_F(BoardTest, TheDeadLeaveTheirArmyOnce) {
    begin();
    WeakPtr<CardSprite> fallen = enemy(1);
    enemy(0)->attacker = enemy(2)->attacker = fallen.get();
    fallen->addHurtNum(1);  // hit twice: two numbers, two notices
    kill(fallen);
    seconds(0.6);
    EXPECT_EQ(battle->enemyMaster->army->cards.size(), 2u);
    ASSERT_TRUE(fallen);  // it is seen to break
    seconds(3);
    EXPECT_EQ(told("dead"), 2);
    EXPECT_FALSE(fallen);
    EXPECT_FALSE(enemy(0)->attacker);
    EXPECT_TRUE(battle->isFightActive);

    // Who only leaves is gone at once.
    fallen = enemy(1);
    fallen->isLeave = true;
    NotificationCenter::getInstance()->postNotification("cmd_fightremovedeadcard", fallen);
    seconds(1.0 / 30);
    EXPECT_FALSE(fallen);

    // So is who retreats by order of a script, half a second later, even if he dies on his way.
    battle->enenyQuitFight(enemy(0));
    kill(enemy(0));
    seconds(4);
    EXPECT_TRUE(battle->enemyMaster->army->cards.empty());
    EXPECT_FALSE(battle->isFightActive);
}

TEST_F(BoardTest, AFallenCardShowsThatNothingIsLeft) {
    begin();
    WeakPtr<CardSprite> fallen = enemy(0);
    auto* life = Text::create("20", "", 20);
    fallen->addChild(life);
    fallen->textHP = life;
    fallen->currentArror = 0;
    fallen->addHurtNum(30);
    fallen->currentHp = 0;
    NotificationCenter::getInstance()->postNotification("cmd_dishurt", fallen);
    seconds(0.1);
    EXPECT_EQ(life->getString(), "0");
    EXPECT_EQ(battle->enemyMaster->army->cards.size(), 3u) << "its number has not been seen yet";
    seconds(0.6);
    EXPECT_EQ(battle->enemyMaster->army->cards.size(), 2u);
}

// A room has more in store for who has beaten everybody.
TEST_F(BoardTest, TheSecondWaveFightsOn) {
    for (const char* id : {"53_card", "5017_card"}) {
        auto* definition = new CardBase(*data->allCardBase[0]);
        definition->id = id;
        data->allCardBase.push_back(definition);
    }
    begin();
    lay({});
    battle->changeRightStart(nullptr);
    for (size_t i = 0; i < 3; ++i) kill(enemy(i));
    GuankaManager::getInstance()->isNewWave = true;
    seconds(4);
    Army* wave = battle->enemyMaster->army;
    ASSERT_EQ(wave->cards.size(), 4u);
    EXPECT_EQ(wave->cards[3]->id, "5017_card");
    EXPECT_EQ(wave->cards[3]->tagID, 7);
    EXPECT_EQ(wave->cards[3]->lv, 15);
    EXPECT_EQ(SkillManage::getInstance()->enemyArmy, wave);
    EXPECT_TRUE(battle->isFightActive);
    awaitStage(BattleStage::EnemyAction);
    awaitStage(BattleStage::OwnAction);
}

// --- A duel against a person: what his device says

class RealDuelTest : public BoardTest {
protected:
    RealDuelTest() {
        data->isRealPvp = true;
        data->fightType = FightType::Ladder;
        data->pvpMaxRound = 50;
        for (int cell = 0; cell < board::cells; ++cell) {
            data->pvpInitBoard[static_cast<size_t>(cell)] = (board::colOf(cell) + 3 * board::rowOf(cell)) % 7;
        }
        data->pvpInitBoard[static_cast<size_t>(board::cellAt(0, 3))] = 2;  // with (1, 4), a move
        data->pvpInitBoard[static_cast<size_t>(board::cellAt(1, 4))] = 2;
        data->pvpInitBoard[static_cast<size_t>(board::cellAt(0, 4))] = 1;
    }
    ~RealDuelTest() override {
        CommandData::getInstance()->IsFreshTable = false;
        HelperPVP::getInstance()->m_freshTableAction.clear();
    }
    void report(std::vector<std::unique_ptr<CardSendData>>& list, int slot, int hp,
                std::vector<int> statuses) {
        auto record = std::make_unique<CardSendData>();
        record->setCardSendData(&list == &HelperPVP::getInstance()->m_myCardList ? own(slot) : enemy(slot));
        record->c_hp = hp;
        record->debuffArray = std::move(statuses);
        list.push_back(std::move(record));
    }
};

// Both devices have played the same: the other one's word corrects a slip, and wins nothing.
TEST_F(RealDuelTest, AReportKillsNobodyAndEndsNoStatus) {
    begin();
    for (int type : {Status::Frozen, Status::Cirrus}) {
        auto* status = new Debuff(type);
        status->initDeBuffStage(enemy(0));
        enemy(0)->addDebuff(status);
    }
    CardSprite* fallen = own(2);
    fallen->currentHp = 0;
    fallen->isLive = false;
    auto* line = HelperPVP::getInstance();
    report(line->m_enemyCardList, 0, 18, {Status::Frozen});
    report(line->m_myCardList, 0, 0, {});  // dead there, like card 1, which is not named
    report(line->m_myCardList, 2, 20, {});
    battle->SynPVPData(nullptr);
    seconds(1);
    EXPECT_EQ(enemy(0)->currentHp, 18);
    EXPECT_EQ(enemy(0)->debuffArray.size(), 2u);
    EXPECT_TRUE(enemy(0)->isWrap && !enemy(0)->isCanSkill);
    EXPECT_EQ(battle->enemyMaster->army->cards.size(), 3u) << "nothing was said about the others";
    EXPECT_TRUE(own(0)->isLive && own(1)->isLive && !fallen->isLive);
    EXPECT_EQ(told("dead"), 0);
    EXPECT_TRUE(battle->isFightActive);

    auto relief = std::make_unique<buffsimple>();
    *relief = {0, Status::Frozen, true, false};
    line->m_buffList.push_back(std::move(relief));
    battle->updateBuffer(nullptr);
    EXPECT_TRUE(enemy(0)->isCanSkill);
    EXPECT_TRUE(line->m_buffList.empty());
}

// On the other device they have left before the move comes in, and another one strikes.
TEST_F(RealDuelTest, NobodyMovesBeforeTheFallenHaveLeft) {
    begin();
    tickByHand();
    lay({"..1.....", "11......"});
    kill(own(0));  // he has burnt as his turn began
    drag(1, 2, 0, 2);
    EXPECT_FALSE(battle->isActionOver);
    seconds(1);
    EXPECT_EQ(battle->ownArmy->cards.size(), 2u);
    drag(1, 2, 0, 2);
    EXPECT_TRUE(battle->isActionOver);
}

// What "your turn" is to a skill: the device of its owner and that of his opponent, who sees the sides
// exchanged, agree at each stage and at each event.
TEST_F(RealDuelTest, ACardHearsTheSameOnBothDevices) {
    data->skillConfig = table("skill_config.json");
    begin();
    tickByHand();
    const std::array cards{own(0), enemy(0)};
    const std::array mine{cards[0]->currentAttack, cards[1]->currentAttack};
    // How often each of the two heard it: 1 attack more for each time.
    auto hear = [&](int turnStage, int event, bool isOwnTurn, const std::function<void()>& moment) {
        for (size_t i = 0; i < 2; ++i) {
            Trigger* waiting = Trigger::create();
            waiting->turnStage = turnStage;
            waiting->triggerStage = event;
            waiting->skillID = 101;
            cards[i]->triggerArray.clear();
            cards[i]->triggerArray.pushBack(waiting);
            cards[i]->currentAttack = mine[i];
            cards[i]->turnStage = cards[i]->triggerStage = -1;
        }
        data->isMyTurn = isOwnTurn;
        moment();
        return std::array{cards[0]->currentAttack - mine[0], cards[1]->currentAttack - mine[1]};
    };
    constexpr int half = BattleStage::OwnEnd;
    int heard = 0;
    for (int stage = BattleStage::OwnStart; stage <= BattleStage::EnemyEnd; ++stage) {
        const bool isOwnTurn = stage <= half;
        for (int moment = 1; moment <= 9; ++moment) {
            auto enter = [](int to) { return [to] { post("cmd_changegamestage", numberAsObject(to)); }; };
            const auto here = hear(moment, 0, isOwnTurn, enter(stage));
            const auto there = hear(moment, 0, !isOwnTurn, enter(isOwnTurn ? stage + half : stage - half));
            EXPECT_EQ(here[0], there[1]) << "stage " << stage << ", moment " << moment;
            EXPECT_EQ(here[1], there[0]) << "stage " << stage << ", moment " << moment;
            const auto again = hear(moment, 0, !isOwnTurn, enter(battle->gameStage));
            EXPECT_EQ(again, (std::array{0, 0})) << "the other device tells of a stage that is on already";
            heard += here[0] > 0;
        }
    }
    EXPECT_GE(heard, 8) << "each stage is heard";
    for (auto [event, waitsFor] : {std::pair(6, 16), {7, 17}, {19, 19}, {20, 20}}) {
        auto tell = [this, event = event] { battle->setTriggerStage(event); };
        const auto here = hear(0, waitsFor, true, tell), there = hear(0, waitsFor, false, tell);
        EXPECT_EQ(here[0], there[1]) << event;
        EXPECT_EQ(here[1], there[0]) << event;
        EXPECT_GT(here[0], here[1]) << event << " counts for more in one's own turn";
    }
    data->isMyTurn = true;
}

TEST_F(RealDuelTest, ShufflesAndSwapsAreReplayed) {
    begin();
    lay({".....5..", "......3.", "", "", "", "", "", ""});  // no gem has a move
    const std::string first = row(0);
    auto* line = HelperPVP::getInstance();
    auto shuffle = [&] {
        CommandData::getInstance()->IsFreshTable = true;
        battle->SynPVPData(nullptr);
        EXPECT_FALSE(CommandData::getInstance()->IsFreshTable);
    };
    line->m_freshTableAction = {{"0", 1}, {"1", 1}};  // no shuffle at all
    shuffle();
    EXPECT_EQ(row(0), first);
    line->m_freshTableAction.clear();
    for (int cell = 0; cell < board::cells; ++cell)
        line->m_freshTableAction[std::to_string(cell)] = 63 - cell;
    shuffle();
    EXPECT_EQ(row(7), std::string(first.rbegin(), first.rend()));

    seconds(2);
    tickByHand();
    lay({"..1.....", "11......"});
    data->isMyTurn = false;
    auto* command = CommandData::getInstance();
    for (auto [cell, target, moves] :
         {std::tuple(10, 63, false), std::tuple(-1, 7, false), std::tuple(10, 2, true)}) {
        command->cell = cell;
        command->tocell = target;
        battle->rechangeRight();
        battle->MoveCell(nullptr);
        EXPECT_EQ(row(0)[2] == '1', moves);
        EXPECT_TRUE(battle->isActionOver) << "or he could hold the duel up";
    }
    data->isMyTurn = true;
}

TEST_F(RealDuelTest, TheLastRoundIsPlayedOut) {
    data->pvpMaxRound = 2;
    begin();
    EXPECT_EQ(data->roundCount, 1);
    battle->EnemyTurnAtcion();
    EXPECT_TRUE(battle->isFightActive);
    battle->MyTurnAtcion();
    EXPECT_FALSE(battle->isFightActive || PlayLayer::m_isTouchEnable);
    seconds(1.1);
    EXPECT_TRUE(HelperPVP::getInstance()->m_isEndRequested);
}

}  // namespace
