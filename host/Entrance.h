#pragma once

#include <string>

// Opens a screen by its number (`Stage` in `Numbers.h`). Some screens need data from the server. In this
// case, the function only sends the request, and the screen opens when the reply arrives.
//
// Returns "", or the reason if the screen cannot be opened now.
std::string enterStage(int number);
