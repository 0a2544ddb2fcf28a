#pragma once

#include <string>
#include <utility>
#include <vector>

#include "rules/Turn.h"

// What stands in a mail's texts in place of words such as "%d".
using Words = std::vector<std::pair<std::string, std::string>>;

// Puts a mail of the table "server" into the player's box. The award is added to the one that the table
// names.
void sendMail(Turn& turn, const std::string& mail, const Words& words = {}, const Json& award = {});

// Older servers threw presents away after a month: those that are still there wait as long as today's.
void keepPresents(Turn& turn);

bool hasNewMail(const Player& player, Seconds now);
bool hasUnclaimedMail(const Player& player, const std::string& name);

void showMails(Turn& turn);
void readMail(Turn& turn);
void getMailAward(Turn& turn);
