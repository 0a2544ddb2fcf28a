#pragma once

#include <cstdint>
#include <string>

#include "Forward.h"
#include "Prelude.h"
#include "host/players/MoveChooser.h"
#include "host/soak/Pace.h"

class DuelRecorder;
class PlayLayer;

// One of the two players in a duel over the network. It is a whole game without a window, in a process of its
// own, which looks for an opponent and fights until the duel is over.
//
// It prints a record of each duel (see `DuelRecord.h`). In some duels, it also freezes or disturbs its
// connection, to test how the game copes with that.
class Duelist {
public:
    struct Options {
        std::string server;  // "HTTP,SOCKETS": the addresses of the server
        std::string data;    // the folder that the game writes to
        int player = 0;      // 0 for one of the players, 1 for the other
        uint64_t seed = 1;
        int speed = 1;  // speed of the game and its server, as a multiple of real time
        int duels = 1;
        int delay = 0;  // delay of all messages between the two players, in milliseconds
    };

    explicit Duelist(const Options& options) : options(options), pace(options.speed) {}

    // Fights all duels. Returns false if the game does not start or a duel does not end.
    bool play();

private:
    enum class Mode { Ladder, EliteArena };
    enum class Trouble {  // the last three affect the connection
        None,
        ShortFreeze,  // the game stops for a moment; the duel should continue
        LongFreeze,   // the game stops for longer than a turn
        Disconnect,
        LostMessage,
        DoubledMessage,
    };

    struct Plan {
        Mode mode = Mode::Ladder;
        Trouble trouble = Trouble::None;  // happens once
        double troubleTime = 0;           // seconds after the start of the duel
    };
    enum class Ending {
        None,  // the duel is still running
        Result,
        LostConnection,
        LeftBattle,  // the game has already opened another screen, such as the login
    };

    Plan planOf(int duel) const;

    // The parts of a duel, in this order.
    bool fight(int number);
    std::string enter(Mode mode);
    void searchOpponent(Mode mode);
    void playBattle(const Plan& plan, DuelRecorder& recorder);
    void recordResult(Mode mode, const DuelRecorder& recorder);

    // How often the server has counted this player's duels since the player was created.
    struct Count {
        int wins, duels;
    };
    Count countOnServer(Mode mode) const;
    Count waitForCount(Mode mode);
    bool refreshPlayer(Mode mode);

    void delayMessages() const;
    void makeTrouble(Trouble trouble) const;

    Ending ending() const;
    void runFrame();
    bool waitUntil(bool (*isDone)(), double longestSeconds);

    const Options options;
    Pace pace;
    CGameData* game = nullptr;

    // The current duel.
    WeakPtr<PlayLayer> battle;
    MoveChooser moves;
    double seconds = 0;  // game time since the start of the duel
};
