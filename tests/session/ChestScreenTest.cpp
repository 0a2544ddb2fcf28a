#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/Chests/ChestRules.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "host/NodeTree.h"

namespace {

constexpr Vec2 places[] = {{177, 260}, {507, 260}, {837, 260}, {1167, 260}};

// The chests of the ladder, with the server that keeps them.
class ChestScreenTest : public SessionTest {
protected:
    ChestScreenTest() { logInAs({}); }  // by whose clock the chests count
    ~ChestScreenTest() override { EXPECT_EQ(ownedHere(), ownedThere()); }

    // The first place stands empty-handed for hours; the others hold what is given.
    void begin(const std::string& second, const std::string& third, int diamonds = 100) {
        constexpr const char* record = R"({"lv":12,"diamond":%d,"dailyTasks":[],
            "chests":[{"status":3,"can_get_time":%ld,"award_name":"Lamp chest","award":{"coin":7}},
                      %s,%s,{"status":0}]})";
        logInAs({format(record, diamonds, game->getTimeStampStr() + 9000, second, third)});
        SceneManager::getInctanse()->RunScece(Stage::LadderChests);
        play(1);
    }
    static std::string waits(int seconds) {
        return format(R"({"status":2,"wait_time":%d,"award_name":"Oak box","quality":"b",
                          "award":{"coin":500,"card":[["9_card",1]]}})",
                      seconds);
    }
    std::string runs(long seconds) const {
        return format(R"({"status":3,"can_get_time":%ld,"award_name":"Tin box","quality":"a",
                          "award":{"coin":200}})",
                      game->getTimeStampStr() + seconds);
    }
    int status(size_t place) const { return game->chestList.at(place).status; }
    void later(long seconds) {  // for the server as for the player
        control("clock", format(R"({"add":%ld})", seconds));
        game->serverTimeOffset += static_cast<int>(seconds);
        play(1.1f);
    }
    static void closeAwards() {
        play(1.4f);
        tap("btn_GM");
        play(0.5f);
    }
};

TEST_F(ChestScreenTest, ATaskThatAChestFinishesTellsOfItsAwardAfterwards) {
    begin(runs(-1), runs(3600));
    change(R"({"dailyTasks":[{"task":6,"current":1}]})");  // open two chests
    tap(places[1]);
    play(0.2f);
    EXPECT_TRUE(isShown("opened")) << "the chest, before its rewards";
    play(0.6f);
    EXPECT_FALSE(isShown(textOf("key751")));
    closeAwards();
    EXPECT_TRUE(isShown(textOf("key751")));
    tap("btn_ZF");
    play(0.5f);
    EXPECT_FALSE(isShown(textOf("key751")));
}

TEST_F(ChestScreenTest, OneChestAfterTheOtherCountsDownAndOpens) {
    begin(waits(3600), waits(1800));
    tap(places[1]);
    EXPECT_TRUE(isShown("Oak box"));
    tap("btn_KSJS");
    play(0.5f);
    EXPECT_FALSE(isShown("btn_FH") && isShown("btn_KSJS"));
    EXPECT_EQ(status(1), ChestStatus::Counting);

    tap(places[2]);  // it has to wait, or costs diamonds
    EXPECT_FALSE(isShown("btn_KSJS"));
    EXPECT_TRUE(isShown(textOf("key581")));
    EXPECT_TRUE(isShown("8")) << "four times ten minutes have begun";
    tap("btn_LJDK");
    closeAwards();
    EXPECT_EQ(game->myMaster->diamond, 92);
    EXPECT_EQ(status(2), ChestStatus::Empty);

    tap(places[1]);
    later(3597);  // the last seconds are free: no clock is exact
    EXPECT_TRUE(isShown("2")) << "while he looks at it";
    tap("btn_FH");
    play(0.5f);
    later(4);
    EXPECT_EQ(status(1), ChestStatus::Ready) << "while he looks at it";
    tap(places[1]);
    closeAwards();
    EXPECT_EQ(status(1), ChestStatus::Empty);
    EXPECT_EQ(game->myMaster->diamond, 92);

    later(9000);
    tap(places[0]);
    closeAwards();
    EXPECT_EQ(status(0), ChestStatus::Counting) << "the first one comes again";
}

TEST_F(ChestScreenTest, TheHubCountsDownToTheNextOne) {
    begin(runs(1490), waits(600));
    SceneManager::getInctanse()->RunScece(Stage::Hub);
    play(1.2f);
    EXPECT_TRUE(textOf(shown("Text_SJWB")).starts_with("24m"));
    later(1500);
    EXPECT_FALSE(isShown("Text_SJWB")) << "it waits for him";
}

TEST_F(ChestScreenTest, ARunningChestCanBeBought) {
    begin(runs(1500), waits(600), 5);
    tap(places[1]);
    EXPECT_TRUE(isShown("160~240")) << "two hundred, more or less";
    EXPECT_FALSE(isShown(textOf("key581"))) << "it is the one that counts";
    tap("btn_LJDK");
    play(0.5f);
    EXPECT_TRUE(isShown(textOf("key587"))) << "six diamonds are wanted";
    EXPECT_EQ(status(1), ChestStatus::Counting);

    begin(runs(1500), waits(600), 6);
    tap(places[1]);
    tap("btn_LJDK");
    closeAwards();
    EXPECT_EQ(game->myMaster->diamond, 0);
    EXPECT_EQ(status(1), ChestStatus::Empty);
    for (Vec2 place : {places[0], places[1], places[3]}) {
        tap(place);
        EXPECT_FALSE(isShown("btn_LJDK") || isShown("btn_KSJS")) << "nothing to be done here";
    }
}

TEST_F(ChestScreenTest, ARefusedChestCanBeTriedAgain) {
    begin(runs(-10), waits(600));
    for (const char* path : {"api/activity/open_timing_box", "api/activity/start_ladder_timing"}) {
        SCOPED_TRACE(path);
        spoil(path, refusal);
        const bool starts = std::string(path).find("start") != std::string::npos;
        tap(places[starts ? 2 : 1]);
        if (starts) tap("btn_KSJS");
        play(0.5f);
        tap("OK");
        play(1);
        if (starts) {
            tap("btn_KSJS");
            play(0.5f);
            EXPECT_EQ(status(2), ChestStatus::Counting);
        } else {
            tap(places[1]);
            closeAwards();
            EXPECT_EQ(status(1), ChestStatus::Empty);
        }
    }
}

}  // namespace
