// Kills the real program at bad moments, starts it again with the same data, and checks what the player has
// lost. The tests control the game by scripts, whose commands are in host/README.md: "until" waits for a
// button, text or layout, "expect" checks that it is visible, and "learn" plays the tutorial until a text
// appears. Without a text, "learn" makes only the next touch.

#include <fstream>
#include <functional>

#include "Play.h"
#include "TestServer.h"

namespace {

const std::string logIn = "until btn_DL\ntap OK\nstep 0.6\ntap btn_DL\n";  // closes the notice, then logs in
const std::string hubOpens = "until btn_TJ\n";                             // the button for the cards
const std::string boardOpens = "until Panel_zhupan\n";

class KilledGameTest : public testing::Test {
protected:
    // Logs in as a new player with these values, opens the hub, runs the script and kills the game.
    testing::AssertionResult startAsAndKill(const std::string& player, const std::string& script) {
        const std::string jumpToHub = "stage 9\n";
        const std::string record = game.folder.path / "record";
        std::ofstream(record) << player;
        return game.killAfter("login " + record + "\n" + jumpToHub + script);
    }

    Json player() { return server.control("player", Json::object({{"uid", game.stored("uuid")}})); }

    TestServer server;
    Play game{server};
};

class KilledLessonTest : public KilledGameTest {
protected:
    // Chooses a name and begins the tutorial. Kills the game during the first lesson.
    testing::AssertionResult beginTutorial() {
        const std::string chooseName =
            "until btn_KSLC\n"
            "step 0.5\n"
            "tap 610 67\n"                           // the text field
            "text \\b\\b\\b\\b\\b\\b\\b\\b\\b\\b\n"  // deletes the suggested name
            "text Tansy\\n\n"
            "tap btn_KSLC\n";
        return game.killAfter(logIn + chooseName + "learn Try it. Drag this gem one place to the right.\n");
    }
    // Starts the game again, waits for the first text and plays until the second one. Then kills the game.
    testing::AssertionResult playAndKill(const std::string& firstText, const std::string& lastText) {
        return game.killAfter(logIn + "until " + firstText + "\nlearn " + lastText + "\n");
    }
};

// A lesson is complete, and its award paid, as soon as its battle is won. An unfinished lesson starts again.
TEST_F(KilledLessonTest, TheTutorialContinuesAfterARestart) {
    const std::string startOfLesson1 = "Lamplighter Tansy! I am Corvane. There is a raider at the gate.";
    const std::string startOfLesson2 = "Sparks and Skills", startOfLesson3 = "Four in a Row";
    ASSERT_TRUE(beginTutorial());
    ASSERT_TRUE(playAndKill(startOfLesson1, "To whom?"));  // in the story between the first two lessons
    ASSERT_TRUE(playAndKill(startOfLesson2, "Here you can read what the skill does. Then press Cast."));
    ASSERT_TRUE(playAndKill(startOfLesson2, "Victory!"));
    ASSERT_TRUE(playAndKill(startOfLesson3, "This skill asks for an ally. Press Cast, then tap Sela."));
    ASSERT_TRUE(playAndKill(startOfLesson3, "A card for you!"));  // the award

    // After the lessons, the first guide in the hub leads into a real battle.
    // A new player has 500 coins. The lessons have added 200, so each award has been paid exactly once.
    const std::string checkCoins = "expect 700\n";
    const std::string chooseCard = "learn This place is free. Tap it to choose a card.\n";
    const std::string sortCards =
        "learn The first card strikes, and it is struck. Drag Osric onto Rowan: the stronger one should "
        "stand first.\n";
    const std::string followGuideToBattle = "learn\nlearn\n" + boardOpens;  // two touches
    ASSERT_TRUE(game.killAfter(logIn + hubOpens + "step 1\n" + checkCoins + chooseCard));
    ASSERT_TRUE(game.killAfter(logIn + hubOpens + sortCards));
    ASSERT_TRUE(game.run(logIn + hubOpens + sortCards + followGuideToBattle));
}

// If a player closes the game during a battle against another player, the battle is lost. The player can then
// prepare the next one at once.
TEST_F(KilledGameTest, ClosingTheGameCountsAsADefeat) {
    const char* const experiencedPlayer = R"({
        "name":"Tansy", "lv":20, "stamina":90, "capital_city":"0", "cities":{"0":{"status":2,"cur_conquer":9}},
        "guidesDone":["conquer","gacha","cards","city","team_index_normal","team_index_special","opencity",
            "task","charactor","pvp","invade","arena_pve","arena_pvp","challenge"],
        "cards":{"1_card":{"num":1},"2_card":{"num":1},"3_card":{"num":1},"6_card":{"num":1}},
        "teams":[{"cards":["1_card","2_card","3_card","6_card"],"flag":"0"}],
        "ladder":{"grade":14,"stars":2},
        "war":{"cup":100},
        "pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"],
            "order":["1_card","2_card","3_card","6_card"]}})";
    struct Mode {
        const char* name;
        std::string openMode;                   // a script that starts in the hub
        std::string startBattle;                // a script that starts on the mode's screen
        std::function<int(const Json&)> score;  // falls after a defeat
        int scoreBefore;
    };
    // The places of the modes on their screens.
    const std::string tapArenas = "tap 1004 355\n", tapArenaAgainstComputer = "tap 660 400\n";
    const std::string tapCityWar = "tap 667 650\n", tapLadder = "tap 667 355\n";
    const std::string teamScreenOpens = "until btn_KSZD\nstep 4\n", pressStart = "tap btn_KSZD\n";
    const Mode modes[] = {
        {.name = "the arena",
         .openMode = tapArenas + "until JingJS.csb\nstep 2\n" + tapArenaAgainstComputer + teamScreenOpens,
         .startBattle = pressStart,
         .score = [](const Json& player) { return -player["pve"]["lose"].integer(); },  // counts defeats
         .scoreBefore = 0},
        {.name = "the city war",
         .openMode = tapCityWar + "until btn_SS\nstep 2\n",
         .startBattle = "tap btn_SS\n"  // searches for an opponent
                        "until btn_ZDZB\n"
                        "step 2\n"
                        "tap btn_ZDZB\n" +
                        teamScreenOpens + pressStart,
         .score = [](const Json& player) { return player["war"]["cup"].integer(); },
         .scoreBefore = 100},
        {.name = "the ladder",
         .openMode = tapLadder + teamScreenOpens,
         .startBattle = pressStart + "step 25\n",  // no other player is online, so the computer takes over
         .score = [](const Json& player) { return player["ladder"]["stars"].integer(); },
         .scoreBefore = 2},
    };
    const std::string openHub = logIn + hubOpens + "step 3\n";
    const std::string makeFirstMove = "until btn_SZ\nstep 3\nplay swap\n";
    ASSERT_TRUE(startAsAndKill(experiencedPlayer, "step 1\n"));  // creates the player
    for (const Mode& mode : modes) {
        SCOPED_TRACE(mode.name);
        EXPECT_EQ(mode.score(player()), mode.scoreBefore);
        ASSERT_TRUE(game.killAfter(openHub + mode.openMode + mode.startBattle + makeFirstMove));
        ASSERT_TRUE(game.run(openHub + mode.openMode));
        EXPECT_LT(mode.score(player()), mode.scoreBefore);
    }
}

TEST_F(KilledGameTest, TheGameIsStillMutedAfterARestart) {
    const std::string switchSoundsOff = "step 2\ntap btn_SZ\nstep 0.5\ntap CheckBox_YX\nstep 0.1\n";
    ASSERT_TRUE(startAsAndKill(
        R"({"name":"Tansy","lv":4,"guidesDone":["conquer","gacha","cards","city","task","charactor"]})",
        switchSoundsOff));
    EXPECT_EQ(game.stored("GameSound"), "0");
    ASSERT_TRUE(game.killAfter(logIn + hubOpens + "step 1\n"));
    EXPECT_EQ(game.stored("GameSound"), "0");
}

}  // namespace
