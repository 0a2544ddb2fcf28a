#include "Parse/RanSeedArray.h"
#include "SceneManager.h"
#include "StateFixture.h"
#include "engine/base/NotificationCenter.h"

namespace {

class GemColourTest : public StateTest {
protected:
    ~GemColourTest() override {
        SceneManager::getInctanse()->m_isNewBie = false;
        SceneManager::getInctanse()->m_newBieStep = 0;
    }

    void add(std::initializer_list<int> colours) {
        for (int colour : colours) data->ranSeedArray->addseed(colour);
    }
    std::vector<int> draw(int count) {
        std::vector<int> drawn;
        for (int i = 0; i < count; ++i) drawn.push_back(data->ranSeedArray->getRanNum());
        return drawn;
    }
    void startGuide(int step) {
        SceneManager::getInctanse()->m_isNewBie = true;
        SceneManager::getInctanse()->m_newBieStep = step;
    }
};

struct Asked : Ref {
    Asked() { NotificationCenter::getInstance()->addObserver(this, &Asked::count, "cmd_addseedarray"); }
    void count(Ref*) { ++times; }
    int times = 0;
};

TEST_F(GemColourTest, ADuelDrawsTheServersColours) {
    Asked asked;
    data->isRealPvp = true;
    for (int i = 0; i < 51; ++i) add({i % 7});
    EXPECT_EQ(draw(3), (std::vector<int>{0, 1, 2}));
    EXPECT_EQ(asked.times, 2);  // with 49 and with 48 left
}

TEST_F(GemColourTest, ADuelSkipsAThirdEqualColourOnceTheBoardIsFull) {
    data->isRealPvp = true;
    data->sushiCount[0] = 65;
    data->lastButOneColour = data->lastColour = 2;
    add({2, 2, 5, 1});
    EXPECT_EQ(draw(2), (std::vector<int>{5, 1}));
}

TEST_F(GemColourTest, ADuelWithoutColoursHelpsItselfAlikeOnBothDevices) {
    data->isRealPvp = true;
    std::vector<int> first = draw(80);
    for (int colour : first) EXPECT_TRUE(colour >= 0 && colour < 7);
    EXPECT_EQ(first[0], 1);
    EXPECT_EQ(first[1], 6);
    data->resetSushiCount();
    EXPECT_EQ(draw(80), first);
}

TEST_F(GemColourTest, OddColoursAreBroughtIntoRange) {
    data->isRealPvp = true;
    add({7, -1, 100, -2147483647});
    EXPECT_EQ(draw(4), (std::vector<int>{0, 6, 2, 6}));
}

TEST_F(GemColourTest, OnlyALessonDrawsWhatItsScriptHasLaidDown) {
    const std::vector<int> plan{5, 5, 5, 2, 2, 2, 0, 0, 0};  // chance never draws three alike
    auto layDown = [&] {
        for (int colour : plan) data->ranSeedArray->addseed(colour);
    };
    data->sushiCount[0] = 65;
    layDown();
    EXPECT_NE(draw(9), plan);
    startGuide(1);
    EXPECT_EQ(draw(9), plan);
    layDown();
    data->ranSeedArray->reset();
    EXPECT_NE(draw(9), plan);
}

TEST_F(GemColourTest, ChanceHasItsLimits) {
    for (int battle = 0; battle < 200; ++battle) {
        data->resetSushiCount();
        std::vector<int> drawn = draw(400);
        EXPECT_LE(std::count(drawn.begin(), drawn.begin() + 65, 6), 8);
        for (size_t i = 67; i < drawn.size(); ++i) {
            EXPECT_FALSE(drawn[i] == drawn[i - 1] && drawn[i] == drawn[i - 2]) << i;
        }
    }
}

}  // namespace
