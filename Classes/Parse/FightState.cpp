/*
 * Defaults the special members here, where `Master`, held by a `RefPtr`, is complete.
 */
#include "Parse/FightState.h"

#include "Parse/Master.h"

FightState::FightState() = default;
FightState::FightState(FightState&&) noexcept = default;
FightState& FightState::operator=(FightState&&) noexcept = default;
FightState::~FightState() = default;
