#pragma once

#include <string>

// Simulates purchases with real money, which only work on phones. One second after the player has ordered
// something, the game is told this result: "success" or "fail". With "", payment is not available at all.
void usePayment(const std::string& result);
