#pragma once

// How long each kind of connection may live, in seconds: whoever keeps one for nothing takes a player's
// place. A socket that is read lives as long as its client, who may say nothing for hours.
namespace lifetimes {

constexpr int withoutHead = 10;     // until a request has named itself
constexpr int withoutBody = 20;     // until it is whole
constexpr int withoutReader = 120;  // while the client takes nothing of what is on its way to him
constexpr int idle = 60;            // from one request to the next
constexpr int withoutWish = 10;     // on a socket for duels, until the player has asked for one

// Who has gone without a word, out of reach or switched off, is asked so often, and noticed after two
// minutes.
constexpr int silence = 60, questions = 3, betweenQuestions = 20;

// Who reads a socket is asked so often whether he still does. His line may be gone for a while just then.
constexpr int betweenPings = 300, untilPong = 120;

}  // namespace lifetimes
