#pragma once

#include <string>
#include <utility>
#include <vector>

#include "rules/Turn.h"

// Placeholders such as "%d" and the text that replaces them.
using Words = std::vector<std::pair<std::string, std::string>>;

// Sends the player a mail. `type` is its row in the table of mails. `award` is added to the reward in this
// row.
void sendMail(Turn& turn, const std::string& type, const Words& words = {}, const Json& award = {});

// Calculates again when each mail expires, because this changes once its reward is claimed. This also
// corrects mails from earlier versions of the server, which had other rules.
void updateMailExpiry(Turn& turn);

bool hasNewMail(const Player& player, Seconds now);
bool hasUnclaimedMail(const Player& player, const std::string& type);

void showMails(Turn& turn);
void readMail(Turn& turn);
void getMailAward(Turn& turn);
