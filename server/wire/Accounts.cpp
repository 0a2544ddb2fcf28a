// The logins: finds the player of an account or of a guest, or creates a new player.
#include "wire/Accounts.h"

#include <stdexcept>

#include "rules/NewPlayer.h"
#include "rules/Turn.h"

Player Accounts::logIn(const Json& request, const std::function<bool()>& admitNewPlayer, Seconds now) {
    const std::string& openid = request["openid"].text();  // empty for guests
    const std::string& uid = request["uid"].text();
    std::string account, existingUid;
    if (openid.empty()) {
        // A guest login never gives access to the account of a login service, even with the right uid.
        if (store.isGuest(uid)) existingUid = uid;
    } else {
        checkAccount(request);
        account = request["platform"].text() + "\n" + openid;
        existingUid = store.uidOfAccount(account);
    }
    if (!existingUid.empty()) return load(existingUid);

    // The uid is a guest's only key, so a guest whom the server does not know keeps their uid. The server may
    // have been started with the wrong folder. With the right one, the guest gets their progress back.
    const bool keepsUid = openid.empty() && Store::isUid(uid) && !store.isKnown(uid);
    require(admitNewPlayer(), "Many new players have come from your address. Please try again in a minute.");
    Player player = newPlayer(tables, now);
    store.create(player, account, keepsUid ? uid : "");
    return player;
}

// Rejects the login if the account may belong to somebody else.
void Accounts::checkAccount(const Json& request) const {
    if (trust == Trust::none) throw ImpossibleRequest("Only guests can play here.");
    if (trust == Trust::all) return;
    const auto token = tokens.find(request["openid"].text());
    if (token == tokens.end() || token->second != request["token"].text())
        throw ImpossibleRequest("This login is not valid.");
}

// If the record is corrupt, the player gets an error message, because starting with an empty record would
// cost them everything.
Player Accounts::load(const std::string& uid) const {
    auto player = store.player(uid);
    if (!player) throw std::runtime_error("The player's record is corrupt.");
    return std::move(*player);
}
