/*
 * Kills the game in the tutorial, in battles and after a change of the settings, then starts it
 * again with the same data and checks what is left. The scripts are plain text with one command a
 * line, and a start that continues with a known player begins with `enter`. Progress is checked by
 * the texts on the screen, the sound setting in the game's own store, and defeats in the player's
 * record on the server.
 */
#include <fstream>
#include <functional>

#include "Play.h"
#include "TestServer.h"

namespace {

// The game is killed without warning, and the player starts it again.
class KilledTest : public testing::Test {
protected:
    TestServer server;
    // `game` keeps a reference to `server`, so it must be declared after it: members are created
    // in this order and destroyed in reverse.
    Play game{server};
};

const std::string enter = "until btn_DL\ntap OK\nstep 0.6\ntap btn_DL\n";

// A lesson is complete, and its award paid, as soon as its battle is won. An unfinished lesson starts again.
TEST_F(KilledTest, LessonsContinueAfterARestart) {
    struct Moment {
        const char *firstText, *killedAt;
    };
    const char* const first = "Lamplighter Tansy! I am Corvane. There is a raider at the gate.";
    // Each row is one start: the text that it must reach first, and the text at which it is
    // killed. The first kill in "Sparks and Skills" interrupts the lesson, so the next row expects
    // it again. The kill at "Victory!" comes after the battle is won, so the row after that
    // expects "Four in a Row".
    const Moment moments[] = {
        {first, "To whom?"},
        {"Sparks and Skills", "Here you can read what the skill does. Then press Cast."},
        {"Sparks and Skills", "Victory!"},
        {"Four in a Row", "This skill asks for an ally. Press Cast, then tap Sela."},
        {"Four in a Row", "A card for you!"}};
    // In a raw string the backslashes stay as they are, so the driver receives \b and \n as text.
    // The real line breaks end the two commands.
    const std::string name = R"(tap 610 67
text \b\b\b\b\b\b\b\b\b\bTansy\n
)";
    ASSERT_TRUE(game.runAndKill(enter + "until btn_KSLC\nstep 0.5\n" + name +
                                "tap btn_KSLC\nlearn Try it. Drag this gem one place to the right.\n"));
    for (const auto& [firstText, killedAt] : moments) {
        ASSERT_TRUE(game.runAndKill(enter + "until " + firstText + "\nlearn " + killedAt + "\n")) << killedAt;
    }
    // The first guide in the hub leads into a real battle.
    const std::string
        place = "learn This place is free. Tap it to choose a card.\n",
        order =
            "learn The first card strikes, and it is struck. Drag Osric onto Rowan: the stronger one "
            "should stand first.\n";
    // The player must own 700 here, although two of the lessons were started more than once: an
    // award that is paid twice or lost would change the sum.
    ASSERT_TRUE(game.runAndKill(enter + "until btn_TJ\nstep 1\nexpect 700\n" + place));
    ASSERT_TRUE(game.runAndKill(enter + "until btn_TJ\n" + order));
    ASSERT_TRUE(game.run(enter + "until btn_TJ\n" + order + "learn\nlearn\nuntil Panel_zhupan\n"));
}

// If a player closes the game during a battle against another player, the battle is lost. The next one can
// start at once.
TEST_F(KilledTest, ClosingTheGameCountsAsADefeat) {
    const std::string record = game.folder.path / "record";
    // The temporary stream closes the file at the end of this statement, so the record is complete
    // before the driver reads it.
    std::ofstream(record)
        << R"({"name":"Tansy","lv":20,"stamina":90,"capital_city":"0","cities":{"0":{"status":2,"cur_conquer":9}},
            "guidesDone":["conquer","gacha","cards","city","team_index_normal","team_index_special","opencity",
            "task","charactor","pvp","invade","arena_pve","arena_pvp","challenge"],
            "ladder":{"grade":14,"stars":2},"war":{"cup":100},
            "cards":{"1_card":{"num":1},"2_card":{"num":1},"3_card":{"num":1},"6_card":{"num":1}},
            "teams":[{"cards":["1_card","2_card","3_card","6_card"],"flag":"0"}],
            "pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"],
            "order":["1_card","2_card","3_card","6_card"]}})";
    const std::string hub = "until btn_TJ\nstep 3\n";
    // `path` leads to a screen and `fight` starts the battle there. They are separate because the
    // start after the kill uses `path` alone. `before` follows from the record above: a cup of
    // 100, 2 stars and no losses.
    const struct {
        const char *name, *path, *fight;
        std::function<int(const Json&)> standing;
        int before;
    } modes[] = {
        {"the arena", "tap 1004 355\nuntil JingJS.csb\nstep 2\ntap 660 400\nuntil btn_KSZD\nstep 4\n",
         "tap btn_KSZD\n", [](const Json& player) { return -player["pve"]["lose"].integer(); }, 0},
        {"the war", "tap 667 650\nuntil btn_SS\nstep 2\n",
         "tap btn_SS\nuntil btn_ZDZB\nstep 2\ntap btn_ZDZB\nuntil btn_KSZD\nstep 4\ntap btn_KSZD\n",
         [](const Json& player) { return player["war"]["cup"].integer(); }, 100},
        {"the ladder", "tap 667 355\nuntil btn_KSZD\nstep 4\n", "tap btn_KSZD\nstep 25\n",
         [](const Json& player) { return player["ladder"]["stars"].integer(); }, 2},
    };
    ASSERT_TRUE(game.runAndKill("login " + record + "\nstage 9\nstep 1\n"));
    for (const auto& mode : modes) {
        SCOPED_TRACE(mode.name);
        const auto standing = [&] {
            return mode.standing(server.control("player", Json::object({{"uid", game.stored("uuid")}})));
        };
        // All modes share one player. This fails if an earlier mode has changed the number of this
        // one, for example if the arena had lowered the cup.
        EXPECT_EQ(standing(), mode.before);
        ASSERT_TRUE(
            game.runAndKill(enter + hub + mode.path + mode.fight + "until btn_SZ\nstep 3\nplay swap\n"));
        ASSERT_TRUE(game.run(enter + hub + mode.path));
        EXPECT_LT(standing(), mode.before);
    }
}

TEST_F(KilledTest, TheGameStaysMuted) {
    const std::string record = game.folder.path / "record";
    std::ofstream(record)
        << R"({"name":"Tansy","lv":4,"guidesDone":["conquer","gacha","cards","city","task","charactor"]})";
    ASSERT_TRUE(game.runAndKill("login " + record +
                                "\nstage 9\nstep 2\ntap btn_SZ\nstep 0.5\ntap CheckBox_YX\nstep 0.1\n"));
    EXPECT_EQ(game.stored("GameSound"), "0");
    // Opens the hub without touching the check box, to see that a start does not reset the
    // setting.
    ASSERT_TRUE(game.runAndKill(enter + "until btn_TJ\nstep 1\n"));
    EXPECT_EQ(game.stored("GameSound"), "0");
}

}  // namespace
