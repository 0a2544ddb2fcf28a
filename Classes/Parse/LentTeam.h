#pragma once

// A challenge room can lend the player a team: `CGameData::specialMaster`. While that stands there, every
// battle is fought with it, so it goes when the room's fight is over or is given up.
void endLentTeam();
