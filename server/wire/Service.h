#pragma once

#include <map>
#include <string>

#include "rules/Requests.h"
#include "store/Packages.h"
#include "store/Store.h"
#include "store/Tables.h"
#include "store/World.h"
#include "wire/Faults.h"

// Answers requests: checks who asks, runs the rule of the kind and wraps what it says and what changed into
// the reply. It knows nothing of sockets.
//
// The client never sends one text twice but for the same wish, so an equal text of one player is a
// repetition: it gets the stored answer and changes nothing.
class Service {
public:
    struct Settings {
        std::string salt = "lantern-salt";
        bool acceptsTestPayment = true;
        bool isOpenToOthers = false;  // to other machines: then nobody's word for a payment or account counts
        bool isAlone = false;         // a game has started it for itself: nobody else can come
        bool isTest = false;
        int speed = 1;    // how many times as fast its clock runs
        Seconds now = 0;  // where its clock begins; 0 for the true time
        // The oldest version of the app that may play, and where the others find a newer one.
        std::string oldestApp, newAppAt;
    };

    // What goes back, and what the server takes for known once it was written completely.
    struct Reply {
        Delivery delivery;
        std::string uid;
        Json view;  // all that the player's client knows of him then
    };

    Service(Settings settings, Tables tables, Store& store, const Packages& packages);

    // `address` is where the client reached the server, "http://host": its packages are there too.
    Reply answer(const std::string& path, const std::string& body, const std::string& address);
    void noteWritten(const Reply& reply);
    // What happens by itself; called a few times a second.
    void tick();

    Store& players() { return store; }
    Clock& time() { return clock; }
    const Clock& time() const { return clock; }
    Dice& chance() { return dice; }
    const Tables& rules() const { return tables; }
    // Changes a player outside of his requests. Returns the "update_userInfo" for a frame that tells him; his
    // next reply tells him in any case what he has now, but not which tasks moved on.
    Json change(const std::string& uid, const std::function<void(Turn&)>& deed);
    Faults& faults() { return ordered; }
    // Called with the uid before a player's first report of a duel is answered.
    std::function<void(const std::string& uid)> leaveDuel = [](const std::string&) {};
    // Whether somebody new may come, asked before he is stored.
    std::function<bool()> admitsGuest = [] { return true; };
    // Tests ask what arrived.
    void noteSeen(const std::string& where, const std::string& text);
    // The player used HTTP not long ago: sockets serve only those.
    bool isPresent(const std::string& uid) const;

private:
    std::string answerSigned(const std::string& path, const std::string& signature, const Json& request,
                             Reply& reply);
    std::string notice(const Json& request, const std::string& address) const;
    // `wish` is the path and the signature: a repetition has the same.
    std::string play(const Request& kind, const std::string& wish, const Json& request, Reply& reply);
    std::string renewed(const std::string& answer, Player& player) const;
    Player findPlayer(const Request& kind, const Json& request);
    Player signIn(const Json& request);
    void checkAccount(const Json& request) const;
    void forgetTheMany();
    void beginWeek();
    // Pays the season of the ladder and the war of the week that is over.
    void endWeek();

    std::string control(const std::string& what, const Json& request);
    Json makeCrowd(int count);
    Json controlPlayer(const Json& request);
    void reset();

    Settings settings;
    Tables tables;
    Store& store;
    const Packages& packages;
    Clock clock;
    Dice dice;
    Faults ordered;

    // Those who play now. Who has left is forgotten, and told everything when he comes back.
    struct Presence {
        Seconds lastSeen = 0;
        Json told;  // what his client knows of him
    };
    std::map<std::string, Presence> present;
    Seconds weekEnds = 0;

    std::map<std::string, std::string> tokens;  // by openid; tests only
    Json seen = Json::list();
};
