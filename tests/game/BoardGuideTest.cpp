#include "BoardFixture.h"
#include "CoreFight/Novice.h"
#include "Parse/RanSeedArray.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/MaskLayer.h"

namespace {

using Rows = std::array<const char*, 8>;  // from the top down

constexpr std::array<int, 4> enemysOwn{};

struct Move {
    int step;                        // of the guide
    std::array<int, 4> way;          // row and column of the two gems; empty: the enemy finds it
    std::map<int, std::string> top;  // what the guide wants in the columns
    Rows after;                      // when all has come to rest
    std::vector<int> next{};         // colours that the guide has laid down
};
struct Lesson {
    int number;
    Rows rows;
    std::vector<Move> moves;
};

// The boards of the scripted battles, and what the moves that they are made for lead to.
const std::vector<Lesson>& lessons() {
    static const std::vector<Lesson> all{
        {0,
         {"32025520", "02512340", "04030132", "14454550", "13210414", "25252114", "01135325", "22332543"},
         {{16,
           {4, 3, 4, 4},
           {{1, "5"}, {2, "2"}, {3, "6"}, {4, "4"}, {5, "6"}, {6, "6"}},
           {"35264660", "02025520", "02512342", "14030130", "13210414", "25252114", "01135325", "22332543"}},
          {20,
           {7, 3, 7, 4},
           {{4, "4"}, {5, "6"}, {6, "5"}},
           {"35244650", "02025520", "02512342", "14030130", "13210414", "25252114", "01135325",
            "22332543"}}}},
        {1,
         {"54321040", "54321554", "21103230", "25042145", "45430101", "02323244", "54051015", "54021001"},
         {{8,
           {2, 3, 3, 3},
           {},
           {"56606040", "54021554", "21521230", "25103145", "45042101", "02420244", "54051015", "54021001"}},
          {116,
           enemysOwn,
           {},
           {"53460040", "54021554", "21521230", "25103145", "45042101", "02420244", "54051015",
            "54021001"}}}},
        {2,
         {"54414011", "54213244", "21040150", "24121535", "45340441", "02302005", "54251215", "54124201"},
         {{7,
           {3, 4, 2, 4},
           {},
           {"54400101", "54214014", "21013240", "24140155", "45321531", "02342445", "54251215", "54124201"}},
          {8,
           {7, 5, 6, 5},
           {},
           {"54404001", "54244114", "21003240", "24140155", "45321531", "02342445", "54251215", "54124201"}},
          {10,
           {7, 3, 6, 3},
           {},
           {"56606001", "54234114", "21023240", "24140155", "45321531", "02342445", "54251215", "54124201"}},
          // A skill has made seven gems green.
          {14,
           enemysOwn,
           {},
           {"46606005", "44234114", "21023203", "24140152", "45321531", "02342445", "54251215", "44124244"},
           {2, 3, 4, 5}},
          {15,
           enemysOwn,
           {},
           {"40440445", "44234114", "21023203", "24140152", "45321531", "02342445", "54251215", "44124244"},
           {0, 4, 4, 0, 4, 4}},
          {21,
           {7, 4, 6, 4},
           {},
           {"40503305", "44230114", "21023203", "24140152", "45321531", "02342445", "54251215", "44124244"},
           {5, 0, 3, 3, 0}}}},
        {4,
         {"41010132", "20541240", "33135313", "20015302", "22354551", "10414214", "35245430", "34052134"},
         {{0,
           {3, 3, 3, 4},
           {},
           {"41012012", "20545130", "33135243", "20010312", "22341301", "10414214", "35245430",
            "34052134"}}}},
        {6,
         {"41060132", "20541240", "36130613", "20015302", "62654550", "10410214", "01245431", "10052313"},
         {{0,
           {4, 4, 3, 4},
           {},
           {"41011252", "20560130", "36141243", "20030612", "62614300", "10410214", "01245431",
            "10052313"}}}},
    };
    return all;
}

TEST_F(BoardTest, ScriptedBattlesUnfoldAsTheirGuideTells) {
    begin();
    tickByHand();
    battle->gameStage = 0;  // the guide leads the turns
    auto* scenes = SceneManager::getInctanse();
    auto* mask = MaskLayer::getInstance();
    scenes->m_isNewBie = true;
    auto exchange = [this](std::array<int, 4> way) {
        data->isMyTurn = way != enemysOwn;
        if (data->isMyTurn) {
            battle->pickSushi = gem(way[0], way[1]);
            battle->targetSushi = gem(way[2], way[3]);
            battle->swapSushi(false);
        } else {
            battle->aicallback(nullptr);
        }
        seconds(0.6);
    };
    auto rows = [this] {
        std::vector<std::string> all;
        for (int r = 7; r >= 0; --r) all.push_back(row(r));
        return all;
    };
    for (const Lesson& lesson : lessons()) {
        SCOPED_TRACE(lesson.number);
        scenes->m_newBieStep = lesson.number;
        mask->battleGuideCounter = 0;
        data->ranSeedArray->reset();
        for (int colour : ::lesson().colours) data->ranSeedArray->addseed(colour);
        const Rows& r = lesson.rows;
        lay({r[0], r[1], r[2], r[3], r[4], r[5], r[6], r[7]});
        for (const Move& move : lesson.moves) {
            SCOPED_TRACE(move.step);
            mask->guideStep = move.step;
            refill(move.top);
            if (lesson.number == 2 && move.step == 14) {
                for (auto [row, col] : {std::pair(4, 7), {3, 7}, {0, 7}, {0, 6}, {7, 0}, {6, 0}, {0, 0}})
                    gem(row, col)->setImgIndex(4);
            }
            if (!move.next.empty()) data->ranSeedArray->reset();
            for (int colour : move.next) data->ranSeedArray->addseed(colour);
            exchange(move.way);
            for (int i = 0; i < 12; ++i) {
                tick();
                seconds(0.6);
            }
            EXPECT_TRUE(battle->isBoardSettled);
            EXPECT_EQ(rows(), std::vector<std::string>(move.after.begin(), move.after.end()));
        }
    }

    // The last one's enemy exchanges two gems in the corner.
    mask->battleGuideCounter = 2;
    data->isMyTurn = false;
    battle->aicallback(nullptr);
    EXPECT_EQ(battle->pickSushi->getCellIndex() + battle->targetSushi->getCellIndex(), 8);
    seconds(0.6);

    // Where the guide waits for one swap, another one is refused.
    scenes->m_newBieStep = 0;
    mask->guideStep = 16;
    lay({"..1.....", "11......"});
    const auto before = rows();
    exchange({1, 2, 0, 2});
    EXPECT_EQ(rows(), before);
    EXPECT_TRUE(PlayLayer::m_isTouchEnable);
}

// Two guides have something to say about every swap but the one that they wait for.
TEST_F(BoardTest, GuidesCommentOnOtherSwaps) {
    struct Case {
        int lesson, counter, step;
    };
    begin();
    tickByHand();
    SceneManager::getInctanse()->m_isNewBie = true;
    auto* mask = MaskLayer::getInstance();
    for (const Case& c : {Case{4, 0, 100}, {4, 1, 200}, {4, 2, 300}, {6, 0, 100}, {6, 1, 200}, {6, 3, 300}}) {
        SceneManager::getInctanse()->m_newBieStep = c.lesson;
        mask->battleGuideCounter = c.counter;
        mask->guideStep = 0;
        battle->pickSushi = gem(0, 0);
        battle->targetSushi = gem(0, 1);
        battle->swapSushi(false);
        EXPECT_EQ(mask->guideStep, c.step) << c.lesson << " " << c.counter;
        seconds(0.3);
    }
}

TEST_F(BoardTest, ALessonThatGoesOnWithinATurnDoesNotAnnounceItAgain) {
    begin();
    SceneManager::getInctanse()->m_isNewBie = true;
    const int round = data->roundCount;
    battle->MyTurnAtcion();
    EXPECT_EQ(data->roundCount, round);
    battle->EnemyTurnAtcion();
    battle->MyTurnAtcion();
    EXPECT_EQ(data->roundCount, round + 2);
}

}  // namespace
