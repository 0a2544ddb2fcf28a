#pragma once

#include <string>

#include "Forward.h"
#include "Prelude.h"

struct SentRequest;

// Saves the requests that start and end battles, because they must not get lost. (`KeptPayments` does the
// same for payments.)
//
// If the connection breaks, the game cannot know whether the request or only its reply has been lost. So
// these requests stay on the disk until the server has replied, and are sent again after the player's next
// login. Their text stays exactly the same, because the server executes equal requests only once and then
// repeats its reply.
//
// - `NetworkManager` saves the end of every battle before it sends it. If the reply is missing, the battle
//   may still be unfinished on the server, and would be lost as soon as a screen requests the arena, the
//   ladder or the city war. So `StartLoading` sends the end again before it opens any screen.
// - It also saves the start of a battle if a defeat costs something. If the reply is missing, the player has
//   not seen this battle, and the login reply says whether the server has started it. If so, sending the
//   start again leads to the battle. An answered start is deleted, so that nobody can repeat a battle until
//   they win it.
class KeptRequests {
public:
    // Saves a copy of the request. Ignores all requests except the starts and ends above.
    static void save(const SentRequest& request);
    // Deletes the saved copy, because the server has answered the request.
    static void deleteCopy(const SentRequest& request);
    // Returns the next request to send again, or null. If the server has no unfinished battle, deletes the
    // saved start of a battle.
    static RefPtr<SentRequest> leftOver(const std::string& uid, bool isBattleUnfinished);
};

bool isBattleEnd(int kind);
// True for the requests that start battles in the arena, in the city war and on the ladder. They are saved,
// because a defeat costs something. False for conquest maps and challenge rooms.
bool isBattleStart(int kind);
