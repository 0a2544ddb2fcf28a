#pragma once

#include <functional>
#include <memory>
#include <string>

#include "DuelOpponent.h"
#include "SessionTest.h"

struct SelectWay;

enum class Side { Player, Opponent };
enum class DuelPlace { Ladder, EliteArena };

// Duels between the game and an opponent whom the test controls.
//
// Each `reach...` function starts a new duel and plays it up to the moment in its name.
class DuelFixture : public SessionTest {
protected:
    explicit DuelFixture(DuelPlace place = DuelPlace::Ladder);

    void pressSearch();
    void reachSearch();
    void reachOpponentFound();
    void reachDuelAccepted();
    void reachFirstMove();        // of the player or of the opponent
    void reachTurnOf(Side side);  // makes the first move for the other side, if necessary

    // --- In a battle
    void surrender();
    void disconnectOpponent() { opponent.reset(); }
    static void startCasting();

    void awaitReport();  // until the game has told the duel server who has won
    // Expects that both players get the same result. If `message` is given, the game must show it first.
    void expectResult(Outcome outcome, const char* message = nullptr);
    // Returns how many result screens have opened.
    int shownResults() const { return victories.heard + defeats.heard; }
    static constexpr const char* opponentHasLeft = "Your opponent has left the field. Victory is yours!";

    // --- After a duel
    void returnToTeam();        // unlike the player's function, leaves the server of the duel time to answer
    void expectNormalBattle();  // The duel must have no effect on the turns of the next battle.

    // Like `playUntil`, but gives the duel server enough real time to answer.
    static bool playWithServer(const std::function<bool()>& isDone);
    static bool awaitText(const char* text);  // False if the text does not appear.

    std::string opponentUid;
    std::unique_ptr<DuelOpponent> opponent;
    Ear victories{"cmd_fightWinLayer"}, defeats{"cmd_fightLoseLayer"};  // count the result screens

    // A complete draft for the Elite Arena.
    static constexpr const char* drafted = R"({"counts":{"arenaRuns":1},"pvp":{"step":5,
        "picks":["1_card","2_card","3_card","6_card"],"order":["1_card","2_card","3_card","6_card"]}})";

private:
    bool isElite() const { return place == DuelPlace::EliteArena; }
    static Side whoseTurn();
    static const SelectWay* findMove();
    static void swapGems();
    void moveAsOpponent();

    const DuelPlace place;
};
