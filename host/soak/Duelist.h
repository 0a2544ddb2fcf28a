#pragma once

#include <cstdint>
#include <string>

#include "Forward.h"
#include "Prelude.h"
#include "host/players/BattlePlayer.h"
#include "host/soak/Pace.h"

class PlayLayer;

// One of the two players of a duel: a whole game without a window, in a process of its own, that looks for an
// opponent on the ladder and fights by the computer's choices.
//
// It writes down what both devices must have alike, in the same words: the board and the colours drawn with
// each move, the cards at each turn, who won, and for whom the server has counted it. Some duels go wrong on
// purpose, by their number: `Trouble`.
class Duelist : public Ref {
public:
    struct Options {
        std::string server;  // "ADDRESS,SOCKETS"
        std::string data;    // where the game writes
        int place = 0;       // 0 or 1: who of the two he is
        uint64_t seed = 1;
        int speed = 1;
        int duels = 1;
        int delay = 0;  // of all frames to him and the other one, in milliseconds
    };
    static constexpr const char* lineIsBad = "the line is bad";  // from here on the boards may part
    // How many cards the reports of the other one corrected, and how many they contradicted.
    static constexpr const char* reports = "reports: %d corrections, %d contradictions";
    static constexpr const char* lineIsLost = "nothing has come for a long time";

    explicit Duelist(const Options& wish) : options(wish), pace(options.speed) {}

    // False when the game does not come up, or a duel does not end.
    bool play();

private:
    enum class Trouble { None, ShortStop, LongStop, CutLine, LostFrame, DoubledFrame };

    bool fight(int number);
    bool enter(bool isElite);
    void search(bool isElite);
    void delayFrames() const;
    void tellResult(bool isElite);
    Trouble troubleOf(int number) const;
    void makeTrouble(Trouble trouble);
    void watch();
    void heAlsoMoves(Ref*);
    void castEnds(Ref*);
    void noteMove();
    void noteCards();
    void act();
    bool isOver() const;
    void frame();
    bool wait(bool (*isDone)(), double seconds);

    const Options options;
    Pace pace;
    CGameData* game = nullptr;
    WeakPtr<PlayLayer> battle;
    BattlePlayer player;
    double seconds = 0;  // of the game's time, in this duel
    bool isFirst = false;
    bool hadActed = false, hasCast = false;
    int stage = 0, moves = 0;
    int corrections = 0, contradictions = 0;
};
