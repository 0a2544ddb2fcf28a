#pragma once

struct SentRequest;

// A player has asked for a battle and not seen it: his line was gone, and he had to log in anew. His wish
// goes out once more. This sets what the screens had set before, from what the wish says; once it is answered
// he fights (`goOnToBattle`).
void chooseFightAgain(const SentRequest& wish);
void goOnToBattle();
