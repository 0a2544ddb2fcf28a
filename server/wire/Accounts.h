#pragma once

#include <functional>
#include <map>
#include <string>

#include "store/Clock.h"
#include "store/Store.h"
#include "store/Tables.h"

// The logins. A player is either a guest, whose only key is the uid, or has an account at a login service.
class Accounts {
public:
    // Which accounts of a login service are accepted. The server cannot check a login with the service
    // itself, so anybody who can reach the server could claim to have an account.
    enum class Trust {
        none,  // only guests may play: other machines can reach the server, which cannot check their accounts
        all,   // every account is accepted, because only this machine can reach the server
        tokens  // for tests: an account is accepted if the test has registered its token
    };

    Accounts(Trust trust, const Tables& tables, Store& store) : trust(trust), tables(tables), store(store) {}

    // Returns the player who logs in. Creates the player if there is none yet, unless `admitNewPlayer`
    // returns false.
    Player logIn(const Json& request, const std::function<bool()>& admitNewPlayer, Seconds now);
    // Returns a stored player.
    Player load(const std::string& uid) const;

    void registerToken(const std::string& openid, const std::string& token) { tokens[openid] = token; }
    void forgetTokens() { tokens.clear(); }

private:
    void checkAccount(const Json& request) const;

    const Trust trust;
    const Tables& tables;
    Store& store;
    std::map<std::string, std::string> tokens;  // by openid, the player's name at the login service
};
