#pragma once

#include <array>
#include <string>
#include <vector>

#include "duels/DuelTurns.h"
#include "store/Json.h"
#include "wire/Channel.h"
#include "wire/Service.h"

// One duel between two connected players: both say that they are there, learn of each other, get the same
// board and the same colours, and then play what the other's device reports.
//
// Colours come from one endless row, and each player reads on from his own place in it. Both devices draw the
// same colours that way, whichever of them asks first and however often.
//
// Nobody learns the other's uid: "attacker" and "winner" are the reader's own uid where he himself is meant,
// and a public id otherwise.
class Duel {
public:
    struct Player {
        Peer* peer;
        std::string uid, publicId;
        Json information;  // what the other is told
    };
    // What comes of it, for each player.
    struct Outcome {
        std::function<void(const std::string& uid)> begins;
        // Returns the "update_userInfo" that goes with the result; empty for none.
        std::function<Json(const std::string& uid, bool isWon)> ends;
        // The two tell different things of it. Returns how many duels of this player ended like that before.
        std::function<int(const std::string& uid)> disputed;
        // It does not begin, since the other one is not there. The duel forgets the peer.
        std::function<void(Peer& peer)> fails;
    };

    Duel(Service& service, Player first, Player second, Outcome outcome);

    void hear(Peer& peer, const Json& frame, std::size_t length);
    void giveUp(const Peer& peer);  // nothing unless they fight
    void leave(Peer& peer);
    // Called a few times a second: silence ends a duel.
    void tick();
    bool isDeserted() const { return !sides[0].peer && !sides[1].peer; }

private:
    enum class Step { readying, informing, fighting, over };
    struct Side : Player {
        explicit Side(Player player) : Player(std::move(player)) {}

        bool hasAnswered = false;                    // the running step
        std::size_t place = 0;                       // in the row of colours
        Seconds heard = 0;                           // the last frame since the fight began, 0 for none
        Seconds claimed = 0;                         // when he named himself the winner
        std::int64_t life = 0;                       // of his cards, as last reported
        std::int64_t firstOwnLife = 0, ownLife = 0;  // as he reported it himself, first and last
        bool hasStruck = false;                      // moved or cast since the other was last reported alive
        int mistakes = 0;
        Seconds second = 0;  // the running one, and how much came in it
        int frames = 0;
        std::size_t bytes = 0;
    };

    int indexOf(const Peer& peer) const { return sides[1].peer == &peer ? 1 : 0; }
    void send(int to, const char* type, const Json& data);
    void sendBoth(const char* type) { send(0, type, Json::object()), send(1, type, Json::object()); }
    // True when both have answered the running step; the next one begins then.
    bool answered(int index, Step next);
    void inform();
    void begin();
    Json nextColours(int index, std::size_t count);
    bool floods(Side& side, std::size_t length) const;
    void play(int index, const Json& command);
    void noteMistake(int index);
    void noteCommand(int index, const Json& command);
    void claim(int index, const Json& data);
    bool isNearDefeat(const Side& side) const;
    int stronger() const;
    int wakeful();
    int believed(int otherwise);
    void watchFight();
    Seconds silenceOf(const Side& side) const;
    void finish(int winner, const char* reason);
    void fail();
    void closeBoth();

    Service& service;
    std::array<Side, 2> sides;
    Outcome outcome;
    std::vector<int> colours;
    Step step = Step::readying;
    Seconds since;  // the step began
    Seconds lastCommand = 0;
    int attacker = 0;  // moves first
    DuelTurns turns;
};
