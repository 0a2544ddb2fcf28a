#pragma once

#include <string>
#include <vector>

// The weapons of the test battle's cards, by the number in the card table.
struct Weapon {
    const char* name;
    const char* effect;  // a part of the names of its pictures and sounds
    bool shoots;         // otherwise, the card flies to its target
};
constexpr Weapon weapons[] = {{"sword", "sword", false},
                              {"bow", "arrow", true},
                              {"staff", "staff", true},
                              {"spear", "spear", false},
                              {"claw", "claw", false}};

// Return the steps of a card's animation as JSON text. `colour` is the name of a gem colour.
std::string attackAnimation(int weapon, const std::string& colour);
std::string skillAnimation(bool isHelpful, const std::string& colour);

// Joins several texts into one.
std::string joined(const std::vector<std::string>& parts, const char* separator = ",");
