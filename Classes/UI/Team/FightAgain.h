#pragma once

struct SentRequest;

// These functions restart a battle after a new login, if the connection was lost before the reply to the
// battle's start request arrived.
//
// `chooseFightAgain` reads the stored request and sets everything in the game state that the screens had set
// for this battle. Call it before sending the request again. Call `goOnToBattle` when the reply has arrived.
void chooseFightAgain(const SentRequest& request);
void goOnToBattle();
