// Kills the game during a battle or after a change of the settings, and checks what it remembers.
#include <functional>

#include "KilledGameFixture.h"

using namespace script;

namespace {

// `until` returns as soon as a name is visible, perhaps while the screen still moves. These
// pauses, in seconds of game time, let it come to rest before a script taps a fixed place.
const std::string screenSlidesIn = wait(2), hubSlidesIn = wait(3), teamSlidesIn = wait(4);
const std::string cardsReachTheirPlaces = wait(3);

// --- Battles

// A type of fight in which a defeat costs something.
struct CostlyFight {
    std::string openScreen;                        // in the hub
    std::string startBattle;                       // on this screen
    std::function<int(const Json& player)> score;  // falls after a defeat
};

// If a player closes the game during a battle against another player, the battle is lost. The player can then
// prepare the next one at once.
class KilledBattleTest : public KilledGameFixture {
protected:
    // Starts the game three times with the same data. The first start creates the player, the
    // second is killed after one move in the battle, and the third only returns to the screen of
    // the fight. Both scores come from the server, not from the game.
    void expectDefeat(const CostlyFight& fight) {
        const std::string openFight = openHub + hubSlidesIn + fight.openScreen;
        const std::string makeFirstMove = until(settingsButton) + cardsReachTheirPlaces + play("swap");
        ASSERT_TRUE(game.killAfter(startAs(experiencedPlayer) + hubSlidesIn));
        // This must follow the first start, because `storedPlayer` needs the uuid that the game
        // stores at its login.
        const int scoreBefore = fight.score(storedPlayer());
        ASSERT_TRUE(game.killAfter(openFight + fight.startBattle + makeFirstMove));
        // Leaves out `startBattle`, so the run shows that the player gets back to this screen, and
        // no second battle can lower the score.
        ASSERT_TRUE(game.run(openFight));
        EXPECT_LT(fight.score(storedPlayer()), scoreBefore);
    }

    const std::string teamScreenOpens = until(startButton) + teamSlidesIn;

private:
    Json storedPlayer() { return server.control("player", Json::object({{"uid", game.stored("uuid")}})); }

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
    // The record counts losses, which rise. The minus sign turns them into a falling score: after
    // one loss, 0 becomes -1.
    expectDefeat({.openScreen = tap(arenas) + entranceOpens + tap(arenaAgainstComputer) + teamScreenOpens,
                  .startBattle = tap(startButton),
                  .score = [](const Json& player) { return -player["pve"]["lose"].integer(); }});
}

TEST_F(KilledBattleTest, ClosingTheGameInTheCityWarCountsAsADefeat) {
    const engine::Vec2 cityWar(667, 650);
    // The search is part of `startBattle`, so the last start in `expectDefeat` stops at the search
    // button and looks for no new opponent.
    const std::string findOpponent = tap(searchVictimButton) + until(raidButton) + screenSlidesIn;
    expectDefeat({.openScreen = tap(cityWar) + until(searchVictimButton) + screenSlidesIn,
                  .startBattle = findOpponent + tap(raidButton) + teamScreenOpens + tap(startButton),
                  .score = [](const Json& player) { return player["war"]["cup"].integer(); }});
}

TEST_F(KilledBattleTest, ClosingTheGameOnTheLadderCountsAsADefeat) {
    const engine::Vec2 ladder(667, 355);
    // No second player takes part in this test, so the script lets 25 seconds pass until the
    // computer steps in.
    const std::string computerReplacesMissingOpponent = wait(25);
    expectDefeat({.openScreen = tap(ladder) + teamScreenOpens,
                  .startBattle = tap(startButton) + computerReplacesMissingOpponent,
                  .score = [](const Json& player) { return player["ladder"]["stars"].integer(); }});
}

// --- Settings

class KilledGameTest : public KilledGameFixture {};

TEST_F(KilledGameTest, TheGameIsStillMutedAfterARestart) {
    constexpr const char* player =
        R"({"name":"Tansy","lv":4,"guidesDone":["conquer","gacha","cards","city","task","charactor"]})";
    constexpr const char *soundCheckBox = "CheckBox_YX", *isOff = "0";
    const std::string settingsOpen = wait(0.5), soundsStop = wait(0.1);
    const std::string switchSoundsOff = tap(settingsButton) + settingsOpen + tap(soundCheckBox) + soundsStop;
    // The kill comes 0.1 seconds of game time after the tap, so the setting must be stored at once
    // and not when the game closes.
    ASSERT_TRUE(game.killAfter(startAs(player) + hubSlidesIn + switchSoundsOff));
    EXPECT_EQ(game.stored("GameSound"), isOff);
    // This start does not touch the check box. It shows that a start does not overwrite the stored
    // value.
    ASSERT_TRUE(game.killAfter(openHub + hubSlidesIn));
    EXPECT_EQ(game.stored("GameSound"), isOff);
}

}  // namespace
