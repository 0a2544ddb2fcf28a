/*
 * Plays fights against a test server, lets their start or end request fail, and checks that a
 * victory is neither lost nor counted twice. A test typically logs in a new player with choose(),
 * arms a fault with spoil() before the request goes out, and then returns through giveUp(), which
 * cancels, or beKilled(), which imitates a restart. Both end in comeBack(), because a login is
 * when the game sends kept requests again. The verdict comes from the server's stored data, read
 * after lookEverywhere() has turned a battle that is still open into a defeat.
 */
#include <functional>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "NetWork/KeptRequests.h"
#include "NetWork/NetworkManager.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "Tools/SaveLoadData.h"
#include "Tools/Settings.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/io/KeyValueStore.h"
#include "host/Game.h"
#include "host/players/Pupil.h"

namespace {

// One row of the table that the loops below run through. The type alone does not identify a row,
// as both kinds of war share FightType::CityWar and differ only in their paths.
struct Fight {
    const char* what;
    int type;
    const char *start, *end;  // where its requests go
    const char* victory;      // what the server counts
};
constexpr Fight fights[] = {
    {"a stage", FightType::Conquest, "api/dungeon/start", "api/dungeon/end", "battle_won"},
    {"a stage once more", FightType::Replay, "api/dungeon/start", "api/dungeon/end", "battle_won"},
    {"a room", FightType::ChallengeRoom, "api/dungeon/start", "api/dungeon/end", "room_won"},
    {"the arena", FightType::Arena, "api/arena/start_fight", "api/arena/end_fight", "arena_won"},
    {"the ladder", FightType::Ladder, "api/pvp/start_botladder", "api/pvp/end_ladder", "duel_won"},
    {"the war", FightType::CityWar, "api/invade/start_invade", "api/invade/end_invade", "war_won"},
    {"fighting back", FightType::CityWar, "api/invade/start_defense", "api/invade/end_defense", "war_won"},
};
// These refer to rows by position, so a new or moved row must keep the arena at index 3 and
// revenge at the end. choose() recognises revenge by its address; a copy of that row would be
// treated as an ordinary fight.
const Fight &arena = fights[3], &revenge = std::end(fights)[-1];

constexpr const char* waits = "Your last battle is still waiting.\nIt begins now.";
// With the first fault the server handles the request and only its answer disappears, so a battle
// may have begun there. With the second the server never handles the request and its data stays
// unchanged.
constexpr const char *lost = R"({"do":"lose"})", *neverThere = R"({"do":"refuse"})";

// Whatever the line does at the worst moment, the player has what he would have without it.
class KeptTest : public SessionTest {
protected:
    // Null unless the current layer is a PlayLayer. win() does not check this, so it may only be
    // called once a battle is on the screen.
    static PlayLayer* battle() {
        return dynamic_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
    }
    // A new player for each fight lets the tests compare the server's counters with 1 and 0
    // instead of with earlier values. Revenge needs somebody to take revenge on, and that is the
    // player who was logged in before. With seven fights and five troubles each, the first revenge
    // belongs to Tansy 31 and its attacker is Tansy 30.
    void choose(const Fight& fight) {
        open(Stage::Login);
        const std::string before = game->myMaster->uid;
        logInAs({guidesSeen(), traveller, format(R"({"name":"Tansy %d"})", ++players)});
        if (&fight != &revenge) return chooseFight(fight.type);
        change(format(R"({"war":{"log":[{"attacker":"%s","name":"Moss"}]}})", before));
        requests->send_CityWarInfo();
        for (const char* button : {"btn_FSRZ", "btn_FS"}) {
            play(1.5f);
            tap(button);
        }
        play(2);
    }
    static void pressFight() {
        play(3.5f);  // a reminder of tasks lies over it
        tap("btn_KSZD");
        play(0.5f);
        // The message about the lost connection has a button of the same name, which sends the
        // request again. Without the second condition, a fault that strikes early would be
        // answered here and the caller would miss the message.
        if (isShown("btn_QD") && !isShown(textOf("key824"))) tap("btn_QD");  // there is room for more cards
    }
    // Waits at most 20 times half a second, so 10 seconds, for the message about the lost
    // connection. It reports nothing if the message stays away; the callers check for it
    // themselves.
    static void pressInVain() {
        pressFight();
        for (int i = 0; i < 20 && !isShown(textOf("key824")); ++i) play(0.5f);
    }
    // Waits up to 30 seconds. A failed ASSERT leaves only this function, which is why the tests
    // wrap such helpers in ASSERT_NO_FATAL_FAILURE: otherwise they would go on without a battle.
    static void reachBattle() {
        for (int i = 0; i < 60 && stage() != Stage::Battle; ++i) play(0.5f);
        ASSERT_EQ(stage(), Stage::Battle);
        play(4);
    }
    // Removes the enemies' cards wave by wave, for at most three waves. The two seconds bring
    // either the next wave or the end of the fight, and with it the report, so a fault for the
    // report must be armed before this call.
    void win() {
        for (int wave = 0; wave < 3 && battle()->isFightActive; ++wave) {
            for (const auto& card : cardsOf(game->enemyMaster->army)) {
                card->isLeave = true;
                post("cmd_fightremovedeadcard", card);
            }
            play(2);
        }
    }
    // "Cancel", then the way in once more.
    static void giveUp() {
        ASSERT_TRUE(isShown(textOf("key824")));
        tap("btn_QX");
        play(1);
        ASSERT_EQ(stage(), Stage::Login);
        comeBack();
    }
    static void comeBack() {
        tap("btn_DL");
        play(3);
    }
    // The phone ends the game, and he starts it again.
    void beKilled() {
        SceneManager::getInctanse()->RunScece(Stage::Login);
        play(0.5f);
        KeyValueStore::getInstance()->close();
        // The data object is a singleton that a real restart would build anew. The fixture's
        // pointer has to be fetched again, or the checks would read the player from before the
        // restart.
        CGameData::forget();
        game = CGameData::getInstance();
        // The requests object outlives this imitation of a restart, so its flag must be reset by
        // hand.
        requests->isLoaded = false;
        open(Stage::Login);
        tap("btn_QD");  // the news
        play(1);
        comeBack();
    }
    // Each of these screens makes a defeat of a battle that is still open.
    void lookEverywhere() {
        requests->send_checkArena("pve");
        play(1);
        requests->send_checkPvp();
        play(1);
        requests->send_CityWarInfo();
        play(1);
    }
    // The order matters: if the server still held the battle open, lookEverywhere() would make it
    // a defeat, and the counters would show it. A report that was counted twice would show as 2 in
    // the number of battles fought.
    void expectOneVictory(const Fight& fight) {
        lookEverywhere();
        EXPECT_EQ(stored()["counts"][fight.victory].number(), 1);
        EXPECT_EQ(stored()["counts"]["battle_fought"].number(), 1);
        EXPECT_EQ(stored()["pve"]["lose"].number(), 0);
        EXPECT_EQ(stored()["ladder"]["duels"].number(), fight.type == FightType::Ladder ? 1 : 0);
        EXPECT_EQ(stored()["war"]["fights"].number(), fight.type == FightType::CityWar ? 1 : 0);
        EXPECT_FALSE(KeptRequests::leftOver(game->myMaster->uid, true));
        expectBothSidesAgree();
    }

    int players = 0;
};

TEST_F(KeptTest, AVictoryCountsWhateverBecomesOfItsReport) {
    // Each entry has a fault for the report and the player's reaction to it. isToldLater separates
    // two outcomes: either the report succeeds while the battle is still on the screen, or it
    // succeeds at the next login, which tells the player and leads to the hub.
    const struct {
        const char *what, *fault;
        std::function<void()> then;
        bool isToldLater = false;
    } troubles[] = {
        {"refused", refusal,
         [] {
             ASSERT_TRUE(isShown("Not now."));
             tap("OK");  // which is enough
             play(2);
         }},
        {"answered by somebody else", R"({"do":"text","text":"<html>Welcome to our hotel</html>"})",
         [] {
             ASSERT_TRUE(isShown(textOf("key824")));
             tap("btn_QD");
             play(2);
         }},
        {"refused, the game killed", refusal, [this] { beKilled(); }, true},
        {"never there", neverThere, [] { giveUp(); }, true},
        {"its answer lost, the game killed", lost, [this] { beKilled(); }, true},
    };
    for (const Fight& fight : fights) {
        for (const auto& trouble : troubles) {
            SCOPED_TRACE(std::string(fight.what) + ", " + trouble.what);
            ASSERT_NO_FATAL_FAILURE(choose(fight));
            pressFight();
            ASSERT_NO_FATAL_FAILURE(reachBattle());
            spoil(fight.end, trouble.fault);
            win();
            ASSERT_NO_FATAL_FAILURE(trouble.then());
            EXPECT_EQ(isShown("Your last victory counts!"), trouble.isToldLater);
            EXPECT_EQ(stage(), trouble.isToldLater ? Stage::Hub : Stage::Battle);
            expectOneVictory(fight);
        }
    }
}

// A defeat in a city or its cellar costs nothing: there he stands on the hub.
TEST_F(KeptTest, WhoHasNotSeenHisBattleReadsThatItWaitsAndFightsIt) {
    for (const Fight& fight : fights) {
        SCOPED_TRACE(fight.what);
        ASSERT_NO_FATAL_FAILURE(choose(fight));
        spoil(fight.start, lost);
        ASSERT_NO_FATAL_FAILURE(pressInVain());
        ASSERT_NO_FATAL_FAILURE(giveUp());
        // Derived from the path: "api/dungeon/start" contains "dungeon", so the first three rows
        // have nothing at stake, while the arena, the ladder and both kinds of war do.
        const bool isAtStake = std::string(fight.start).find("dungeon") == std::string::npos;
        ASSERT_EQ(isShown(waits), isAtStake);
        EXPECT_EQ(stage(), isAtStake ? Stage::Login : Stage::Hub);
        if (!isAtStake) continue;
        control("clock", R"({"add":86400})");
        beKilled();
        ASSERT_TRUE(isShown(waits)) << "the next day, too";
        // "OK" sends the start request again, and this answer is lost as well. The server has then
        // received the same start twice and must still treat it as one battle, which
        // expectOneVictory() checks at the end.
        spoil(fight.start, lost);
        tap("OK");
        play(2);
        ASSERT_NO_FATAL_FAILURE(giveUp());
        ASSERT_TRUE(isShown(waits));
        tap("OK");
        ASSERT_NO_FATAL_FAILURE(reachBattle());
        win();
        play(1);
        expectOneVictory(fight);
    }
}

TEST_F(KeptTest, ABattleThatNeverBeganIsForgotten) {
    for (const Fight& fight : fights) {
        SCOPED_TRACE(fight.what);
        ASSERT_NO_FATAL_FAILURE(choose(fight));
        spoil(fight.start, neverThere);
        ASSERT_NO_FATAL_FAILURE(pressInVain());
        ASSERT_NO_FATAL_FAILURE(giveUp());
        // This holds even for fights with something at stake: without a battle on the server there
        // is nothing to continue, so the game must drop the request it kept.
        EXPECT_EQ(stage(), Stage::Hub);
        EXPECT_FALSE(KeptRequests::leftOver(game->myMaster->uid, true));
        EXPECT_EQ(stored()["battle"]["type"].text(), "");
    }
}

// It outlasts three refusals in one login, and a "Fight!" that is refused as well.
TEST_F(KeptTest, AVictoryWaitsUntilTheServerIsWellAgain) {
    // This name hides the function stage() in the rest of the test, hence Player::stage() below.
    const Fight& stage = fights[0];
    ASSERT_NO_FATAL_FAILURE(choose(stage));
    pressFight();
    ASSERT_NO_FATAL_FAILURE(reachBattle());
    spoil(stage.end, neverThere);
    win();
    spoil(stage.end, refusal);
    ASSERT_NO_FATAL_FAILURE(giveUp());
    for (int refusals = 1; refusals <= 3; ++refusals) {
        ASSERT_TRUE(isShown("Not now.")) << refusals;
        // A fault is used up by one request, so it is armed anew before "OK" triggers the next
        // attempt. The first was armed before the login, and the loop adds two. After the third
        // refusal nothing more is sent; another fault would stay behind and hit the report after
        // the restart.
        if (refusals < 3) spoil(stage.end, refusal);
        tap("OK");
        play(2);
    }
    EXPECT_EQ(Player::stage(), Stage::Hub);
    ASSERT_NO_FATAL_FAILURE(chooseFight(FightType::Arena));
    // The refused start must not take the place of the victory report that is still kept.
    spoil(arena.start, refusal);
    pressFight();
    play(1);
    ASSERT_TRUE(isShown("Not now."));
    beKilled();
    EXPECT_TRUE(isShown("Your last victory counts!"));
    expectOneVictory(stage);
}

// Or he would fight the same enemy until he wins.
TEST_F(KeptTest, WhoHasSeenHisBattleHasLostItWithTheGame) {
    ASSERT_NO_FATAL_FAILURE(choose(arena));
    pressFight();
    ASSERT_NO_FATAL_FAILURE(reachBattle());
    beKilled();
    EXPECT_EQ(stage(), Stage::Hub);
    lookEverywhere();
    EXPECT_EQ(stored()["pve"]["lose"].number(), 1);
}

// The friend who has the server goes to bed, and the player goes on alone meanwhile. Then his sister has the
// phone, and fights, too.
TEST_F(KeptTest, NoOtherServerOrPlayerHearsOfABattle) {
    const ServerProcess own({"--host", "127.0.0.2"});
    const std::string friends = Settings::current().gameServer;
    const auto playAt = [this](const std::string& address) {
        Game::useServers(address);
        NetworkManager::getInstance()->setServerAddress(Settings::current().gameServer);
        beKilled();
    };
    logInAs({guidesSeen(), traveller, R"({"name":"Moss"})"});
    const std::string sister = game->myMaster->uid;
    for (const bool isFought : {true, false}) {
        SCOPED_TRACE(isFought);
        ASSERT_NO_FATAL_FAILURE(choose(arena));
        const std::string player = game->myMaster->uid;
        if (isFought) {
            pressFight();
            ASSERT_NO_FATAL_FAILURE(reachBattle());
            // The two rounds leave different requests behind: here a report that the server has
            // not seen, below the start of a battle that the server has begun but the player has
            // not seen.
            spoil(arena.end, neverThere);
            win();
        } else {
            spoil(arena.start, lost);
            ASSERT_NO_FATAL_FAILURE(pressInVain());
        }
        ASSERT_TRUE(isShown(textOf("key824")));
        playAt("http://127.0.0.2:" + std::to_string(own.httpPort()) + "/");
        // This is the answer to a report for a battle that is not open, so it would betray that
        // the report went to the wrong server.
        EXPECT_FALSE(isShown("This battle is already over."));
        // The saved uid decides who logs in, so it must be set before playAt() restarts the game.
        SaveLoadData::getInstance()->saveUIDData(sister);
        playAt(friends);
        EXPECT_EQ(stage(), Stage::Hub);
        EXPECT_FALSE(isShown("Your last victory counts!") || isShown(waits)) << "it is not hers";
        ASSERT_NO_FATAL_FAILURE(chooseFight(FightType::Arena));
        pressFight();
        ASSERT_NO_FATAL_FAILURE(reachBattle());
        win();
        SaveLoadData::getInstance()->saveUIDData(player);
        beKilled();
        EXPECT_EQ(isShown("Your last victory counts!"), isFought);
        EXPECT_EQ(isShown(waits), !isFought);
    }
}

// What is refused for good is told once, and the way in goes on.
TEST_F(KeptTest, NobodyIsHeldUpByAReportThatComesTooLate) {
    ASSERT_NO_FATAL_FAILURE(choose(arena));
    pressFight();
    ASSERT_NO_FATAL_FAILURE(reachBattle());
    spoil(arena.end, neverThere);
    win();
    // The server now has battle 99 open, so the kept report refers to a battle that is no longer
    // the current one.
    change(R"({"battle":{"type":"arena","number":99}})");  // he has begun another one elsewhere
    ASSERT_NO_FATAL_FAILURE(giveUp());
    EXPECT_TRUE(isShown("This battle is already over."));
    tap("OK");
    play(2);
    EXPECT_EQ(stage(), Stage::Hub);
    EXPECT_EQ(stored()["battle"]["number"].number(), 99) << "that one goes on";
    // No message is confirmed after this restart, so reaching the hub shows that the refused
    // report does not hold up a second login.
    beKilled();
    EXPECT_EQ(stage(), Stage::Hub);
}

}  // namespace
