#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillLogics.h"

// Skills for tests, written as the rows of the skill table:
//
//     {{Logic::Damage, everyEnemy, {}, "3m"}, {Logic::KeepTurn}}

struct SkillTargets {
    int side = -1, choice = -1;
    bool arePicked = false;
    bool withoutCaster = false;
};

inline constexpr SkillTargets noCards{};
inline constexpr SkillTargets thePickedGem{.arePicked = true};  // or a card that lends its colour
inline constexpr SkillTargets theCaster{TargetSide::Friends, CardChoice::Caster};
inline constexpr SkillTargets everyFriend{TargetSide::Friends, CardChoice::Everybody};
inline constexpr SkillTargets everyEnemy{TargetSide::Enemies, CardChoice::Everybody};
inline constexpr SkillTargets everyCard{TargetSide::Both, CardChoice::Everybody};
inline constexpr SkillTargets firstEnemy{TargetSide::Enemies, CardChoice::First};
inline constexpr SkillTargets randomEnemy{TargetSide::Enemies, CardChoice::Random};
inline constexpr SkillTargets pickedFriend{TargetSide::Friends, CardChoice::Picked, true};
inline constexpr SkillTargets pickedAlly{TargetSide::Friends, CardChoice::Picked, true, true};
inline constexpr SkillTargets pickedCard{TargetSide::Both, CardChoice::Picked, true};
inline constexpr SkillTargets pickedEnemy{TargetSide::Enemies, CardChoice::Picked, true};
inline constexpr SkillTargets pickedCardAndNeighbours{TargetSide::Both, CardChoice::PickedAndNeighbours,
                                                      true};

struct SkillRow {
    int logic;
    SkillTargets to = noCards;
    std::array<int, 4> codes = {};  // their meaning depends on the logic
    const char* amount = "0";
    const char* secondAmount = "0";
    bool isShared = false;  // the other rows use the same targets
    int kind = RowKind::Cast;
};

// The game's skill table with these skills added.
std::string skillTableWith(const std::map<int, std::vector<SkillRow>>& skills);
