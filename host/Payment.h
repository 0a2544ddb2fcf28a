#pragma once

#include <string>

// On a phone the app's store takes the money. Elsewhere nobody does: `result` says what a purchase comes to,
// "success" or "fail" after a moment, or "" when there is no way to pay at all.
void usePayment(const std::string& result);
