/*
 * Tests which colours getRanNum returns: queued ones, calculated ones or random ones, depending on
 * the kind of battle. The helpers fill the queue, draw from it and switch the kind of battle
 * through shared flags. Each draw moves the sequence on, so the order of calls within a test
 * matters.
 */
#include "Ear.h"
#include "Parse/RanSeedArray.h"
#include "SceneManager.h"
#include "StateFixture.h"

namespace {

// The colours of new gems. In a duel, both devices draw them from a list that the server has sent. The
// tutorial's scripts plan some of them, and all others are random.
class GemColourTest : public StateTest {
protected:
    // The scene manager is shared, so a scripted battle would otherwise carry over into later
    // tests.
    ~GemColourTest() override {
        SceneManager::getInctanse()->m_isNewBie = false;
        SceneManager::getInctanse()->m_newBieStep = 0;
    }

    void add(const std::vector<int>& colours) {
        for (int colour : colours) data->ranSeedArray->addseed(colour);
    }
    std::vector<int> draw(int count) {
        std::vector<int> drawn;
        for (int i = 0; i < count; ++i) drawn.push_back(data->ranSeedArray->getRanNum());
        return drawn;
    }
    void startScriptedBattle(int number) {
        SceneManager::getInctanse()->m_isNewBie = true;
        SceneManager::getInctanse()->m_newBieStep = number;
    }
    static constexpr int firstBoard = 65;  // some rules only apply after this many colours
    // Sets the count directly, which spares a test the 65 draws before the later rules apply.
    void fillBoard() { data->sushiCount[0] = firstBoard; }

    const std::vector<int> threeOfEach{5, 5, 5, 2, 2, 2, 0, 0, 0};  // random colours never repeat like this
};

TEST_F(GemColourTest, ADuelRequestsMoreColoursWhenFewerThanFiftyAreLeft) {
    Ear requests("cmd_addseedarray");
    data->isRealPvp = true;
    // After the three draws, 50, 49 and 48 colours are left. Only the last two numbers are below
    // fifty, hence two requests.
    for (int i = 0; i < 51; ++i) add({i % 7});
    EXPECT_EQ(draw(3), (std::vector<int>{0, 1, 2}));
    EXPECT_EQ(requests.heard, 2);
}

TEST_F(GemColourTest, AfterTheFirstBoardADuelSkipsAThirdEqualColour) {
    data->isRealPvp = true;
    fillBoard();
    data->lastButOneColour = 2;
    data->lastColour = 2;
    // Two gems of colour 2 came just before, so both 2s in the list are skipped and 5 is drawn
    // first.
    add({2, 2, 5, 1});
    EXPECT_EQ(draw(2), (std::vector<int>{5, 1}));
}

TEST_F(GemColourTest, BothDevicesChooseTheSameColoursIfTheServerSendsNone) {
    data->isRealPvp = true;
    const std::vector<int> first = draw(80);
    for (int colour : first) {
        EXPECT_GE(colour, 0);
        EXPECT_LT(colour, 7);
    }
    EXPECT_EQ(first[0], 1) << "Older versions of the game calculate this colour, too.";
    EXPECT_EQ(first[1], 6);
    // Starting the count again stands for the second device: the colours must depend on the count
    // and not on chance.
    data->resetSushiCount();
    EXPECT_EQ(draw(80), first);
}

TEST_F(GemColourTest, InvalidColoursBecomeValidOnes) {
    data->isRealPvp = true;
    add({7, -1, 100, -2147483647});  // the remainder modulo 7 counts
    // The results are never negative, unlike those of % in C++: -1 becomes 6. 100 is 14 * 7 + 2,
    // and 2147483647 leaves 1, so its negative gives 6 as well.
    EXPECT_EQ(draw(4), (std::vector<int>{0, 6, 2, 6}));
}

TEST_F(GemColourTest, OnlyScriptedBattlesUsePlannedColours) {
    fillBoard();
    add(threeOfEach);
    EXPECT_NE(draw(9), threeOfEach);
    startScriptedBattle(1);
    // The random draws before have left the queue untouched, so all nine colours are still there.
    EXPECT_EQ(draw(9), threeOfEach);
    add(threeOfEach);
    // Empties the queue, so that even a scripted battle gets random colours.
    data->ranSeedArray->reset();
    EXPECT_NE(draw(9), threeOfEach);
}

TEST_F(GemColourTest, RandomBoardsHaveFewAttackGemsAndNoThreeInARow) {
    for (int battle = 0; battle < 200; ++battle) {
        data->resetSushiCount();
        const std::vector<int> drawn = draw(400);
        EXPECT_LE(std::count(drawn.begin(), drawn.begin() + firstBoard, GemColour::Attack), 8)
            << "on the first board";
        // Starts at 67, so that all three colours compared come after the first board.
        for (size_t i = firstBoard + 2; i < drawn.size(); ++i) {
            EXPECT_FALSE(drawn[i] == drawn[i - 1] && drawn[i] == drawn[i - 2]) << i;
        }
    }
}

}  // namespace
