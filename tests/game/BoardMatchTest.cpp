#include "BoardFixture.h"
#include "CoreFight/BattleRecords.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "Numbers.h"

namespace {

// Ready runs in the player's turn, and what one pass makes of them: energy for the cards of the colours 0, 1
// and 2, a blow at the enemy's first card (armour 5, 20 hit points), combos, a further turn.
TEST_F(BoardTest, RunsChargeCardsAndStrike) {
    struct Case {
        const char* what;
        std::initializer_list<const char*> rows;
        std::array<int, 3> energy;
        int damage, combos;
        bool earnsTurn;
    };
    const Case cases[] = {
        {"three", {"000....."}, {3, 0, 0}, 0, 1, false},
        {"four earn a turn", {"1111...."}, {0, 4, 0}, 0, 1, true},
        {"five surge for certain", {"11111..."}, {0, 10, 0}, 0, 1, true},
        {"two runs are two combos", {"000.222."}, {3, 0, 3}, 0, 2, false},
        {"a corner at the foot of its arm", {"1.......", "1.......", "111....."}, {0, 10, 0}, 0, 1, true},
        {"a corner at the top of its arm", {"111.....", "1.......", "1......."}, {0, 10, 0}, 0, 2, true},
        {"the certain surge goes to the lowest colour", {"22222...", "...000.."}, {6, 0, 5}, 0, 2, true},
        {"three attack gems: a plain blow", {"666....."}, {0, 0, 0}, 7, 1, false},
        {"five attack gems: two more", {"66666..."}, {0, 0, 0}, 9, 1, true},
    };
    begin();
    tickByHand();
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        lay(c.rows);
        for (size_t i = 0; i < 3; ++i) own(i)->mp = 0;
        enemy(0)->currentArror = 5;
        enemy(0)->currentHp = 20;
        battle->comboCount = 0;
        battle->isSureSurge = false;
        battle->changeRightStart(nullptr);  // a move was made

        tick();
        for (size_t i = 0; i < 3; ++i) EXPECT_EQ(own(i)->mp, c.energy[i]) << "card " << i;
        EXPECT_EQ(25 - enemy(0)->currentArror - enemy(0)->currentHp, c.damage);
        EXPECT_EQ(battle->comboCount, c.combos);
        EXPECT_EQ(!battle->isTurnPass, c.earnsTurn);

        seconds(0.5);
        tick();  // fills up
        seconds(1);
        for (int cell = 0; cell < board::cells; ++cell) {
            SushiSprite* gem = battle->sushiMatrix[cell];
            ASSERT_TRUE(gem) << cell;
            EXPECT_EQ(gem->getCellIndex(), cell);
            EXPECT_EQ(gem->getPosition(), battle->positionOfItem(cell / 8, cell % 8)) << cell;
        }
    }
}

TEST_F(BoardTest, HolesAreFilledFromAbove) {
    begin();
    tickByHand();
    lay({"..1.....", "..1.....", "..1....."});
    const std::string above = {row(3)[2], row(4)[2], row(5)[2], row(6)[2], row(7)[2]};
    refill({{2, "250"}});
    tick();
    EXPECT_FALSE(battle->isBoardSettled);
    seconds(0.45);
    EXPECT_EQ(row(0)[2], '-');
    tick();
    EXPECT_FALSE(PlayLayer::m_isTouchEnable);  // nobody catches a falling gem
    for (int r = 0; r < 8; ++r) EXPECT_EQ(row(r)[2], (above + "250")[static_cast<size_t>(r)]) << r;
    // The old ones and the new ones fall three cells, together.
    EXPECT_EQ(gem(7, 2)->getPositionY() - battle->positionOfItem(7, 2).y, 240);
    seconds(0.16);
    EXPECT_TRUE(gem(0, 2)->isBusy());
    seconds(0.04);
    EXPECT_FALSE(gem(0, 2)->isBusy() || gem(7, 2)->isBusy());
    tick();
    EXPECT_TRUE(battle->isBoardSettled);
}

// A skill asks for the board to be cleared several times while one gem breaks.
TEST_F(BoardTest, AGemBreaksOnce) {
    begin();
    tickByHand();
    lay({});
    own(0)->mp = 0;
    gem(0, 0)->setIsNeedRemove(true);  // colour 0
    gem(0, 1)->setIsNeedRemove(true);
    gem(0, 1)->isCountable = false;
    for (int i = 0; i < 3; ++i) battle->refreshUIAndRemove(nullptr);
    EXPECT_EQ(own(0)->mp, 1);
    EXPECT_EQ(own(1)->mp, 0);
    EXPECT_EQ(gem(0, 0)->runningActions(), 1);
    seconds(0.45);
    EXPECT_EQ(row(0).substr(0, 3), "--2");
}

// Rooms mark gems while a line is being said, and the board is drawn anew under it.
TEST_F(BoardTest, AMarkStaysWithItsGem) {
    begin();
    tickByHand();
    lay({});
    SushiSprite* marked = gem(0, 0);
    marked->setIsNeedRemove(true);
    marked->setDisplayMode(GemMode::ClearsRow);
    marked->updateIMG();
    marked->setImgIndex(marked->getImgIndex());
    EXPECT_TRUE(marked->getIsNeedRemove());
    EXPECT_EQ(marked->getDisplayMode(), GemMode::ClearsRow);
    marked->setImgIndex(marked->getImgIndex() + 1);
    EXPECT_FALSE(marked->getIsNeedRemove()) << "another gem";
    EXPECT_EQ(marked->getDisplayMode(), GemMode::Plain);
}

TEST_F(BoardTest, AGemMayBreakWhileItsColourChanges) {
    begin();
    tickByHand();
    lay({});
    const size_t before = data->battleEffectNode->getChildren().size();
    gem(0, 0)->ChangeBallEffectcy(0, 1);
    EXPECT_EQ(data->battleEffectNode->getChildren().size(), before + 2);
    gem(0, 0)->removeFromParent();
    battle->sushiMatrix[0] = nullptr;
    seconds(1);
    EXPECT_EQ(data->battleEffectNode->getChildren().size(), before);
}

TEST_F(BoardTest, EnergyFlowsOnToTheNextCardOfItsColour) {
    struct Case {
        const char* what;
        int firstEnergy;
        bool isSilenced;
        std::array<int, 3> energy;
    };
    const Case cases[] = {
        {"the first takes what it can", 7, false, {10, 5, 0}},
        {"a full one takes nothing", 10, false, {10, 8, 0}},
        {"nor does a silent one", 0, true, {0, 8, 0}},
    };
    begin();
    own(1)->type = {0};
    for (const Case& c : cases) {
        for (size_t i = 0; i < 3; ++i) own(i)->mp = 0;
        own(0)->mp = c.firstEnergy;
        if (c.isSilenced) own(0)->addDebuff(new Debuff(Status::Silence));
        std::array<int, 7> counts{8, 0, 0, 0, 0, 0, 3};
        battle->addMPData(battle->ownArmy, counts.data());
        for (size_t i = 0; i < 3; ++i) EXPECT_EQ(own(i)->mp, c.energy[i]) << c.what << ", card " << i;
    }
}

// What happens on the board, and which of the skills that wait on card 0 hear of it, how often. Each adds a
// figure of its own to the attack.
TEST_F(BoardTest, SkillsHearTheirMoment) {
    constexpr std::array waiting{
        +BattleEvent::EnergyGained, +BattleEvent::EnergyFull,  +BattleEvent::FourthCombo,
        +BattleEvent::BlueSurge,    +BattleEvent::RedSurge,    +BattleEvent::GreenSurge,
        +BattleEvent::BrownSurge,   +BattleEvent::YellowSurge, +BattleEvent::PurpleSurge};
    std::string skills;
    for (int i = 0, figure = 1; i < static_cast<int>(waiting.size()); ++i, figure *= 10) {
        skills += (i ? ",\"" : "\"") + std::to_string(900 + i) +
                  R"(_skill":{"parms":[[0,2,-1,-1,-1,-1,-1,-1,-1,-1,1,0,9,0,0,-1,-1,")" +
                  std::to_string(figure) + R"(","0",0]]})";
    }
    data->skillConfig = "{" + skills + "}";
    begin();
    tickByHand();
    for (int i = 0; i < static_cast<int>(waiting.size()); ++i) {
        Trigger* trigger = Trigger::create();
        trigger->triggerStage = waiting[static_cast<size_t>(i)];
        trigger->skillID = 900 + i;
        own(0)->triggerArray.pushBack(trigger);
    }
    struct Case {
        const char* what;
        char colour;
        int energy, combos;
        bool surges;
        int heard;
    };
    for (const Case& c : {Case{"a card gains energy", '1', 0, 0, false, 1},
                          {"a card is charged", '1', 8, 0, false, 11},
                          {"nobody gains any", '4', 0, 0, false, 0},
                          {"the third match", '4', 0, 2, false, 0},
                          {"the fourth match", '4', 0, 3, false, 100},
                          {"a blue surge", '0', 0, 0, true, 1001},
                          {"a red surge", '1', 0, 0, true, 20001},  // twice in the player's turn
                          {"a green surge", '2', 0, 0, true, 200001},
                          {"a brown surge", '3', 0, 0, true, 1000000},
                          {"a yellow surge", '4', 0, 0, true, 10000000},
                          {"a purple surge", '5', 0, 0, true, 100000000}}) {
        SCOPED_TRACE(c.what);
        own(1)->mp = c.energy;
        own(0)->mp = own(2)->mp = 0;
        battle->comboCount = c.combos;
        battle->isSureSurge = c.surges;
        battle->colourSurgeFired.fill(false);
        lay({std::string(3, c.colour).c_str()});
        const int before = own(0)->currentAttack;
        tick();
        EXPECT_EQ(own(0)->currentAttack - before, c.heard);
        battle->Post_TriggerTurnStage(own(0), TurnMoment::TurnEnds);
        EXPECT_EQ(own(0)->currentAttack - before, c.heard) << "told again at the end of the turn";
        seconds(0.5);
        tick();  // fills up
        seconds(1);
    }
}

TEST_F(BoardTest, SurgesComeFromTheSidesOwnNature) {
    begin();
    const std::array<std::array<int, 2>, 6> chances{
        {{0, 0}, {1, 1}, {20, 16}, {50, 33}, {100, 50}, {300, 75}}};
    for (auto [nature, percent] : chances) {
        battle->ownMaster->nature[3] = nature;
        EXPECT_EQ(battle->getMagicEnergy(battle->ownMaster, 3), percent);
    }
    battle->ownMaster->nature.fill(100000);  // surges
    FightMessage tally;
    tally.counts = {4, 0, 0, 0, 0, 0, 0};
    battle->createFightData(&tally, Node::create(), true);  // a skill's gems count 70 %
    EXPECT_EQ(own(0)->mp, 5);

    data->isMyTurn = false;
    tally.counts = {4, 0, 0, 0, 0, 0, 0};
    battle->createFightData(&tally, Node::create(), false);
    EXPECT_EQ(enemy(0)->mp, 4) << "the player's nature is not the enemy's";
}

TEST_F(BoardTest, ACapitalsColoursAreWorthMoreToItsOwner) {
    struct Case {
        const char* what;
        std::vector<int> colours;
        std::array<int, 3> energy;
    };
    begin();
    for (const char* id : {"1", "2"}) {
        auto* city = new CurentCityData;
        city->cityId = id;
        data->allCityData.pushBack(city);
        city->release();
    }
    for (const Case& c : {Case{"one colour", {0}, {5, 3, 0}},
                          {"two colours", {0, 1}, {4, 4, 0}},
                          {"a colour that was not cleared", {2}, {3, 3, 0}}}) {
        SCOPED_TRACE(c.what);
        for (bool isOwn : {true, false}) {
            data->isMyTurn = isOwn;
            data->capitalCity = isOwn ? "1" : "2";
            data->enemyMaster->capital = isOwn ? "2" : "1";
            data->getTargetIndexCurentCityData("1")->types = c.colours;
            FightMessage tally;
            tally.counts = {3, 3, 0, 0, 0, 0, 0};
            for (size_t i = 0; i < 3; ++i) own(i)->mp = enemy(i)->mp = 0;
            battle->createFightData(&tally, Node::create(), false);
            for (size_t i = 0; i < 3; ++i) EXPECT_EQ((isOwn ? own(i) : enemy(i))->mp, c.energy[i]) << i;
        }
    }
}

TEST_F(BoardTest, BlowsFallOnTheFrontCard) {
    begin();
    auto target = [this] { return battle->getNormalhurtTargetCard(false); };
    EXPECT_EQ(target(), enemy(0));
    enemy(0)->isLive = false;
    EXPECT_EQ(target(), enemy(1));
    enemy(2)->isSignHero = true;
    EXPECT_EQ(target(), enemy(2));

    // A skill's gems strike for the caster's side, and nobody can draw that blow to himself.
    auto* skills = SkillManage::getInstance();
    FightMessage tally;
    tally.counts[GemColour::Attack] = 3;
    skills->isUseSkill = true;
    skills->useSkillCard = enemy(2);
    own(0)->isSkillHurt = true;
    battle->aotoChange(&tally);
    EXPECT_EQ(own(0)->currentHp, 18);
    EXPECT_FALSE(own(0)->isSkillHurt) << "whom a blow kills no skill has killed";
    EXPECT_FALSE(skills->isUseSkill);
    skills->isSkillEnd = true;  // cleared by a skill that has ended: a point for each gem
    battle->aotoChange(&tally);
    EXPECT_EQ(enemy(2)->currentArror, 2);
}

// What hears of it may be a skill, and skills mark gems for themselves.
TEST_F(BoardTest, AllGemsOfTheFourthMatchAndThoseBeforeItGo) {
    data->skillConfig =
        R"({"900_skill":{"parms":[[0,2,-1,-1,-1,-1,-1,-1,-1,-1,1,0,9,0,0,-1,-1,"1","0",0]]}})";
    begin();
    tickByHand();
    Trigger* trigger = Trigger::create();
    trigger->triggerStage = BattleEvent::FourthCombo;
    trigger->skillID = 900;
    own(0)->triggerArray.pushBack(trigger);
    battle->comboCount = 2;
    lay({"..1", "..1", "111222"});
    tick();
    EXPECT_EQ(std::count_if(battle->sushiMatrix, battle->sushiMatrix + board::cells,
                            [](const SushiSprite* gem) { return gem && gem->isClearing; }),
              8);
}

}  // namespace
