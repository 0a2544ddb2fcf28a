// The screen after a duel on the ladder. It shows how the player's stars and grade change, a chest that they
// have won, and tokens of their capital.
#include <algorithm>

#include "ResultFixture.h"
#include "UI/Chests/ChestRules.h"
#include "UI/Team/Standing.h"
#include "engine/base/Format.h"
#include "engine/ui/ImageView.h"

namespace {

// Grade 1 is the best one. Each grade has lit and unlit stars.
constexpr Standing oneStar{.grade = 12, .lit = 1, .unlit = 2}, twoStars{.grade = 12, .lit = 2, .unlit = 1};
constexpr Standing nextGrade{.grade = 11, .lit = 0, .unlit = 3}, lowest{.grade = 15, .lit = 0, .unlit = 3};

class LadderResultTest : public ResultFixture {
protected:
    // `chest` is the name of a chest that the player has won, or "".
    void prepareDuel(const Standing& before, const Standing& after, const char* chest = "") {
        prepareResult(FightType::Ladder);
        game->ladderGrade = before.grade;
        game->ladderLightStar = before.lit;
        game->ladderShadeStar = before.unlit;
        game->ladderNewGrade = after.grade;
        game->ladderNewLightStar = after.lit;
        game->ladderNewShadeStar = after.unlit;
        game->ladderAwardName = chest;
        game->ladderAwardQuality = quality;
    }
    // True if the chest is in its place below the stars.
    static bool hasChest() {
        constexpr const char* chestPlace = "Image_LB";
        const auto* picture = dynamic_cast<const ImageView*>(shown(chestPlace));
        return picture && picture->getPicture() == chestPicture(quality);
    }
    static void expectStanding(const Standing& expected) {
        EXPECT_EQ(textIn(levelText), std::to_string(expected.grade));
        for (int star = 0; star < 3; ++star) {
            Node* place = shown(format("Image_XJ%d", star));
            const bool isLit = place && std::ranges::any_of(place->getChildren(), &Node::isVisible);
            EXPECT_EQ(isLit, star < expected.lit) << star;
        }
    }

    static constexpr const char* quality = "c";
    static constexpr float entrySeconds = 3.2f;  // until everything except stars and chests is visible
};

// --- Skipping the animations of stars and chests

constexpr float chestFlight = 2.3f;  // in seconds; a touch does not skip it

struct LadderAnimation {
    const char* what;
    Outcome outcome;
    Standing before, after;
    const char* chest = "";
    float lastSkip;  // the latest moment at which a touch still skips the animation, in seconds
    float end;
};
const LadderAnimation animations[] = {
    {.what = "a star",
     .outcome = Outcome::Victory,
     .before = oneStar,
     .after = twoStars,
     .lastSkip = 4.1f,
     .end = 4.3f},
    {.what = "a grade",
     .outcome = Outcome::Victory,
     .before = twoStars,
     .after = nextGrade,
     .lastSkip = 5.1f,
     .end = 5.3f},
    {.what = "a chest",
     .outcome = Outcome::Victory,
     .before = oneStar,
     .after = twoStars,
     .chest = "Iron chest",
     .lastSkip = 3.6f,
     .end = 3.7f + chestFlight},
    {.what = "a lost star",
     .outcome = Outcome::Defeat,
     .before = twoStars,
     .after = oneStar,
     .lastSkip = 4.4f,
     .end = 4.6f},
    {.what = "no change",
     .outcome = Outcome::Defeat,
     .before = lowest,
     .after = lowest,
     .lastSkip = 2.9f,
     .end = 3.1f},
};

TEST_F(LadderResultTest, TheFirstTouchSkipsTheAnimationsAndTheSecondClosesTheScreen) {
    constexpr float entryBegins = 0.2f, starBegins = 3.3f;
    for (const LadderAnimation& one : animations) {
        for (float seconds : {entryBegins, std::min(starBegins, one.lastSkip), one.lastSkip}) {
            SCOPED_TRACE(testing::Message() << one.what << " after " << seconds << " s");
            prepareDuel(one.before, one.after, one.chest);
            openResult(one.outcome);
            play(seconds);
            touch();
            ASSERT_TRUE(isResultOpen());
            expectStanding(one.after);
            EXPECT_FALSE(hasChest()) << "A chest must first fly to its place.";
            if (*one.chest) {
                play(chestFlight);
                EXPECT_TRUE(hasChest());
            }
            touch();
            EXPECT_FALSE(isResultOpen());
            awaitNextScreen(Stage::TeamFormation);
        }
    }
}

TEST_F(LadderResultTest, AfterTheAnimationsOneTouchClosesTheScreen) {
    for (const LadderAnimation& one : animations) {
        SCOPED_TRACE(one.what);
        prepareDuel(one.before, one.after, one.chest);
        openResult(one.outcome);
        play(one.end);
        EXPECT_EQ(hasChest(), *one.chest != '\0');
        touch();
        EXPECT_FALSE(isResultOpen());
        awaitNextScreen(Stage::TeamFormation);
    }
}

// If the week ends during a duel, the grade can change by more than one star. In that case, no star is
// animated, so the chest does not wait for one.
TEST_F(LadderResultTest, SkippingDoesNotMoveAChestThatHasArrived) {
    constexpr Standing afterEndOfWeek{.grade = 14, .lit = 2, .unlit = 1};
    prepareDuel(oneStar, afterEndOfWeek, "Iron chest");
    openResult(Outcome::Victory);
    ASSERT_TRUE(playUntil(hasChest));
    touch();
    EXPECT_TRUE(hasChest());
}

// --- A new level

class LadderLevelTest : public LadderResultTest {
protected:
    void openResultWithNewLevel(Outcome outcome) {
        constexpr float secondsUntilStarMoves = 4.5f;
        game->lvBefore = game->myMaster->lv - 1;
        openResult(outcome);
        play(secondsUntilStarMoves);
        EXPECT_FALSE(isShown(newLevel)) << "The star must reach its place first.";
    }
};

TEST_F(LadderLevelTest, ANewLevelIsShownAfterTheStarAndTheChest) {
    constexpr const char* flyingChest = "BXDH.csb";
    for (const char* chest : {"Oak chest", ""}) {
        SCOPED_TRACE(chest);
        prepareDuel(oneStar, twoStars, chest);
        openResultWithNewLevel(Outcome::Victory);
        ASSERT_TRUE(playUntil([] { return isShown(newLevel); }));
        EXPECT_FALSE(isShown(flyingChest)) << "The chest must reach its place first.";
        closeNewLevel();
        touch();
        awaitNextScreen(Stage::TeamFormation);
    }
}

TEST_F(LadderLevelTest, ADefeatedPlayerSeesTheirNewLevelBeforeLeavingTheScreen) {
    prepareDuel(twoStars, oneStar);
    openResultWithNewLevel(Outcome::Defeat);
    tap(toCardsButton);  // shows the new level first
    closeNewLevel();
    tap(toCardsButton);
    awaitNextScreen(Stage::Handbook);
}

// --- What the screen shows

TEST_F(LadderResultTest, TheScreenExplainsWhyAVictoryBroughtNoChest) {
    constexpr const char* explanation = "noRoom";
    prepareDuel(oneStar, twoStars, "Oak chest");
    openResult(Outcome::Victory);
    play(entrySeconds);
    EXPECT_FALSE(isShown(explanation));
    prepareDuel(oneStar, twoStars);
    openResult(Outcome::Victory);
    play(entrySeconds);
    EXPECT_TRUE(isShown(explanation));
}

TEST_F(LadderResultTest, AVictoryShowsTheWonTokens) {
    const auto winTokens = [this](int tokens) {
        prepareDuel(oneStar, twoStars);
        game->ladderCityJeton = tokens;
        openResult(Outcome::Victory);
        play(entrySeconds);
    };
    winTokens(0);
    EXPECT_FALSE(isShown(tokensPicture));
    EXPECT_FALSE(isShown("x7"));
    winTokens(7);
    EXPECT_TRUE(isShown(tokensPicture));
    EXPECT_TRUE(isShown("x7"));
}

// After a defeat, the tokens come from the capital.
TEST_F(LadderResultTest, ADefeatShowsTokensOnlyToPlayersWithACapitalCity) {
    const struct {
        const char* capital;
        int tokens;
        bool areShown;
    } cases[] = {{.capital = "0", .tokens = 2, .areShown = true},
                 {.capital = "0", .tokens = 0, .areShown = false},
                 {.capital = "", .tokens = 2, .areShown = false}};
    for (const auto& one : cases) {
        prepareDuel(twoStars, oneStar);
        game->capitalCity = one.capital;
        game->ladderCityJeton = one.tokens;
        openResult(Outcome::Defeat);
        play(entrySeconds);
        EXPECT_EQ(isShown(tokensPicture), one.areShown);
    }
}

TEST_F(LadderResultTest, ABadgeShowsAllStarsOfItsGrade) {
    constexpr int places = 6;
    for (int stars : {1, 2, 3, 4, 5}) {
        const Standing standing{.grade = 12, .lit = 1, .unlit = stars - 1};
        prepareDuel(standing, standing);
        openResult(Outcome::Victory);
        play(entrySeconds);
        for (int place = 0; place < places; ++place)
            EXPECT_EQ(isShown(format("Image_XJ%d", place)), place < stars) << stars;
    }
}

}  // namespace
