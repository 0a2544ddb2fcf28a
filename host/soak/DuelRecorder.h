#pragma once

#include "Forward.h"
#include "Prelude.h"

class PlayLayer;

// Prints what happens in a duel, in the format that `DuelRecord.h` describes. Both players' games must print
// the same moves and cards. Create the recorder before the first turn ends.
class DuelRecorder : public Ref {
public:
    explicit DuelRecorder(PlayLayer* battle);
    ~DuelRecorder() override { stop(); }

    void recordChanges();  // must be called before each frame
    void finish();         // prints the last line; after this, nothing more is recorded
    // Returns the name of a player in the record.
    const char* nameOf(bool isThisPlayer) const {
        return isThisPlayer == hasFirstTurn ? "the first" : "the second";
    }

private:
    void stop();
    void recordMove();
    void recordCards();
    void onOpponentMove(Ref*);
    void onCastEnd(Ref*);

    CGameData* const game;
    const WeakPtr<PlayLayer> battle;
    const bool hasFirstTurn;
    int moveCount = 0;
    // See `duelrecord::reportsFormat`.
    int corrections = 0, contradictions = 0;

    // The state in the previous frame, to notice changes.
    int lastStage = 0;
    bool wasActionOver = false;
    bool hasJustCast = false;  // the action that ends next is a skill, not a swap
};
