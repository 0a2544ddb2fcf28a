#pragma once

#include <string>
#include <vector>

#include "host/soak/Battle.h"

// Prepares `CGameData` for a battle: its type, both teams, and the script of a challenge room.
namespace battlesetup {

// The two teams, as lists of card ids.
struct Sides {
    std::vector<std::string> ownTeam = {}, enemyTeam = {};
    std::string room = {};   // number of the challenge room, such as "1_2_3"; "" if there is none
    std::string fault = {};  // "" if the battle can start
};

// The player's current team fights this opponent.
Sides prepareBattle(const Battle::Opponent& opponent);

enum class RandomKind { Duel, ChallengeRoom, Plain };
// Chooses random teams with cards of the same quality. In a challenge room, only the player's team is random.
// Favour and elements are always random.
Sides prepareRandomBattle(RandomKind kind);

// Returns a random number from `low` to `high`.
int randomFrom(int low, int high);

}  // namespace battlesetup
