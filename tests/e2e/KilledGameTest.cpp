// Kills the real program at bad moments, starts it again with the same data, and checks what the player has
// lost. The tests control the game by scripts (`Script.h`).
#include <fstream>
#include <functional>

#include "LayoutNames.h"
#include "Play.h"
#include "Script.h"
#include "TestServer.h"

using namespace script;

namespace {

const std::string closeNotice = tap("OK") + wait(0.6);
const std::string logIn = until(loginButton) + closeNotice + tap(loginButton);
const std::string hubOpens = until(cardsButton);
const std::string boardOpens = until("Panel_zhupan");
const std::string screenSlidesIn = wait(2), teamSlidesIn = wait(4);

class KilledGameTest : public testing::Test {
protected:
    // Logs in as a new player with these values, opens the hub, runs the script and kills the game.
    testing::AssertionResult startAsAndKill(const std::string& player, const std::string& script) {
        const std::string jumpToHub = "stage 9\n";
        const std::string record = game.folder.path / "record";
        std::ofstream(record) << player;
        return game.killAfter("login " + record + "\n" + jumpToHub + script);
    }

    TestServer server;
    Play game{server};
};

// --- The tutorial

class KilledLessonTest : public KilledGameTest {
protected:
    // Chooses a name and begins the tutorial. Kills the game during the first lesson.
    testing::AssertionResult beginTutorial() {
        const engine::Vec2 nameField(610, 67);
        const std::string deleteSuggestedName = type("\\b\\b\\b\\b\\b\\b\\b\\b\\b\\b");
        const std::string chooseName = until(beginButton) + wait(0.5) + tap(nameField) + deleteSuggestedName +
                                       type("Tansy\\n") + tap(beginButton);
        return game.killAfter(logIn + chooseName +
                              learnUntil("Try it. Drag this gem one place to the right."));
    }
    // Starts the game again, waits for the first text and plays until the second one. Then kills the game.
    testing::AssertionResult playAndKill(const std::string& firstText, const std::string& lastText) {
        return game.killAfter(logIn + until(firstText) + learnUntil(lastText));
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
    const std::string checkCoins = wait(1) + expect("700");
    const std::string chooseCard = learnUntil("This place is free. Tap it to choose a card.");
    const std::string sortCards = learnUntil(
        "The first card strikes, and it is struck. Drag Osric onto Rowan: the stronger one should stand "
        "first.");
    const std::string followGuideToBattle = learnOneStep() + learnOneStep() + boardOpens;
    ASSERT_TRUE(game.killAfter(logIn + hubOpens + checkCoins + chooseCard));
    ASSERT_TRUE(game.killAfter(logIn + hubOpens + sortCards));
    ASSERT_TRUE(game.run(logIn + hubOpens + sortCards + followGuideToBattle));
}

// --- Battles

// If a player closes the game during a battle against another player, the battle is lost. The player can then
// prepare the next one at once.
class KilledBattleTest : public KilledGameTest {
protected:
    // Creates an experienced player. The game stores the login, so its next starts continue with this player.
    void SetUp() override { ASSERT_TRUE(startAsAndKill(experiencedPlayer, wait(1))); }

    // `openMode` starts in the hub, `startBattle` on the screen that it has opened. `score` falls after a
    // defeat.
    void expectDefeat(const std::string& openMode, const std::string& startBattle,
                      const std::function<int(const Json& player)>& score) {
        const std::string openHub = logIn + hubOpens + wait(3);
        const std::string makeFirstMove = until(settingsButton) + wait(3) + "play swap\n";
        const auto storedScore = [&] {
            return score(server.control("player", Json::object({{"uid", game.stored("uuid")}})));
        };
        const int scoreBefore = storedScore();
        ASSERT_TRUE(game.killAfter(openHub + openMode + startBattle + makeFirstMove));
        ASSERT_TRUE(game.run(openHub + openMode));
        EXPECT_LT(storedScore(), scoreBefore);
    }

    const std::string teamScreenOpens = until(startButton) + teamSlidesIn;

private:
    static constexpr const char* experiencedPlayer = R"({
        "name":"Tansy", "lv":20, "stamina":90, "capital_city":"0", "cities":{"0":{"status":2,"cur_conquer":9}},
        "guidesDone":["conquer","gacha","cards","city","team_index_normal","team_index_special","opencity",
            "task","charactor","pvp","invade","arena_pve","arena_pvp","challenge"],
        "cards":{"1_card":{"num":1},"2_card":{"num":1},"3_card":{"num":1},"6_card":{"num":1}},
        "teams":[{"cards":["1_card","2_card","3_card","6_card"],"flag":"0"}],
        "ladder":{"grade":14,"stars":2},
        "war":{"cup":100},
        "pve":{"step":5,"picks":["1_card","2_card","3_card","6_card"],
            "order":["1_card","2_card","3_card","6_card"]}})";
};

TEST_F(KilledBattleTest, ClosingTheGameInTheArenaCountsAsADefeat) {
    const engine::Vec2 arenas(1004, 355), arenaAgainstComputer(660, 400);
    const std::string entranceOpens = until("JingJS.csb") + screenSlidesIn;
    expectDefeat(tap(arenas) + entranceOpens + tap(arenaAgainstComputer) + teamScreenOpens, tap(startButton),
                 [](const Json& player) { return -player["pve"]["lose"].integer(); });  // counts defeats
}

TEST_F(KilledBattleTest, ClosingTheGameInTheCityWarCountsAsADefeat) {
    const engine::Vec2 cityWar(667, 650);
    const std::string findOpponent = tap(searchVictimButton) + until(raidButton) + screenSlidesIn;
    expectDefeat(tap(cityWar) + until(searchVictimButton) + screenSlidesIn,
                 findOpponent + tap(raidButton) + teamScreenOpens + tap(startButton),
                 [](const Json& player) { return player["war"]["cup"].integer(); });
}

TEST_F(KilledBattleTest, ClosingTheGameOnTheLadderCountsAsADefeat) {
    const engine::Vec2 ladder(667, 355);
    const std::string computerReplacesMissingOpponent = wait(25);
    expectDefeat(tap(ladder) + teamScreenOpens, tap(startButton) + computerReplacesMissingOpponent,
                 [](const Json& player) { return player["ladder"]["stars"].integer(); });
}

// --- Settings

TEST_F(KilledGameTest, TheGameIsStillMutedAfterARestart) {
    const char* sounds = "CheckBox_YX";
    const std::string switchSoundsOff =
        screenSlidesIn + tap(settingsButton) + wait(0.5) + tap(sounds) + wait(0.1);
    ASSERT_TRUE(startAsAndKill(
        R"({"name":"Tansy","lv":4,"guidesDone":["conquer","gacha","cards","city","task","charactor"]})",
        switchSoundsOff));
    EXPECT_EQ(game.stored("GameSound"), "0");
    ASSERT_TRUE(game.killAfter(logIn + hubOpens + wait(1)));
    EXPECT_EQ(game.stored("GameSound"), "0");
}

}  // namespace
