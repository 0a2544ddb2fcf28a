#pragma once

#include <string>

#include "CoreFight/PlayLayer.h"
#include "NetWork/KeptRequests.h"
#include "NetWork/NetworkManager.h"
#include "SessionTest.h"
#include "engine/base/Format.h"
#include "engine/io/KeyValueStore.h"

// A type of fight, with its requests and its counter on the server.
struct Fight {
    const char* what;
    int type;
    // The paths of its requests, and the server's counter for its victories.
    const char *start = "api/dungeon/start", *end = "api/dungeon/end", *victories = "battle_won";
    bool isRevenge = false;
    // If a defeat costs nothing, the game does not keep the request that starts the battle.
    bool isDefeatFree = false;
};
inline constexpr Fight conquest{.what = "a stage", .type = FightType::Conquest, .isDefeatFree = true};
inline constexpr Fight replay{.what = "a replay", .type = FightType::Replay, .isDefeatFree = true};
inline constexpr Fight room{
    .what = "a room", .type = FightType::ChallengeRoom, .victories = "room_won", .isDefeatFree = true};
inline constexpr Fight arena{
    .what = "the arena",
    .type = FightType::Arena,
    .start = "api/arena/start_fight",
    .end = "api/arena/end_fight",
    .victories = "arena_won",
};
inline constexpr Fight ladder{
    .what = "the ladder",
    .type = FightType::Ladder,
    .start = "api/pvp/start_botladder",
    .end = "api/pvp/end_ladder",
    .victories = "duel_won",
};
inline constexpr Fight raid{
    .what = "a raid",
    .type = FightType::CityWar,
    .start = "api/invade/start_invade",
    .end = "api/invade/end_invade",
    .victories = "war_won",
};
inline constexpr Fight revenge{
    .what = "revenge for a raid",
    .type = FightType::CityWar,
    .start = "api/invade/start_defense",
    .end = "api/invade/end_defense",
    .victories = "war_won",
    .isRevenge = true,
};
inline constexpr Fight fights[] = {conquest, replay, room, arena, ladder, raid, revenge};

// The messages that the player reads after the next login.
inline constexpr const char* victoryCounts = "Your last victory counts!";
inline constexpr const char* battleWaits = "Your last battle is still waiting.\nIt begins now.";

// A player whose requests fail when a fight starts or ends. The game keeps these requests and sends them
// again.
class KeptRequestsFixture : public SessionTest {
protected:
    // Logs in a new player and opens the team screen for this fight.
    void openTeamFor(const Fight& fight) {
        open(Stage::Login);
        const std::string previousPlayer = game->myMaster->uid;  // "" before the first fight of a test
        logInAs({guidesSeen(), traveller, format(R"({"name":"Tansy %d"})", ++players)});
        if (fight.isRevenge) {
            openTeamForRevenge(previousPlayer);
        } else {
            openTeamForFight(fight.type);
        }
    }
    void openTeamForRevenge(const std::string& attacker) {
        change(format(R"({"war":{"log":[{"attacker":"%s","name":"Moss"}]}})", attacker));
        requests->send_CityWarInfo();
        for (const char* button : {raidLogButton, fightBackButton}) {
            awaitShown(button);
            tap(button);
        }
        skipStory(Stage::TeamFormation);
    }
    void start(const Fight& fight) {
        openTeamFor(fight);
        pressStart();
        awaitBattle();
    }
    void win() {
        constexpr int mostWaves = 3;               // of enemies
        constexpr float secondsUntilNextWave = 2;  // or until the game reports the victory
        for (int wave = 0; wave < mostWaves && battle()->isFightActive; ++wave) {
            endBattle(Outcome::Victory);
            play(secondsUntilNextWave);
        }
    }
    void winWithFault(const Fight& fight, const char* fault) {
        start(fight);
        spoil(fight.end, fault);
        win();
    }
    void startWithFault(const Fight& fight, const char* fault) {
        openTeamFor(fight);
        spoil(fight.start, fault);
        pressStart();
        awaitShown(connectionLost);
    }

    static void cancelRequestAndLogIn() {
        cancelRequest();
        pressLogin();
    }
    // The phone closes the app without a warning, and the player starts it again.
    void restartGame() {
        open(Stage::Login);
        KeyValueStore::getInstance()->close();
        CGameData::forget();
        requests->isLoaded = false;
        open(Stage::Login);
        tapAndWait(okButton);  // closes the notices
        pressLogin();
    }

    // Sends the requests of the screens that make the server count unfinished battles as defeats.
    void letServerCountDefeats() {
        requests->send_checkArena("pve");
        settle();
        requests->send_checkPvp();
        settle();
        requests->send_CityWarInfo();
        settle();
    }
    // Also expects that the server never counts the same battle as a defeat.
    void expectOneVictory(const Fight& fight) {
        letServerCountDefeats();
        EXPECT_EQ(stored()["counts"][fight.victories].number(), 1);
        EXPECT_EQ(stored()["counts"]["battle_fought"].number(), 1);
        EXPECT_EQ(stored()["pve"]["lose"].number(), 0);
        EXPECT_EQ(stored()["ladder"]["duels"].number(), fight.type == FightType::Ladder ? 1 : 0);
        EXPECT_EQ(stored()["war"]["fights"].number(), fight.type == FightType::CityWar ? 1 : 0);
        expectNothingKept();
        expectServerAgrees();
    }
    void expectNothingKept() const {
        EXPECT_FALSE(KeptRequests::leftOver(game->myMaster->uid, /*isBattleOpen=*/true));
    }

    int players = 0;
};
