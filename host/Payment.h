#pragma once

#include <string>

// Simulates purchases with real money, which otherwise only work on phones. One second after each order, the
// game receives this result: "success" or "fail". With "", payment is not available at all.
void usePayment(const std::string& result);
