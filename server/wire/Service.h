#pragma once

#include <functional>
#include <string>

#include "rules/Requests.h"
#include "store/Clock.h"
#include "store/Dice.h"
#include "store/Packages.h"
#include "store/Store.h"
#include "store/Tables.h"
#include "wire/Accounts.h"
#include "wire/Faults.h"
#include "wire/PresentPlayers.h"

// Handles requests: identifies the player, runs the rule for this kind of request, and writes its result and
// all changes to the player into the reply. Knows nothing about sockets.
//
// The client never sends the same text for two different requests. If a player sends a text twice, it is a
// repetition: it gets the stored reply and changes nothing.
class Service {
public:
    // The machines that can reach this server.
    enum class Audience {
        everybody,    // the server cannot check accounts and payments, so it accepts neither
        thisMachine,  // accounts and payments are accepted without a check
        oneGame       // a game has started this server for itself, so there are no other players
    };
    struct Settings {
        std::string salt = "lantern-salt";
        Audience audience = Audience::thisMachine;
        bool acceptsTestPayment = true;
        bool isTest = false;
        int speed = 1;    // how many times faster than normal the clock runs
        Seconds now = 0;  // the start time of the clock; 0 for the current time
        // The oldest app version that may play, and the address at which older apps find a newer version.
        std::string oldestApp, newAppAt;
    };

    // The client that has sent a request.
    struct Sender {
        // The URL at which the client reached the server, for example "http://host". Links to packages start
        // with it.
        std::string serverUrl;
        // Counts a new player for the client's address. Returns false if too many have come from there.
        std::function<bool()> admitNewPlayer;
    };
    // A reply, and what the client knows about its player after reading it.
    struct Reply {
        Delivery delivery;
        std::string uid = {};
        Json view = {};  // null if the reply contains no news about the client's own player
    };

    Service(Settings settings, Tables tables, Store& store, const Packages& packages);

    Reply handle(const std::string& path, const std::string& body, const Sender& sender);
    // Called when a reply has been sent completely.
    void noteSent(const Reply& reply);
    // Does everything that depends only on time. Called several times a second.
    void tick();

    Store& database() { return store; }
    Clock& time() { return clock; }
    const Clock& time() const { return clock; }
    Dice& random() { return dice; }
    const Tables& gameTables() const { return tables; }
    Faults& faults() { return testFaults; }

    // Changes a player outside of a request, for example after a duel. Returns the changes as
    // "update_userInfo" for a WebSocket frame. If the frame is lost, the next reply contains them again,
    // except progress in tasks.
    Json change(const std::string& uid, const std::function<void(Turn&)>& action);
    // True if the player has sent a request in the last ten minutes. Only these players may use duels.
    bool isPresent(const std::string& uid) const { return onlinePlayers.contains(uid, clock.now()); }
    // Records a request or frame, so that tests can check what has arrived.
    void noteReceived(const std::string& where, const std::string& text);

    // Makes a player lose the ladder duel that is still running, if there is one. The service calls this when
    // the client reports the end of a duel, because the player has then left it. Set by `Duels`.
    std::function<void(const std::string& uid)> giveUpLadderDuel = [](const std::string&) {};

private:
    // A request with a valid signature.
    struct SignedRequest {
        const std::string& path;
        const std::string id;  // the path and the signature; a repeated request has the same id
        const Json& data;
        const Sender& sender;
    };

    Reply handleSigned(const SignedRequest& request);
    Reply errorReplyFor(const std::exception& error) const;
    void endReportedDuel(const SignedRequest& request);
    Reply runRule(const RequestKind& kind, const SignedRequest& request);
    Player findPlayer(const RequestKind& kind, const SignedRequest& request);
    std::string updatedReply(const std::string& storedReply, Player player) const;
    static inline const Json noRequest;  // for changes that no request has caused
    Turn turnOf(Player& player, const Json& request);
    void bringUpToDate(Turn& turn, Store::Transaction& transaction);

    // The notice board (ServiceNotice.cpp).
    std::string notice(const Json& request, const std::string& serverUrl) const;

    // Regular work (ServiceTime.cpp).
    void beginWeek();
    void endWeek();

    // For tests only (ServiceControl.cpp).
    Json control(const std::string& command, const Json& request);
    Json controlClock(const Json& request);
    Json controlPlayer(const Json& request);
    Json patchPlayer(const Player& player, const Json& patch);
    Json makeCrowd(int count);
    void reset();

    Settings settings;
    Tables tables;
    Store& store;
    const Packages& packages;
    Clock clock;
    Dice dice;
    Accounts accounts;
    PresentPlayers onlinePlayers;
    Seconds endOfWeek = 0;  // 0 before the first `tick`

    Faults testFaults;
    Json received = Json::list();  // for `noteReceived`
};
