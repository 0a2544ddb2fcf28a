/*
 * Detaches the lent team before releasing it, so a second call releases nothing.
 */
#include "Parse/LentTeam.h"

#include <utility>

#include "Parse/CGameData.h"
#include "Parse/Master.h"

void endLentTeam() {
    auto* game = CGameData::getInstance();
    if (Master* side = std::exchange(game->specialMaster, nullptr)) side->release();
    game->lockedTeamSlots.clear();
}
