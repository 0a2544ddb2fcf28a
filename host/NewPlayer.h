#pragma once

#include <string>
#include <vector>

// Signs a new player in at the real server, with the lessons behind him, so that any screen can be opened.
// The patches are laid over his record there (JSON merge patches: level, cards, cities, mails, money); "@me"
// in them stands for his uid. Only a server that is started with `--test` allows it. Returns what went wrong,
// "" when nothing did.
std::string logInNewPlayer(const std::vector<std::string>& patches);

// A patch for one who has seen every guide, but for the one named.
std::string guidesSeen(const std::string& butFor = "");

// The same player comes back and hears anew what he owns.
void logInAgain();

// Tells a server that obeys tests: "player", "fault", ... Its reply, "" when there is none.
std::string tellServer(const std::string& what, const std::string& wish);
