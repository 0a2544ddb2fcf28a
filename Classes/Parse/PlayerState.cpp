/*
 * Gives a new state its own `Master`, and defines moves and destruction where `Master` is
 * complete.
 */
#include "Parse/PlayerState.h"

#include "CoreFight/Cards/CardSprite.h"
#include "Parse/Master.h"

PlayerState::PlayerState() : myMaster(owned(new Master)) {}
PlayerState::PlayerState(PlayerState&&) noexcept = default;
PlayerState& PlayerState::operator=(PlayerState&&) noexcept = default;
PlayerState::~PlayerState() = default;
