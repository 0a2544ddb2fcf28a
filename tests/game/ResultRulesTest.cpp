/*
 * Checks how an experience bar and a duel standing move from their old values to the new ones.
 * Both are driven step by step, and what they show after each step is written into one text.
 * Comparing the whole text finds a wrong picture on the way as well as a wrong end.
 */
#include <string>

#include "StateFixture.h"
#include "UI/Team/ExpBar.h"
#include "UI/Team/Standing.h"

namespace {

class ResultRulesTest : public StateTest {
protected:
    // Each `exp` is the total at which a level starts: level 2 runs from 10 to 30, so one point is
    // 5 percent there. The limit of 10 lies above the table, whose last row therefore ends the
    // climb until a test lowers the limit.
    ResultRulesTest() {
        data->userlvConfig = R"({"1":{"exp":0},"2":{"exp":10},"3":{"exp":30},"4":{"exp":60}})";
        data->maxUserLv = 10;
    }
    // Returns all percentages that the bar shows, with "|" for each gained level.
    static std::string stepsOf(ExpBar bar) {
        std::string text = std::to_string(bar.percent());
        // A bar that does not reach `Done` gives "endless" after 100 steps instead of hanging the
        // test.
        for (int steps = 0; steps < 100; ++steps) {
            const ExpBar::Step step = bar.step();
            if (step == ExpBar::Done) return text;
            text += step == ExpBar::LevelGained ? " |" : "";
            text += " " + std::to_string(bar.percent());
        }
        return "endless";
    }
};

// Constructed with the old level, its experience and the new total experience.
TEST_F(ResultRulesTest, TheExperienceBarRisesThroughTheLevels) {
    // Experience 7, 8 and 9 of 10 show 70, 80 and 90. The tenth point gains level 2, and points 11
    // and 12 add 5 percent each.
    EXPECT_EQ(stepsOf({1, 7, 12}), "70 80 90 | 0 5 10");
    EXPECT_EQ(stepsOf({2, 20, 0}), "50") << "The reply contains no experience.";
    EXPECT_EQ(stepsOf({2, 5, 6}), "0 5") << "The old experience is too low for this level.";
    EXPECT_EQ(stepsOf({4, 60, 90}), "100") << "This is the last level in the table.";
    // 59 is 29 of the 30 points of level 3, and 96.67 is cut to 96.
    EXPECT_EQ(stepsOf({3, 59, 70}), "96 | 100");
    data->maxUserLv = 2;
    EXPECT_EQ(stepsOf({1, 8, 15}), "80 90 | 100") << "Level 2 is the last one.";
}

// Returns "12:oo.." for grade 12 with two of four stars.
std::string textOf(const Standing& standing) {
    return std::to_string(standing.grade) + ":" + std::string(static_cast<size_t>(standing.lit), 'o') +
           std::string(static_cast<size_t>(standing.unlit), '.');
}

TEST(Standing, StarsChangeOneByOne) {
    struct Case {
        const char* what;
        Standing from, to;
        const char* steps;
    };
    // A lower grade is better. A grade in between has as many stars as the target: on the way from
    // 12 to 10, grade 11 shows two.
    const Case cases[] = {
        {"a star won", {12, 1, 2}, {12, 2, 1}, "12:oo."},
        {"a star lost", {12, 1, 2}, {12, 0, 3}, "12:..."},
        {"one grade better", {12, 2, 1}, {11, 1, 3}, "12:ooo 11:.... 11:o..."},
        {"two grades better", {12, 3, 0}, {10, 0, 2}, "11:.. 11:o. 11:oo 10:.."},
        {"one grade worse", {11, 0, 4}, {12, 2, 1}, "12:ooo 12:oo."},
        {"more stars in the grade", {12, 1, 2}, {12, 1, 3}, "12:o..."},
        {"no change", {1, 9, 0}, {1, 9, 0}, ""},
    };
    for (const Case& one : cases) {
        Standing shown = one.from;
        std::string steps;
        for (int i = 0; shown != one.to && i < 20; ++i) {
            shown.moveTowards(one.to);
            steps += (steps.empty() ? "" : " ") + textOf(shown);
        }
        EXPECT_EQ(steps, one.steps) << one.what;
    }
}

// The stars are animated only if one duel explains the difference. After a new week, it can be larger.
TEST(Standing, OneDuelChangesAtMostOneStar) {
    const struct {
        Standing from, to;
        bool isOneStar;
    } cases[] = {
        {{12, 1, 2}, {12, 2, 1}, true},  {{12, 3, 0}, {11, 1, 3}, true}, {{11, 0, 4}, {12, 2, 1}, true},
        {{2, 5, 0}, {1, 1, 0}, true},    {{1, 7, 0}, {1, 6, 0}, true},   {{1, 0, 0}, {2, 4, 1}, true},
        {{12, 0, 3}, {12, 2, 1}, false}, {{9, 2, 2}, {12, 1, 2}, false}, {{1, 9, 0}, {5, 5, 0}, false},
    };
    for (const auto& one : cases)
        EXPECT_EQ(isOneDuelAway(one.from, one.to), one.isOneStar)
            << textOf(one.from) << " " << textOf(one.to);
}

TEST(Standing, ManyStarsAreShownAsANumber) {
    // The extra parentheses are needed because the preprocessor would split the macro's arguments
    // at commas within braces.
    EXPECT_EQ((Standing{12, 2, 1}.badge()), 0);
    EXPECT_EQ((Standing{9, 0, 5}.badge()), 2);
    EXPECT_TRUE((Standing{5, 4, 3}.hasNumberBadge()));
    EXPECT_TRUE((Standing{1, 2, 0}.hasNumberBadge())) << "The best grade has any number of stars.";
    EXPECT_TRUE((Standing{1, 2, 1}.hasNumberBadge())) << "A star is just being lost.";
}

}  // namespace
