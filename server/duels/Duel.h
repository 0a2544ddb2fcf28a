#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "duels/Referee.h"
#include "store/Json.h"
#include "wire/Channel.h"
#include "wire/Service.h"

// A duel between two connected players. Both confirm that they are ready and receive each other's team and
// the same board. During the fight, the server passes the commands of each device on to the other device,
// which plays them, too. A `Referee` checks the commands and decides who has won.
//
// The colours of new gems come from one endless list. Each device reads it from the start at its own pace, so
// both get the same colours, no matter who asks first.
//
// A uid is secret, because it is all that a guest needs to log in. Only messages to the player's own device
// contain it. The opponent's device gets a public id instead.
class Duel {
public:
    struct Player {
        Peer* peer;  // null after the player has left the duel
        std::string uid, publicId;
        Json information;  // the player's name and team, for the opponent
    };
    // Callbacks for events of each player.
    struct Events {
        std::function<void(const std::string& uid)> started;
        // Returns the changes to the player that are sent with the result. The object may be empty.
        std::function<Json(const std::string& uid, bool isWon)> ended;
        // Called when the two devices contradict each other. Returns how often this has happened to the
        // player before.
        std::function<int(const std::string& uid)> addDispute;
        // Called when the duel cannot start because the opponent does not answer. The player has left this
        // duel and can look for another opponent.
        std::function<void(Peer& peer)> cancelled;
    };

    Duel(Service& service, Player first, Player second, Events events);

    // Handles a frame of `length` bytes.
    void receive(Peer& peer, const Json& frame, std::size_t length);
    void giveUp(const Peer& peer);  // has no effect before and after the fight
    void leave(Peer& peer);
    // Checks the timeouts. Called several times a second.
    void tick();
    bool isDeserted() const { return !sides[0].peer && !sides[1].peer; }

private:
    enum class Step { readying, informing, fighting, over };
    // The frames that have arrived from a player within a second.
    struct Traffic {
        Seconds second = 0;
        int frames = 0;
        std::size_t bytes = 0;
    };
    struct Side : Player {
        explicit Side(Player player) : Player(std::move(player)) {}

        bool hasAnswered = false;    // in the current step, see `endOfStep`
        std::size_t nextColour = 0;  // an index of `colours`
        bool isLoading = false;      // until the device sends its first heartbeat
        Seconds lastFrame = 0;       // when the last frame arrived
        Traffic traffic;
    };
    // A step ends when both players have sent `answer`. `startNext` is then called.
    struct EndOfStep {
        std::string_view answer;
        void (Duel::*startNext)();
    };

    int indexOf(const Peer& peer) const { return sides[1].peer == &peer ? 1 : 0; }
    Side& sideOf(int player) { return sides[static_cast<std::size_t>(player)]; }
    // Returns the id that stands for `player` in messages to `receiver`: the uid or the public id.
    const std::string& nameFor(int receiver, int player);
    void send(int to, const char* type, const Json& data = Json::object());

    EndOfStep endOfStep() const;
    void enter(Step next);
    void sendInformation();
    void startFight();
    Json nextColours(int player, std::size_t count);

    bool countFrame(Side& side, std::size_t length) const;
    void handle(int player, const std::string& type, const Json& data);
    void receiveAnswer(int player, const std::string& type);
    void receiveInFight(int player, const std::string& type, const Json& data);
    std::optional<int> playerNamed(const std::string& id, int sender);
    void checkFight();
    Seconds overdueSilence(const Side& side) const;

    void finish(Referee::Verdict verdict);
    void cancel();
    void returnToSearch(Side& side);
    void closeBoth();

    Service& service;
    std::array<Side, 2> sides;
    Events events;
    Referee referee;
    std::vector<int> colours;
    Step step = Step::readying;
    Seconds stepStart;
};
