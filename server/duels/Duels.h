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
    struct Guest {
        std::string uid;  // empty until the player asks for a duel
        int grade = 0;
        Seconds since = 0;  // when the player connected or asked for a duel
        Duel* duel = nullptr;
        // The player's name and team, for the opponent. They are stored when the search starts: even if the
        // player changes the team on another device, this one fights with the old team.
        Json information;
    };

    void giveUp(const std::string& uid);  // ends the player's ladder duel, if there is one
    void seek(Peer& peer, const std::string& uid);
    void endEarlierSearch(const std::string& uid);
    void queue(Peer& peer);
    void leaveDuel(Peer& peer);
    bool mayDuel(const Player& player, bool isArena) const;
    bool fit(const Peer& one, const Guest& first, const Peer& other, const Guest& second) const;
    void pairGuests();
    void beginDuel(Peer& one, Peer& other);
    Json introduce(const Player& player, bool isArena) const;

    Service& service;
    std::map<Peer*, Guest> guests;
    std::vector<std::unique_ptr<Duel>> duels;
    Seconds lastTick = 0;
};
