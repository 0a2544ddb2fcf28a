#include "UI/Team/ResultRules.h"

#include <string>

#include "StateFixture.h"

namespace {

class ResultRulesTest : public StateTest {
protected:
    ResultRulesTest() {
        data->userlvConfig = R"({"1":{"exp":0},"2":{"exp":10},"3":{"exp":30},"4":{"exp":60}})";
        data->maxUserLv = 10;
    }
    // Every percent that the bar shows on its way; a gained level is "|".
    static std::string way(ExpBar bar) {
        std::string text = std::to_string(bar.percent());
        for (int steps = 0; steps < 100; ++steps) {
            const ExpBar::Step step = bar.step();
            if (step == ExpBar::Done) return text;
            text += step == ExpBar::LevelGained ? " |" : "";
            text += " " + std::to_string(bar.percent());
        }
        return "it never ends";
    }
};

TEST_F(ResultRulesTest, TheBarRisesPointByPointThroughTheLevels) {
    EXPECT_EQ(way({1, 7, 12}), "70 80 90 | 0 5 10");
    EXPECT_EQ(way({2, 20, 0}), "50") << "a reply without experience";
    EXPECT_EQ(way({2, 5, 6}), "0 5") << "less than the level needs";
    EXPECT_EQ(way({4, 60, 90}), "100") << "the table ends here";
    EXPECT_EQ(way({3, 59, 70}), "96 | 100");
    data->maxUserLv = 2;
    EXPECT_EQ(way({1, 8, 15}), "80 90 | 100");
}

// "12:oo.." is grade 12 with two of four stars.
std::string written(const Standing& standing) {
    return std::to_string(standing.grade) + ":" + std::string(static_cast<size_t>(standing.lit), 'o') +
           std::string(static_cast<size_t>(standing.unlit), '.');
}

TEST(Standing, StarsMoveOneByOneToWhereThePlayerIs) {
    struct Case {
        const char* what;
        Standing from, to;
        const char* way;
    };
    const Case cases[] = {
        {"a star won", {12, 1, 2}, {12, 2, 1}, "12:oo."},
        {"a star lost", {12, 1, 2}, {12, 0, 3}, "12:..."},
        {"a grade up", {12, 2, 1}, {11, 1, 3}, "12:ooo 11:.... 11:o..."},
        {"two grades up", {12, 3, 0}, {10, 0, 2}, "11:.. 11:o. 11:oo 10:.."},
        {"a grade down", {11, 0, 4}, {12, 2, 1}, "12:ooo 12:oo."},
        {"more places for stars", {12, 1, 2}, {12, 1, 3}, "12:o..."},
        {"nothing has changed", {1, 9, 0}, {1, 9, 0}, ""},
    };
    for (const Case& one : cases) {
        Standing shown = one.from;
        std::string way;
        for (int steps = 0; shown != one.to && steps < 20; ++steps) {
            moveTowards(shown, one.to);
            way += (way.empty() ? "" : " ") + written(shown);
        }
        EXPECT_EQ(way, one.way) << one.what;
    }
}

TEST(Standing, MoreThanOneDuelIsNoWayToWatch) {
    const struct {
        Standing from, to;
        bool isNear;
    } cases[] = {
        {{12, 1, 2}, {12, 2, 1}, true},  {{12, 3, 0}, {11, 1, 3}, true}, {{11, 0, 4}, {12, 2, 1}, true},
        {{2, 5, 0}, {1, 1, 0}, true},    {{1, 7, 0}, {1, 6, 0}, true},   {{1, 0, 0}, {2, 4, 1}, true},
        {{12, 0, 3}, {12, 2, 1}, false}, {{9, 2, 2}, {12, 1, 2}, false}, {{1, 9, 0}, {5, 5, 0}, false},
    };
    for (const auto& one : cases)
        EXPECT_EQ(isOneStarAway(one.from, one.to), one.isNear) << written(one.from) << " " << written(one.to);
}

TEST(Standing, ManyStarsAreCounted) {
    EXPECT_EQ((Standing{12, 2, 1}.badge()), 0);
    EXPECT_EQ((Standing{9, 0, 5}.badge()), 2);
    EXPECT_TRUE((Standing{5, 4, 3}.countsStars()));
    EXPECT_TRUE((Standing{1, 2, 0}.countsStars())) << "the best grade has no end";
    EXPECT_TRUE((Standing{1, 2, 1}.countsStars())) << "also while a star goes out";
}

}  // namespace
