// Decides who has won a duel. The server does not calculate the fight, and either client may lie. The referee
// therefore has these rules:
// - A player who admits defeat has lost.
// - If a player claims to have won, the opponent can contradict by making another move. If this does not
//   happen, the claim is believed when the opponent's own reports make a defeat plausible.
// - If the two clients contradict each other, the player with fewer such disputes in the past wins.
// - If neither player continues, the one whom the fight is waiting for loses.
// - After the last round, the player with more life wins.
// - A player who sends too many invalid commands or is too slow loses.
#include "duels/Referee.h"

#include "duels/DuelCommand.h"

namespace {

constexpr int minTurns = 6;      // in a shorter fight, a player's claim to have won is not enough
constexpr int maxMistakes = 10;  // a player with this many invalid commands loses
constexpr Seconds claimTimeout = 20;
constexpr Seconds commandTimeout = 90;  // the longest time without any command
// The longest time without a move or cast. The client's own timer for a turn is much shorter.
constexpr Seconds actionTimeout = 180;

std::int64_t lifeOf(const Json& cards) {
    std::int64_t life = 0;
    for (const Json& card : cards.items()) life += card["c_hp"].integer();
    return life;
}

}  // namespace

Referee::Referee(int maxTurns, std::function<int(int player)> addDispute)
    : maxTurns(maxTurns), addDispute(std::move(addDispute)) {}

void Referee::begin(int first, Seconds now) {
    firstPlayer = first;
    lastCommand = now;
    turns.begin(first, now);
}

// Returns false if the command is not passed on to the opponent, because it is invalid or has ended the
// fight.
bool Referee::accept(int player, const Json& command, Seconds now) {
    if (!isPlayableCommand(command) || !turns.accept(player, command, now)) {
        countMistake(player);
        return false;
    }
    lastCommand = now;
    const std::string& name = command["command"].text();
    if (name == duelCommands::report) readReport(player, command);
    // A defeated player cannot take a turn. This player has just taken one, so the opponent has not won yet.
    if (name == duelCommands::takeTurn) sideOf(opponentOf(player)).mayHaveWon = false;
    if (isAction(command)) noteAction(player);
    return !result;
}

void Referee::hearEnd(int player, std::optional<int> winner, std::string_view reason, Seconds now) {
    if (reason == duelEnds::lastRound) return endAfterLastRound(player);
    const bool isDecided = reason == duelEnds::normal && winner;
    if (!isDecided) return;  // the server notices by itself when a duel ends in any other way
    const bool admitsDefeat = *winner != player;
    if (admitsDefeat) return end(*winner, duelEnds::normal);
    claimVictory(player, now);
}

void Referee::checkTime(Seconds now) {
    if (result) return;
    for (int player : {0, 1}) {
        const Side& side = sideOf(player);
        const bool isUncontradicted = side.claimedAt && now - *side.claimedAt > claimTimeout;
        if (isUncontradicted && side.mayHaveWon && isNearDefeat(sideOf(opponentOf(player))))
            return end(player, duelEnds::normal);
    }
    const bool isStuck = now - lastCommand > commandTimeout || now - turns.lastAction() > actionTimeout;
    if (isStuck) end(settleSilence(), duelEnds::tookTooLong);
}

void Referee::countMistake(int player) {
    int& mistakes = sideOf(player).mistakes;
    ++mistakes;
    if (mistakes >= maxMistakes) end(opponentOf(player), duelEnds::gaveUp);
}

void Referee::readReport(int player, const Json& report) {
    Side &own = sideOf(player), &other = sideOf(opponentOf(player));
    // The names are from the point of view of the device that receives the report: "EnMy..." are the sender's
    // cards.
    own.life = lifeOf(report["EnMyCSDArray"]);
    other.life = lifeOf(report["MyCSDArray"]);
    own.lastOwnReport = own.life;
    if (own.firstOwnReport == 0) own.firstOwnReport = own.life;
    if (other.life > 0) own.mayHaveWon = false;
    if (own.life > 0) other.mayHaveWon = false;
}

// Notes that a player has made a move or cast a skill. This may end the fight.
void Referee::noteAction(int player) {
    Side& own = sideOf(player);
    own.mayHaveWon = true;
    own.claimedAt.reset();  // a player who is still making moves cannot have won yet
    if (turns.isTooSlow(player)) return end(opponentOf(player), duelEnds::tookTooLong);
    if (sideOf(opponentOf(player)).claimedAt) contradictClaim(player);
}

// Ends the fight, because the opponent claims to have won while this player is still making moves. In a short
// fight, such a claim is not believed, so this player wins.
void Referee::contradictClaim(int player) {
    const bool isLongEnough = turns.count() >= minTurns;
    const int winner = isLongEnough ? settleDispute(player) : player;
    end(winner, duelEnds::normal);
}

void Referee::endAfterLastRound(int player) {
    if (turns.count() < maxTurns) return countMistake(player);
    end(healthierPlayer(), duelEnds::lastRound);
}

// Notes that a player claims to have won. The opponent's device shows the same fight a few seconds later. The
// referee therefore waits until that device admits defeat or makes another move, or until `checkTime` accepts
// the claim without an answer.
void Referee::claimVictory(int player, Seconds now) {
    Side& own = sideOf(player);
    if (own.claimedAt) return;
    own.claimedAt = now;
    const bool haveBothClaimed = sideOf(opponentOf(player)).claimedAt.has_value();
    if (haveBothClaimed) end(settleDispute(healthierPlayer()), duelEnds::normal);
}

// True if the player's own reports make a defeat plausible: the fight is long enough, and less than half of
// the initial life is left.
bool Referee::isNearDefeat(const Side& side) const {
    return turns.count() >= minTurns && 2 * side.lastOwnReport < side.firstOwnReport;
}

// Returns the player with more life. In a tie, returns the player who had the second turn.
int Referee::healthierPlayer() const {
    if (sides[0].life != sides[1].life) return sides[0].life > sides[1].life ? 0 : 1;
    return opponentOf(firstPlayer);
}

// Returns the winner of a fight in which the two devices contradict each other, and counts the dispute for
// both players. Liars have such disputes in every duel, honest players only when they meet a liar. The player
// with fewer disputes in the past therefore wins. If both have the same number, `otherwise` wins.
int Referee::settleDispute(int otherwise) {
    const int first = addDispute(0), second = addDispute(1);
    if (first == second) return otherwise;
    return first < second ? 0 : 1;
}

// Returns the winner if neither player continues. The player whom the fight is waiting for loses. If either
// player could have continued, this counts as a dispute.
int Referee::settleSilence() {
    const int awaited = turns.awaitedPlayer();
    if (awaited == DuelTurns::nobody) return settleDispute(healthierPlayer());
    return opponentOf(awaited);
}
