// Opening a city, conquering it stage by stage, and fighting its battles again.
#include <algorithm>
#include <set>

#include "CityFixture.h"
#include "engine/scene/Node.h"

namespace {

constexpr const char* rewardBox = "A chest!";  // opens on the map after some of the stages

class ConquestTest : public CityFixture {
protected:
    static constexpr int firstOpenStage = 2;  // The player has already won stage 1.

    // Replies replace the city's record, so it is read again each time.
    int nextStage() const { return game->getTargetIndexCurentCityData("1")->curConquer; }
    // On the map of every city, the buttons are called "btn_1_0", "btn_1_1" and so on.
    static void tapStage(int number) { tap(format("btn_1_%d", number - 1)); }
    void winStage(int number) {
        change(R"({"stamina":90})");
        tapStage(number);
        fight(Outcome::Victory);
        EXPECT_EQ(nextStage(), number + 1);
    }
};

TEST_F(ConquestTest, OpeningACityRequiresALevelAndCostsGold) {
    CurentCityData* city = game->getTargetIndexCurentCityData("2");
    const int level = city->needUserLevel, price = game->OpenCityCostCoin(city);
    const std::string levelTooLow = format("Reach level %d to open this city.", level);
    const std::string tooLittleGold = format("You have %d gold. This costs more.", price - 1);
    const struct {
        const char* what;
        int level, gold;
        std::string refusal;
    } cases[] = {{"level too low", level - 1, price, levelTooLow},
                 {"one coin short", level, price - 1, tooLittleGold},
                 {"exactly enough", level, price, ""}};
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        const bool opens = one.refusal.empty();
        logInAs({guidesSeen(), conqueror, withCity("1", CityStatus::Conquered),
                 withCity("2", CityStatus::Closed), format(R"({"lv":%d,"coin":%d})", one.level, one.gold)});
        openCity("2", Stage::OpenCity);
        tap(openRoadButton);
        EXPECT_EQ(heard("common_city_open.mp3"), opens ? 1 : 0);
        play(1);
        for (const std::string& message : {levelTooLow, tooLittleGold})
            EXPECT_EQ(isShown(message), message == one.refusal) << message;
        EXPECT_EQ(game->getTargetIndexCurentCityData("2")->status,
                  opens ? CityStatus::BeingConquered : CityStatus::Closed);
        EXPECT_EQ(game->myMaster->coin, opens ? 0 : one.gold);
        expectServerAgrees();
    }
}

TEST_F(ConquestTest, TappingTheRewardBoxOfALaterStageShowsItsContents) {
    const int stage = game->getCurrentConquerBoxAward("1").front();
    openCity("1", Stage::ConquestMap);
    tapAndWait(format("Image_1_%d", stage - 1));
    for (const itemMap& item : game->getCurrentConquerBoxAwardList("1", stage))
        EXPECT_TRUE(isShown(std::to_string(item.count))) << item.name;
}

TEST_F(ConquestTest, AfterADefeatTheNextStageStaysTheSame) {
    openCity("1", Stage::ConquestMap);
    tapStage(firstOpenStage);
    fight(Outcome::Defeat);
    EXPECT_EQ(nextStage(), firstOpenStage);
}

TEST_F(ConquestTest, ACityIsConqueredStageByStage) {
    const int lastStage = game->getCurrentCityConquerNUm("1");
    const auto stagesWithBox = game->getCurrentConquerBoxAward("1");
    openCity("1", Stage::ConquestMap);
    for (int stage = firstOpenStage; stage < lastStage; ++stage) {
        SCOPED_TRACE(stage);
        winStage(stage);
        openCity("1", Stage::ConquestMap);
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
    openCity("1", Stage::ConquestMap);
    tapStage(firstOpenStage);
    std::set<std::string> sides;
    for (const TalkDialogue* line : game->getTalkStringFromData("1", 2, true)) {
        SCOPED_TRACE(line->text);
        ASSERT_TRUE(isShown(line->text));
        const bool isHeroSpeaking = line->side == "0";
        EXPECT_EQ(shown(heroInStory)->getColor() == notDimmed, isHeroSpeaking);
        EXPECT_EQ(shown(guestInStory)->getColor() == notDimmed, !isHeroSpeaking);
        EXPECT_EQ(isShown("Image_MZBG"), isHeroSpeaking) << "the hero's name";
        tap(Vec2(667, 300));  // shows the next line
        sides.insert(line->side);
    }
    EXPECT_EQ(sides.size(), 2u) << "Both characters have spoken.";
}

TEST_F(ConquestTest, AReplayedBattleLeadsBackToTheReplays) {
    openCity("0", Stage::Replays);
    tapStage(3);
    skipStory(Stage::TeamFormation);
    startFight();
    EXPECT_EQ(stored()["battle"]["stage"].number(), 3) << "The chosen stage is fought.";
    finishFight(Outcome::Victory);
    awaitStage(Stage::Replays);
    expectServerAgrees();
}

}  // namespace
