#pragma once

#include <string>
#include <vector>

#include "Forward.h"
#include "Parse/GameRecords.h"
#include "Prelude.h"

struct SentRequest;

// A purchase for money, from its beginning until the game server has granted it. The phone's store may take
// its time, and the payer may be gone when it answers.
struct Payment {
    enum State { Asked, Failed, Paid, Granted };

    std::string payKind, payGoodsIndex;  // as the game server knows them: "diamond", "3"
    std::string order, uid;              // the payer's
    std::vector<itemMap> award;
    State state = Asked;
    std::string receipt{};  // what the phone's store calls it, where that is another name

    const std::string& name() const { return receipt.empty() ? order : receipt; }  // for the game server
    bool isCalled(const std::string& one) const { return !one.empty() && (one == order || one == receipt); }
};

// What a player has won, begun or paid, for as long as the game server may not know of it.
//
// A tunnel, an empty battery or a server's bad minute swallows a request or its answer, and nobody can tell
// which. That must cost him time and nothing else, so what would be lost with it stands here, on the disk,
// until an answer has come. What is left over goes out after his next login, to the letter as before: the
// server carries an equal text out once and repeats its answer. "Not now" is none.
//
// Battles. `NetworkManager` notes their ends here before it sends them, and their beginnings where a defeat
// costs something. An end that was not answered is a battle that he has fought; at the server it is still
// open, and would be lost as soon as a screen asks for the arena, the ladder or the war. So `StartLoading`
// sends it before any screen. A beginning that was not answered is a battle that he has not seen, or none:
// every login tells whether one is open. Sent again, it leads there; once it is answered it is gone, and
// nobody fights the same enemy until he wins.
//
// Payments. The shop notes one before the phone's store opens, `ThirdSdkMgr::PayBack` hears how it went, and
// the server is told in every login until it grants it, or says that nothing was paid.
class KeptRequests {
public:
    // --- Battles: of each player at each server the last beginning and the last end. All other requests are
    // passed over.
    static void keep(const SentRequest& request);
    static void takeAnswer(const SentRequest& request, bool isRefused);  // not now
    // What comes next, or null. Where the server knows of no open battle, beginnings are forgotten.
    static RefPtr<SentRequest> leftOver(const std::string& uid, bool isBattleOpen);

    // --- Payments, the oldest first. Some that are over stay, since a phone's store may answer twice.
    static std::vector<Payment> payments();
    static void keepPayments(std::vector<Payment> payments);
};

bool isLessonStart(const SentRequest& request);
bool isBattleStart(int kind);  // where a defeat costs something: not in a city, nor in its cellar
bool isBattleEnd(int kind);
