#pragma once

#include <string>
#include <vector>

// Creates a player on the server and logs in. The player has finished the tutorial, so every screen can be
// opened. The server must run with `--test`.
//
// The patches change the player's record on the server before the login: level, cards, cities, mails, money
// and so on. They are JSON merge patches, in which "@me" stands for the player's id.
//
// Returns "", or the reason if the login has failed.
std::string logInNewPlayer(const std::vector<std::string>& patches);

// Returns a patch for a player who has seen all guides except this one.
std::string guidesSeen(const std::string& except = "");

// Logs the same player in again, so that the game loads the player's record from the server. Returns false if
// the login has failed.
bool logInAgain();

// Sends a test command to the server, which must run with `--test`. Commands are "player", "fault", "clock"
// and so on; the arguments are a JSON object. Returns the reply, or "" if there is none.
std::string tellServer(const std::string& command, const std::string& arguments);
