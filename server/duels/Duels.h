#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "duels/Duel.h"
#include "wire/Channel.h"
#include "wire/Service.h"

// Where players look for a duel: behind "/ladder/" with their current team, behind "/arena/" with the picks
// of their elite run. Two who wait on one path are paired; on the ladder their grades must be near, less so
// the longer they wait, and soon not at all.
class Duels : public Channel {
public:
    static constexpr const char* ladderPath = "/ladder/";
    static constexpr const char* arenaPath = "/arena/";

    explicit Duels(Service& service);

    void enter(Peer& peer) override;
    void hear(Peer& peer, const std::string& text) override;
    void leave(Peer& peer) override;
    void tick() override;

private:
    struct Guest {
        std::string uid;  // empty until he asked for a duel
        int grade = 0;
        Seconds since = 0;  // he came, or asked
        Duel* duel = nullptr;
        // What his opponent is told: his device fights with the team that he had when he asked, whatever he
        // changes meanwhile on another one.
        Json information;
    };

    void giveUp(const std::string& uid);  // his ladder duel, if one is open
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
    Seconds ticked = 0;
};
