#pragma once

// Something that goes wrong once in a duel, to test how the game copes with it.
struct Trouble {
    enum class Kind {
        None,
        ShortFreeze,  // the game stops for a moment; the duel should continue
        LongFreeze,   // the game stops for longer than a turn
        Disconnect,
        LostMessage,
        DoubledMessage,
    };
    Kind kind = Kind::None;
    double time = 0;  // seconds after the start of the battle

    // Returns the trouble that one of the players, 0 or 1, has in this duel. The players have trouble in
    // turns. After 120 duels, each player has had all kinds of trouble in both modes.
    static Trouble planFor(int duelNumber, int player, bool areMessagesDelayed);

    // Must be called in the battle, at `time`. `speed` is the speed of the game, as a multiple of real time.
    void cause(int speed) const;
};

// Makes the server delay all messages between the players from now on.
void delayDuelMessages(int milliseconds);
