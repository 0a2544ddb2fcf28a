// Kills the real program at bad moments, starts it again with the same data, and checks what the player has
// lost. The tests control the game by scripts, whose commands are in host/README.md: "until" waits for a
// button or text, and "learn" follows the tutorial until it appears.

#include <fstream>
#include <functional>

#include "Play.h"
#include "TestServer.h"

namespace {

const std::string logIn = "until btn_DL\ntap OK\nstep 0.6\ntap btn_DL\n";  // closes the notice, then logs in
const std::string hubOpens = "until btn_TJ\n";                             // the button for the cards

class KilledGameTest : public testing::Test {
protected:
    // Creates a player from JSON, logs in and opens the hub. Then the rest of the script runs, and the game
    // is killed.
    testing::AssertionResult startAsAndKill(const std::string& player, const std::string& script) {
        const std::string record = game.folder.path / "record";
        std::ofstream(record) << player;
        return game.killAfter("login " + record + "\nstage 9\n" + script);
    }

    Json player() { return server.control("player", Json::object({{"uid", game.stored("uuid")}})); }

    TestServer server;
    Play game{server};
};

class KilledLessonTest : public KilledGameTest {
protected:
    // Chooses a name, begins the tutorial, and is killed during the first lesson.
    testing::AssertionResult beginTutorial() {
        const std::string nameField = "tap 610 67\n", deleteName = R"(\b\b\b\b\b\b\b\b\b\b)";
        return game.killAfter(logIn + "until btn_KSLC\nstep 0.5\n" + nameField + "text " + deleteName +
                              "Tansy\\n\n" + "tap btn_KSLC\n" +
                              "learn Try it. Drag this gem one place to the right.\n");
    }
    // Expects that the next start begins with a certain text. Then plays until another text.
    testing::AssertionResult continueWith(const std::string& firstText, const std::string& killedAt) {
        return game.killAfter(logIn + "until " + firstText + "\nlearn " + killedAt + "\n");
    }
};

// A lesson is complete, and its award paid, as soon as its battle is won. An unfinished lesson starts again.
TEST_F(KilledLessonTest, LessonsContinueAfterARestart) {
    const std::string lesson1 = "Lamplighter Tansy! I am Corvane. There is a raider at the gate.";
    const std::string lesson2 = "Sparks and Skills", lesson3 = "Four in a Row";
    ASSERT_TRUE(beginTutorial());
    ASSERT_TRUE(continueWith(lesson1, "To whom?"));  // in the story before the second one
    ASSERT_TRUE(continueWith(lesson2, "Here you can read what the skill does. Then press Cast."));
    ASSERT_TRUE(continueWith(lesson2, "Victory!"));
    ASSERT_TRUE(continueWith(lesson3, "This skill asks for an ally. Press Cast, then tap Sela."));
    ASSERT_TRUE(continueWith(lesson3, "A card for you!"));  // the award

    // The first guide in the hub leads into a real battle.
    const std::string coins = "expect 700\n";  // each lesson has paid its award exactly once
    const std::string chooseCard = "learn This place is free. Tap it to choose a card.\n";
    const std::string sortCards =
        "learn The first card strikes, and it is struck. Drag Osric onto Rowan: the stronger one should "
        "stand first.\n";
    const std::string startBattle = "learn\nlearn\nuntil Panel_zhupan\n";  // the board
    ASSERT_TRUE(game.killAfter(logIn + hubOpens + "step 1\n" + coins + chooseCard));
    ASSERT_TRUE(game.killAfter(logIn + hubOpens + sortCards));
    ASSERT_TRUE(game.run(logIn + hubOpens + sortCards + startBattle));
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
        const char *name, *prepare,
            *fight;  // two scripts: from the hub to the mode's screen, and into the battle
        std::function<int(const Json&)> score;  // falls after a defeat
        int scoreBefore;
    };
    const Mode modes[] = {
        {.name = "the arena",
         .prepare = "tap 1004 355\nuntil JingJS.csb\nstep 2\ntap 660 400\nuntil btn_KSZD\nstep 4\n",
         .fight = "tap btn_KSZD\n",
         .score = [](const Json& player) { return -player["pve"]["lose"].integer(); },
         .scoreBefore = 0},
        {.name = "the city war",
         .prepare = "tap 667 650\nuntil btn_SS\nstep 2\n",  // btn_SS searches for an opponent
         .fight = "tap btn_SS\nuntil btn_ZDZB\nstep 2\ntap btn_ZDZB\nuntil btn_KSZD\nstep 4\ntap btn_KSZD\n",
         .score = [](const Json& player) { return player["war"]["cup"].integer(); },
         .scoreBefore = 100},
        {.name = "the ladder",
         .prepare = "tap 667 355\nuntil btn_KSZD\nstep 4\n",
         .fight = "tap btn_KSZD\nstep 25\n",  // nobody else is there, so the computer takes over
         .score = [](const Json& player) { return player["ladder"]["stars"].integer(); },
         .scoreBefore = 2},
    };
    const std::string toHub = logIn + hubOpens + "step 3\n",
                      makeFirstMove = "until btn_SZ\nstep 3\nplay swap\n";
    ASSERT_TRUE(startAsAndKill(experiencedPlayer, "step 1\n"));
    for (const Mode& mode : modes) {
        SCOPED_TRACE(mode.name);
        EXPECT_EQ(mode.score(player()), mode.scoreBefore);
        ASSERT_TRUE(game.killAfter(toHub + mode.prepare + mode.fight + makeFirstMove));
        ASSERT_TRUE(game.run(toHub + mode.prepare));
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
