#pragma once

#include <string>

#include "rules/Turn.h"

// Puts a mail of the table "server" into the player's box; "%d" in its text becomes `number`. The award is
// added to the one that the table names.
void sendMail(Turn& turn, const std::string& mail, int number = 0, const Json& award = {});

bool hasNewMail(const Player& player, Seconds now);

void showMails(Turn& turn);
void readMail(Turn& turn);
void getMailAward(Turn& turn);
