#pragma once

#include <array>
#include <functional>
#include <optional>
#include <string_view>

#include "duels/DuelTurns.h"
#include "store/Clock.h"
#include "store/Json.h"

// Why a fight has ended. The client has a text for most of these reasons.
namespace duelEnds {

constexpr const char* normal = "normal";
constexpr const char* lastRound = "reach_max_round";
// Also used after cheating, for which the client has no text.
constexpr const char* gaveUp = "cancel-fighting";
constexpr const char* lostConnection = "network-error: msg is None";
constexpr const char* tookTooLong = "Too long time no-msg-in-or-out";

}  // namespace duelEnds

// Decides who wins the fight of a duel. Both devices calculate the whole fight and report what has happened,
// but a modified client may lie. The referee checks the commands, compares the reports, and believes a
// player's claim only if the opponent or the reports support it. It knows nothing about connections.
class Referee {
public:
    struct Verdict {
        int winner;
        const char* reason;  // one of `duelEnds`
    };

    // `addDispute` is called for each player if the two devices contradict each other. It returns how often
    // this has happened to the player before.
    Referee(int maxTurns, std::function<int(int player)> addDispute);

    // Starts the fight. `first` has the first turn.
    void begin(int first, Seconds now);
    // Checks a command. Returns true if the opponent's device has to play it.
    bool accept(int player, const Json& command, Seconds now);
    // Handles a player's message that the fight is over. `winner` is empty if the message names neither
    // player.
    void hearEnd(int player, std::optional<int> winner, std::string_view reason, Seconds now);
    // Ends the fight if the opponent has not contradicted a claimed victory for some time, or if neither
    // player continues.
    void checkTime(Seconds now);

    // Returns nothing while the fight goes on.
    std::optional<Verdict> verdict() const { return result; }

private:
    struct Side {
        int mistakes = 0;                  // invalid commands
        std::optional<Seconds> claimedAt;  // when this player claimed to have won
        // True after an action of this player, until a command or a report shows that the opponent is still
        // alive.
        bool mayHaveWon = false;
        // The total life of this player's cards, according to the last report from either player.
        std::int64_t life = 0;
        // The life of all cards in the first and the last report that this player has sent.
        std::int64_t firstOwnReport = 0, lastOwnReport = 0;
    };

    Side& sideOf(int player) { return sides[static_cast<std::size_t>(player)]; }
    void end(int winner, const char* reason) { result = {winner, reason}; }

    void countMistake(int player);
    void readReport(int player, const Json& report);
    void noteAction(int player);
    void contradictClaim(int player);
    void endAfterLastRound(int player);
    void claimVictory(int player, Seconds now);
    bool isNearDefeat(const Side& side) const;
    int healthierPlayer() const;
    int settleDispute(int otherwise);
    int settleSilence();

    const int maxTurns;
    const std::function<int(int player)> addDispute;
    std::optional<Verdict> result;
    std::array<Side, 2> sides;
    DuelTurns turns;
    int firstPlayer = 0;
    Seconds lastCommand = 0;
};
