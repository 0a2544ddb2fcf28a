#pragma once

#include <string>
#include <vector>

#include "Forward.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"

struct SentRequest;

// A purchase with real money, from its start until the game server has granted it. The phone's store may
// reply late, when another player is logged in.
struct Payment {
    enum State { Asked, Failed, Paid, Granted };  // a failed payment can still become paid

    std::string payKind, payGoodsIndex;  // the goods, as the game server calls them: "diamond", "3"
    std::string order;                   // the game's own number for the payment
    std::string uid;                     // the player who pays
    std::vector<itemMap> award;
    State state = Asked;
    std::string receipt{};  // the number that the phone's store uses, if it is different

    bool isPaid() const { return state == Paid || state == Granted; }
    // Returns the number to send to the game server.
    const std::string& name() const { return receipt.empty() ? order : receipt; }
    // Checks both numbers. Never true for an empty one.
    bool hasNumber(const std::string& one) const { return !one.empty() && (one == order || one == receipt); }
};

// Saves the requests that must not get lost: the start and the end of battles, and payments.
//
// If the connection breaks, the game cannot know whether the request or only its reply has been lost. So
// these requests stay on the disk until the server has replied, and are sent again after the player's next
// login. Their text stays exactly the same, because the server executes equal requests only once and then
// repeats its reply.
//
// Battles:
// - `NetworkManager` saves the end of every battle before it sends it. If the reply is missing, the battle
//   may still be open at the server, and would be lost as soon as a screen requests the arena, the ladder or
//   the city war. So `StartLoading` sends the end again before it opens any screen.
// - It also saves the start of a battle if a defeat costs something. If the reply is missing, the player has
//   not seen this battle, and the login reply says whether the server has opened it. If so, sending the start
//   again leads to the battle. An answered start is deleted, so that nobody can repeat a battle until they
//   win it.
//
// Payments: the shop saves a payment before it opens the phone's store. `ThirdSdkMgr` receives the result and
// reports it after every login, until the game server grants or rejects the payment.
class KeptRequests {
public:
    // --- Battles. Only the last start and the last end are saved for each player and server. `keep` and
    // `forget` ignore all other requests.
    static void keep(const SentRequest& request);
    static void forget(const SentRequest& request);  // the server has answered it
    // Returns the next request to send again, or null. If the server has no open battle, the saved start is
    // deleted.
    static RefPtr<SentRequest> leftOver(const std::string& uid, bool isBattleOpen);

    // --- Payments, the oldest first. Some completed ones are kept, because a phone's store may reply twice.
    static std::vector<Payment> payments();
    static void keepPayments(std::vector<Payment> payments);
};

bool isLessonStart(const SentRequest& request);  // the start of a scripted battle
bool isBattleEnd(int kind);
// Only for battles where a defeat costs something, so not on conquest maps or in challenge rooms.
bool isBattleStart(int kind);
