#include <fstream>

#include "Play.h"
#include "TestServer.h"

namespace {

// The program ends without warning, and the player starts it again.
class KilledTest : public testing::Test {
protected:
    const TestServer server;
    Play game{server};
};

const std::string enter = "until btn_DL\ntap OK\nstep 0.6\ntap btn_DL\n";

// The reward of a battle is paid, but its lesson has not been read: he hears it again, and is paid once.
TEST_F(KilledTest, WhoWasLearningGoesOnThere) {
    struct Moment {
        const char *begins, *killedAt;
    };
    const char* const first = "Lamplighter Tansy! I am Corvane. There is a raider at the gate.";
    const Moment moments[] = {
        {first, "Victory!"},
        {first, "To whom?"},
        {"Sparks and Skills", "Here you can read what the skill does. Then press Cast."},
        {"Sparks and Skills", "Four in a Row"},
        {"Four in a Row", "This skill asks for an ally. Press Cast, then tap Sela."},
        {"Four in a Row", "A card for you!"}};
    const std::string name = R"(tap 610 67
text \b\b\b\b\b\b\b\b\b\bTansy\n
)";
    ASSERT_TRUE(game.runAndKill(enter + "until btn_KSLC\nstep 0.5\n" + name +
                                "tap btn_KSLC\nlearn Try it. Drag this gem one place to the right.\n"));
    for (const auto& [begins, killedAt] : moments) {
        ASSERT_TRUE(game.runAndKill(enter + "until " + begins + "\nlearn " + killedAt + "\n")) << killedAt;
    }
    // The hub's first guide leads into a real battle.
    const std::string
        place = "learn This place is free. Tap it to choose a card.\n",
        order =
            "learn The first card strikes, and it is struck. Drag Osric onto Rowan: the stronger one "
            "should stand first.\n";
    ASSERT_TRUE(game.runAndKill(enter + "until btn_TJ\nstep 1\nexpect 700\n" + place));
    ASSERT_TRUE(game.runAndKill(enter + "until btn_TJ\n" + order));
    ASSERT_TRUE(game.run(enter + "until btn_TJ\n" + order + "learn\nlearn\nuntil Panel_zhupan\n"));
}

TEST_F(KilledTest, WhoLikesItQuietKeepsItQuiet) {
    const std::string record = game.folder.path / "record";
    std::ofstream(record)
        << R"({"name":"Tansy","lv":4,"guidesDone":["conquer","gacha","cards","city","task","charactor"]})";
    ASSERT_TRUE(game.runAndKill("login " + record +
                                "\nstage 9\nstep 2\ntap btn_SZ\nstep 0.5\ntap CheckBox_YX\nstep 0.1\n"));
    EXPECT_EQ(game.stored("GameSound"), "0");
    ASSERT_TRUE(game.runAndKill(enter + "until btn_TJ\nstep 1\n"));
    EXPECT_EQ(game.stored("GameSound"), "0");
}

}  // namespace
