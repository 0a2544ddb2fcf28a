#pragma once

struct SentRequest;

// Restart a battle when the reply to its start request never arrived, because the player lost the connection
// and had to log in again.
//
// `chooseFightAgain` reads the stored request and sets everything in the game state that the screens had set
// for this battle. Call it before sending the request again. Call `goOnToBattle` when the reply has arrived.
void chooseFightAgain(const SentRequest& request);
void goOnToBattle();
