#pragma once

#include <cstdint>
#include <string>

#include "Forward.h"
#include "Prelude.h"
#include "host/players/DuelMode.h"
#include "host/soak/Pace.h"
#include "host/soak/Trouble.h"

class DuelRecorder;
class PlayLayer;

// One of the two players in a duel over the network. It is a whole game without a window, in a process of its
// own, which looks for an opponent and fights until the duel is over.
//
// It prints a record of each duel (see `DuelRecord.h`). In some duels, it also freezes or disturbs its
// connection (see `Trouble`).
class Duelist {
public:
    struct Options {
        std::string server;  // "HTTP,SOCKETS": the addresses of the server
        std::string data;    // the folder that the game writes to
        int player = 0;      // 0 for one of the players, 1 for the other
        uint64_t seed = 1;
        int speed = 1;      // speed of the game and its server, as a multiple of real time
        int firstDuel = 0;  // the number of a duel determines its mode and its trouble
        int duelCount = 1;
        int delay = 0;  // delay of all messages between the two players, in milliseconds

        // Returns the arguments with which `pelmix-soak` runs this player.
        std::string commandLine() const;
    };

    explicit Duelist(const Options& options) : options(options), pace(options.speed) {}

    // Fights all duels. Returns false if the game does not start or a duel does not end.
    bool play();

private:
    enum class Ending {
        None,  // the duel is still running
        Result,
        LostConnection,
        LeftBattle,  // the game has already opened another screen, such as the login
    };

    // The parts of a duel, in this order.
    bool fight(int duelNumber);
    std::string enter(DuelMode mode);
    std::string openTeamScreen(DuelMode mode);
    void searchOpponent(DuelMode mode);
    Ending playBattle(const WeakPtr<PlayLayer>& battle, const Trouble& trouble, DuelRecorder& recorder);
    static bool swipeEarly(PlayLayer& battle);
    void recordResult(DuelMode mode, Ending ending, DuelRecorder& recorder);

    // The player's duels according to the server. Each duel is fought with a new player.
    struct Count {
        int duels;
        bool hasWon;
    };
    static Count countOnServer(DuelMode mode);
    Count waitForCount(DuelMode mode);
    std::string refreshPlayer(DuelMode mode, Ending ending);

    static Ending endingOf(const WeakPtr<PlayLayer>& battle);
    bool waitUntil(bool (*isDone)(), double longestSeconds);

    const Options options;
    Pace pace;
};
