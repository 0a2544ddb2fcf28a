#include "duels/Referee.h"

#include "duels/DuelCommand.h"

namespace {

constexpr int minTurns = 6;  // in a shorter fight, nobody wins just by claiming it
constexpr int maxMistakes = 10;
constexpr Seconds claimTimeout = 20;
constexpr Seconds commandTimeout = 90;  // without any command
constexpr Seconds actionTimeout = 180;  // without a move or cast; the timer in the game is much shorter

std::int64_t lifeOf(const Json& cards) {
    std::int64_t life = 0;
    for (const Json& card : cards.items()) life += card["c_hp"].integer();
    return life;
}

}  // namespace

Referee::Referee(int maxTurns, std::function<int(int player)> countDispute)
    : maxTurns(maxTurns), countDispute(std::move(countDispute)) {}

void Referee::begin(int first, Seconds now) {
    firstPlayer = first;
    lastCommand = now;
    turns.begin(first, now);
}

bool Referee::accept(int player, const Json& command, Seconds now) {
    if (!isPlayableCommand(command) || !turns.accept(player, command, now)) {
        countMistake(player);
        return false;
    }
    lastCommand = now;
    const std::string& name = command["command"].text();
    if (name == duelCommands::report) readReport(player, command);
    // A defeated player cannot take the turn, so the opponent's last action has not ended the fight.
    if (name == duelCommands::takeTurn) opponentOf(player).mayHaveWon = false;
    if (isAction(command)) noteAction(player);
    return !result;
}

void Referee::countMistake(int player) {
    int& mistakes = sideOf(player).mistakes;
    ++mistakes;
    if (mistakes >= maxMistakes) end(1 - player, duelEnds::gaveUp);
}

void Referee::readReport(int player, const Json& report) {
    Side &own = sideOf(player), &other = opponentOf(player);
    // The names are from the view of the device that receives the report: "EnMy..." are the sender's cards.
    own.life = own.reportedLife = lifeOf(report["EnMyCSDArray"]);
    other.life = lifeOf(report["MyCSDArray"]);
    if (own.firstReportedLife == 0) own.firstReportedLife = own.reportedLife;
    if (other.life > 0) own.mayHaveWon = false;
    if (own.life > 0) other.mayHaveWon = false;
}

// Notes that a player has made a move or cast a skill. This may end the fight.
void Referee::noteAction(int player) {
    Side &own = sideOf(player), &other = opponentOf(player);
    own.mayHaveWon = true;
    own.claimedAt = 0;  // a player who still acts has not won yet
    if (turns.isTooSlow(player)) return end(1 - player, duelEnds::tookTooLong);
    if (other.claimedAt == 0) return;
    // The opponent claims to have won, but this player still acts. Early in the fight, the claim is surely
    // false.
    const bool isClaimFalse = turns.count() < minTurns;
    end(isClaimFalse ? player : settleDispute(player), duelEnds::normal);
}

void Referee::hearEnd(int player, std::optional<int> winner, std::string_view reason, Seconds now) {
    if (reason == duelEnds::lastRound) {
        if (turns.count() < maxTurns) return countMistake(player);
        return end(healthierPlayer(), duelEnds::lastRound);
    }
    if (reason != duelEnds::normal || !winner) return;
    const bool admitsDefeat = *winner != player;
    if (admitsDefeat) return end(*winner, duelEnds::normal);
    claimVictory(player, now);
}

// Notes that a player claims to have won. The opponent's device shows the same fight a few seconds later, so
// the referee waits until it agrees or contradicts, or until `checkTime` believes the claim.
void Referee::claimVictory(int player, Seconds now) {
    Side& own = sideOf(player);
    if (own.claimedAt > 0) return;
    own.claimedAt = now;
    const bool haveBothClaimed = opponentOf(player).claimedAt > 0;
    if (haveBothClaimed) end(settleDispute(healthierPlayer()), duelEnds::normal);
}

void Referee::checkTime(Seconds now) {
    for (int player : {0, 1}) {
        const Side& side = sideOf(player);
        const bool isUncontradicted = side.claimedAt > 0 && now - side.claimedAt > claimTimeout;
        if (isUncontradicted && side.mayHaveWon && isNearDefeat(opponentOf(player)))
            return end(player, duelEnds::normal);
    }
    const bool isStuck = now - lastCommand > commandTimeout || now - turns.lastAction() > actionTimeout;
    if (isStuck) end(winnerOfSilence(), duelEnds::tookTooLong);
}

// True if the player's own reports make a defeat plausible: the fight is long enough, and less than half of
// the initial life is left.
bool Referee::isNearDefeat(const Side& side) const {
    return turns.count() >= minTurns && 2 * side.reportedLife < side.firstReportedLife;
}

// Returns the player with more life, or the one who moved second if both have the same.
int Referee::healthierPlayer() const {
    if (sides[0].life != sides[1].life) return sides[0].life > sides[1].life ? 0 : 1;
    return 1 - firstPlayer;
}

// Returns the winner of a fight in which the two devices contradict each other, and counts the dispute for
// both players. Liars have such disputes in every duel, honest players only when they meet a liar. The player
// with fewer disputes in the past therefore wins. If both have the same number, `otherwise` wins.
int Referee::settleDispute(int otherwise) {
    const int first = countDispute(0), second = countDispute(1);
    if (first == second) return otherwise;
    return first < second ? 0 : 1;
}

// Returns the winner if neither player continues.
int Referee::winnerOfSilence() {
    const int idlePlayer = turns.idlePlayer();
    if (idlePlayer == DuelTurns::nobody) return settleDispute(healthierPlayer());
    return 1 - idlePlayer;
}
