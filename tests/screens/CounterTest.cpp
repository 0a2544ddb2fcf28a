// The counters for gold and diamonds, which many screens show. They roll to a new amount step by step.
#include <vector>

#include "Parse/Master.h"
#include "ScreenFixture.h"
#include "engine/ui/Text.h"

namespace {

using CounterTest = ScreenTest;

constexpr double secondsPerStep = 0.1;

// In each step, gold rises by 25 % or falls by 15 % of the whole difference.
TEST_F(CounterTest, CountersRollToANewAmount) {
    const struct {
        int from, to;
        std::vector<std::string> shown;
    } cases[] = {
        {.from = 1000, .to = 2000, .shown = {"1000", "1250", "1500", "1750", "2000", "2000"}},
        {.from = 2000, .to = 1000, .shown = {"2000", "1850", "1700", "1550", "1400", "1250", "1100", "1000"}},
        {.from = 0,
         .to = 2000000000,
         .shown = {"0", "500000000", "1000000000", "1500000000", "2000000000", "2000000000"}},
    };
    auto* gold = Text::create();
    screen->addChild(gold);
    for (const auto& test : cases) {
        data->myMaster->coin = test.from;
        screen->setMoneyText(gold);
        data->myMaster->coin = test.to;
        std::vector<std::string> shown;
        playFrame();  // so that the loop reads the text one frame after each change
        for (size_t i = 0; i < test.shown.size(); ++i) {
            play(secondsPerStep);
            shown.push_back(gold->getString());
        }
        EXPECT_EQ(shown, test.shown);
        play(3 * secondsPerStep);  // until the counting has stopped
    }
}

TEST_F(CounterTest, ANewCounterShowsTheAmountAtOnce) {
    auto* diamonds = Text::create();
    screen->addChild(diamonds);
    data->myMaster->diamond = 700;
    play(2 * secondsPerStep);  // the numbers have already started to roll
    screen->setDiamondText(diamonds);
    EXPECT_EQ(diamonds->getString(), "700");
}

}  // namespace
