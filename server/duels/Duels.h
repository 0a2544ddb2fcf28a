#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "duels/Duel.h"
#include "wire/Channel.h"
#include "wire/Service.h"

// Matchmaking. Players connect to "/ladder/" to fight with their current team, or to "/arena/" to fight with
// the cards of their elite run. Two players who search on the same path are paired. On the ladder, they need
// similar grades, but the longer they wait, the larger the difference may be.
class Duels : public Channel {
public:
    static constexpr const char* ladderPath = "/ladder/";
    static constexpr const char* arenaPath = "/arena/";

    explicit Duels(Service& service);

    void enter(Peer& peer) override;
    void receive(Peer& peer, const std::string& text) override;
    void leave(Peer& peer) override;
    void tick() override;

private:
    // A connected player. At first, the server does not know who it is. The request for a duel contains the
    // uid and starts the search, which ends with a duel.
    struct Guest {
        // Set when the player asks for a duel. Cleared by `stopSearching`, before the server closes this
        // connection.
        std::string uid;
        std::string publicId;  // the only id that the opponent may see
        int grade = 0;
        Seconds since = 0;  // when the player connected or asked for a duel
        Duel* duel = nullptr;
        // The player's name and team, for the opponent, as they were when the search started. If the player
        // then changes the team on another device, the duel is still fought with the old team.
        Json information;

        bool hasAsked() const { return !uid.empty(); }
        bool isSearching() const { return hasAsked() && !duel; }
        void stopSearching() { uid.clear(); }
    };

    void startSearch(Peer& peer, const std::string& uid);
    void endEarlierSearch(const std::string& uid);
    bool mayDuel(const Player& player, bool isArena) const;
    Json introduce(const Player& player, bool isArena) const;
    void confirmSearch(Peer& peer);

    void pairGuests();
    using Entry = std::pair<Peer* const, Guest>;  // of `guests`
    bool canMeet(const Entry& one, const Entry& other) const;
    bool closeIfPlayerIsGone(Peer& peer);
    void beginDuel(Peer& one, Peer& other);
    Duel::Events eventsOf(bool isArena);
    void startFight(const std::string& uid, bool isArena);
    Json endFight(const std::string& uid, bool isArena, bool isWon);
    int addDispute(const std::string& uid);
    void searchAgain(Peer& peer);

    void giveUpLadderDuel(const std::string& uid);
    void leaveDuel(Peer& peer);

    Service& service;
    std::map<Peer*, Guest> guests;
    std::vector<std::unique_ptr<Duel>> duels;
    Seconds lastTick = 0;
};
