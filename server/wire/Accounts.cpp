// The logins: finds the player that belongs to an account or to a guest's uid, or creates a new player.
#include "wire/Accounts.h"

#include <stdexcept>

#include "rules/NewPlayer.h"
#include "rules/Turn.h"

namespace {

// Returns the name under which an account is stored, or "" for a guest. It contains the platform, because two
// login services may use the same `openid`.
std::string accountIn(const Json& request) {
    const std::string& openid = request["openid"].text();
    return openid.empty() ? "" : request["platform"].text() + "\n" + openid;
}

}  // namespace

Player Accounts::logIn(const Json& request, const std::function<bool()>& admitNewPlayer, Seconds now) {
    const std::string account = accountIn(request);
    const std::string& uid = request["uid"].text();
    const bool isGuest = account.empty();
    if (isGuest) {
        // A guest login never gives access to the account of a login service, even with the right uid.
        if (store.isGuest(uid)) return load(uid);
    } else {
        checkAccount(request);
        const std::string knownUid = store.uidOfAccount(account);
        if (!knownUid.empty()) return load(knownUid);
    }

    require(admitNewPlayer(), "Many new players have come from your address. Please try again in a minute.");
    // A guest keeps their uid even if the server does not know it. The server may have been started with the
    // wrong folder; with the right one, the guest gets their progress back.
    const bool keepsUid = isGuest && Store::isUid(uid) && !store.isKnown(uid);
    const std::string newUid;  // empty, so the store generates one
    Player player = newPlayer(tables, now);
    store.create(player, account, keepsUid ? uid : newUid);
    return player;
}

// Rejects the login if the account may belong to somebody else.
void Accounts::checkAccount(const Json& request) const {
    requirePossible(trust != Trust::none, "Only guests can play here.");
    if (trust == Trust::all) return;
    const auto token = tokens.find(request["openid"].text());
    requirePossible(token != tokens.end() && token->second == request["token"].text(),
                    "This login is not valid.");
}

// Loads a player who exists. If the record is corrupt, the player gets an error message, because starting
// with an empty record would cost them everything.
Player Accounts::load(const std::string& uid) const {
    auto player = store.player(uid);
    if (!player) throw std::runtime_error("The player's record is corrupt.");
    return std::move(*player);
}
