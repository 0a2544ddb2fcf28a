#pragma once

struct SentRequest;

// A player has asked for a battle and not seen it: his line was gone, and he had to log in anew. His wish
// goes out once more. This sets what the screens had set before him, from what the wish says; once it is
// answered
// (`goOnToBattle`) he fights. False: there is no such fight any more.
bool chooseFightAgain(const SentRequest& wish);
void goOnToBattle();
