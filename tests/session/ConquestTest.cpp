// Opening a city, conquering it stage by stage, and fighting its battles again.
#include <algorithm>
#include <set>

#include "CityFixture.h"
#include "Sounds.h"
#include "engine/scene/Node.h"

namespace {

// Plays cities through a game and its server: opening a closed city, conquering one stage by
// stage, watching a story and fighting a battle again. The opening tests log in with a chosen
// level and gold, then check the city's status, the sound and the gold. The conquest tests start
// with stage 1 won, so each fight begins at the next open stage and the result is read from the
// city's record. Several tests end by checking that the server agrees with the game.
constexpr const char* rewardBox = "A chest!";  // opens on the map after some of the stages

// --- Opening a city

class OpenCityTest : public CityFixture {
protected:
    // Only city 2 is closed. The tests pass the exact level and price, or one less of either, so a
    // single condition decides the result.
    void pressOpen(int playerLevel, int gold) {
        logInAs({guidesSeen(), conqueror, withCity("1", CityStatus::Conquered),
                 withCity("2", CityStatus::Closed), format(R"({"lv":%d,"coin":%d})", playerLevel, gold)});
        openCity("2", Stage::OpenCity);
        tap(openRoadButton);
    }
    // A refusal must leave no trace: no sound, the city still closed, and the same state on the
    // server.
    void expectRefusal(const std::string& message) {
        EXPECT_TRUE(isShown(message)) << message;
        EXPECT_EQ(heard(openingSound), 0);
        EXPECT_EQ(city().status, CityStatus::Closed);
        expectServerAgrees();
    }
    // Replies replace the city's record, so it is read again each time.
    CurentCityData& city() const { return *game->getTargetIndexCurentCityData("2"); }

    static constexpr const char* openingSound = "common_city_open.mp3";
    // Both values are read while the fixture is built, before pressOpen logs in with a level and
    // gold derived from them.
    const int level = city().needUserLevel, price = game->OpenCityCostCoin(&city());
};

TEST_F(OpenCityTest, OpeningACityCostsGold) {
    pressOpen(level, price);
    EXPECT_EQ(heard(openingSound), 1);
    awaitStage(Stage::ConquestMap);
    EXPECT_EQ(city().status, CityStatus::BeingConquered);
    EXPECT_EQ(game->myMaster->coin, 0);
    expectServerAgrees();
}

TEST_F(OpenCityTest, APlayerWithOneCoinTooFewCannotOpenACity) {
    pressOpen(level, price - 1);
    expectRefusal(format("You have %d gold. This costs more.", price - 1));
    EXPECT_EQ(game->myMaster->coin, price - 1);
}

TEST_F(OpenCityTest, APlayerWhoseLevelIsTooLowCannotOpenACity) {
    pressOpen(level - 1, price);
    expectRefusal(format("Reach level %d to open this city.", level));
    EXPECT_EQ(game->myMaster->coin, price);
}

// --- Conquering a city

class ConquestTest : public CityFixture {
protected:
    static constexpr int firstOpenStage = 2;  // The player has already won stage 1.

    // Replies replace the city's record, so it is read again each time.
    int nextStage() const { return game->getTargetIndexCurentCityData("1")->curConquer; }
    // On the map of every city, the buttons are called "btn_1_0", "btn_1_1" and so on.
    static void tapStage(int number) { tap(format("btn_1_%d", number - 1)); }
    // Stamina is set before every fight, so a long run of stages does not depend on what earlier
    // fights left. The check also holds for the last stage, where the next stage becomes one more
    // than the city has.
    void winStage(int number) {
        change(R"({"stamina":90})");
        tapStage(number);
        fight(Outcome::Victory);
        EXPECT_EQ(nextStage(), number + 1);
    }
};

TEST_F(ConquestTest, TappingTheRewardBoxOfALaterStageShowsItsContents) {
    const int stage = game->getCurrentConquerBoxAward("1").front();
    openCity("1", Stage::ConquestMap);
    // Pictures count from 0 like the buttons, so the box of stage 3 would be "Image_1_2".
    tapAndWait(format("Image_1_%d", stage - 1));
    for (const itemMap& item : game->getCurrentConquerBoxAwardList("1", stage))
        EXPECT_TRUE(isShown(std::to_string(item.count))) << item.name;
}

TEST_F(ConquestTest, ADefeatDoesNotUnlockTheNextStage) {
    openCity("1", Stage::ConquestMap);
    tapStage(firstOpenStage);
    fight(Outcome::Defeat);
    EXPECT_EQ(nextStage(), firstOpenStage);
}

TEST_F(ConquestTest, ACityIsConqueredStageByStage) {
    const int lastStage = game->getCurrentCityConquerNUm("1");
    const auto stagesWithBox = game->getCurrentConquerBoxAward("1");
    openCity("1", Stage::ConquestMap);
    // The last stage is won after the loop, because that victory leads through a story to the
    // world map.
    for (int stage = firstOpenStage; stage < lastStage; ++stage) {
        SCOPED_TRACE(stage);
        winStage(stage);
        openCity("1", Stage::ConquestMap);
        // Stages without a box are checked too, so a box that appears too often also fails.
        const bool hasBox = std::ranges::count(stagesWithBox, stage) > 0;
        EXPECT_EQ(isShown(rewardBox), hasBox);
        if (hasBox) tap("OK");
    }
    winStage(lastStage);
    EXPECT_TRUE(game->IsCityConquered("1"));
    skipStory(Stage::WorldMap);
    awaitShown(rewardBox);
    tap("OK");
    openCity("1", Stage::CityHub);
    EXPECT_TRUE(isShown(challengeButton));
    expectServerAgrees();
}

TEST_F(ConquestTest, AStoryDimsTheCharacterWhoIsNotSpeaking) {
    constexpr Color3B notDimmed;  // white
    constexpr const char* hero = "0";
    constexpr Vec2 anywhere{667, 300};
    openCity("1", Stage::ConquestMap);
    tapStage(firstOpenStage);
    std::set<std::string> sides;
    constexpr bool isBeforeBattle = true;
    for (const TalkDialogue* line : game->getTalkStringFromData("1", firstOpenStage, isBeforeBattle)) {
        SCOPED_TRACE(line->text);
        ASSERT_TRUE(isShown(line->text));
        const bool isHeroSpeaking = line->side == hero;
        EXPECT_EQ(shown(heroInStory)->getColor() == notDimmed, isHeroSpeaking);
        EXPECT_EQ(shown(guestInStory)->getColor() == notDimmed, !isHeroSpeaking);
        EXPECT_EQ(isShown("Image_MZBG"), isHeroSpeaking) << "the hero's name";
        tap(anywhere);  // shows the next line
        sides.insert(line->side);
    }
    // Without this check, a story with no lines or only one speaker would pass the loop without
    // testing both cases.
    EXPECT_EQ(sides.size(), 2u) << "Both characters have spoken.";
}

TEST_F(ConquestTest, AReplayedBattleLeadsBackToTheReplays) {
    constexpr int chosenStage = 3;
    openCity("0", Stage::Replays);
    tapStage(chosenStage);
    skipStory(Stage::TeamFormation);
    startFight();
    // The record is read while the battle is under way, to show that the server was told the
    // chosen stage.
    EXPECT_EQ(stored()["battle"]["stage"].number(), chosenStage);
    finishFight(Outcome::Victory);
    awaitStage(Stage::Replays);
    expectServerAgrees();
}

}  // namespace
