#pragma once

#include <map>
#include <string>

#include "rules/Requests.h"
#include "store/Clock.h"
#include "store/Dice.h"
#include "store/Packages.h"
#include "store/Store.h"
#include "store/Tables.h"
#include "wire/Faults.h"

// Handles requests: identifies the player, runs the rule for this kind of request, and writes its result and
// all changes to the player into the reply. Knows nothing about sockets.
//
// The client never sends the same text for two different requests. If a player sends a text twice, it is a
// repetition: it gets the stored reply and changes nothing.
class Service {
public:
    // Who can reach this server.
    enum class Audience {
        everybody,    // the server cannot check accounts and payments, so it accepts neither
        thisMachine,  // accounts and payments are trusted
        oneGame       // a game has started this server for itself, so there are no other players
    };
    struct Settings {
        std::string salt = "lantern-salt";
        Audience audience = Audience::thisMachine;
        bool acceptsTestPayment = true;
        bool isTest = false;
        int speed = 1;    // how many times faster than normal the clock runs
        Seconds now = 0;  // the start time of the clock; 0 for the current time
        // The oldest version of the app that may play, and the download address for everybody else.
        std::string oldestApp, newAppAt;
    };

    // A reply, and what the client knows about its player after reading it.
    struct Reply {
        Delivery delivery;
        std::string uid = {};
        Json view = {};  // null if the client learns nothing about its player
    };

    Service(Settings settings, Tables tables, Store& store, const Packages& packages);

    // Handles a request. `serverUrl` is where the client reached the server, for example "http://host". It
    // becomes part of the links to packages.
    Reply handle(const std::string& path, const std::string& body, const std::string& serverUrl);
    // Called when a reply has been sent completely.
    void noteSent(const Reply& reply);
    // Does everything that depends only on time. Called several times a second.
    void tick();

    Store& database() { return store; }
    Clock& time() { return clock; }
    const Clock& time() const { return clock; }
    Dice& random() { return dice; }
    const Tables& gameTables() const { return tables; }
    Faults& faults() { return orderedFaults; }

    // Changes a player outside of a request, for example after a duel. Returns the changes as
    // "update_userInfo" for a WebSocket frame. If the frame is lost, the next reply contains them again,
    // except progress in tasks.
    Json change(const std::string& uid, const std::function<void(Turn&)>& action);
    // True if the player has sent a request in the last ten minutes. Only these players may use duels.
    bool isPresent(const std::string& uid) const;
    // Records a request or frame, so that tests can check what has arrived.
    void noteReceived(const std::string& where, const std::string& text);

    // Ends the ladder duel that a player is still connected to. Set by `Duels`. The service calls this when
    // the player reports the result of a duel, before the report is handled, because the player must have
    // left the duel. Not called for repeated reports, which belong to an earlier duel.
    std::function<void(const std::string& uid)> endRunningDuel = [](const std::string&) {};
    // Counts a new player for the address of the current request. Returns false if too many have come from
    // there. Set by `HttpPort`, which knows the address, and called before the player is stored.
    std::function<bool()> admitNewPlayer = [] { return true; };

private:
    // The text of a reply, before a test may change it.
    struct Answer {
        std::string text, uid = {};
        Json view = {};
    };

    Answer handleSigned(const std::string& path, const std::string& signature, const Json& request);
    std::string notice(const Json& request, const std::string& serverUrl) const;
    // `requestId` is the path and the signature. A repeated request has the same one.
    Answer runRule(const Request& kind, const std::string& requestId, const Json& request);
    std::string updatedReply(const std::string& storedReply, Player& player) const;
    Turn turnOf(Player& player, const Json& request);
    bool beginDay(Turn& turn, Store::Transaction& transaction);

    Player findPlayer(const Request& kind, const Json& request);
    Player logIn(const Json& request);
    void checkAccount(const Json& request) const;
    Player loadPlayer(const std::string& uid) const;

    void limitPresent();
    void beginWeek();
    void endWeek();

    // For tests only (ServiceControl.cpp).
    std::string control(const std::string& command, const Json& request);
    Json controlPlayer(const Json& request);
    Json makeCrowd(int count);
    void reset();

    Settings settings;
    Tables tables;
    Store& store;
    const Packages& packages;
    Clock clock;
    Dice dice;
    Faults orderedFaults;

    // A player who is online. Players who have sent no request for a while are removed, and get their whole
    // record again when they come back.
    struct Presence {
        Seconds lastSeen = 0;
        Json known;  // what the client knows about its player
    };
    std::map<std::string, Presence> present;  // by uid
    Seconds endOfWeek = 0;                    // 0 before the first `tick`

    std::map<std::string, std::string> tokens;  // login tokens by openid, only for tests
    Json received = Json::list();               // for `noteReceived`
};
