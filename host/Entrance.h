#pragma once

#include <string>

// Asks for a screen as the game itself does: the server is asked first where its answer opens the screen.
// Tells what is missing; "" when nothing is.
std::string enterStage(int number);
