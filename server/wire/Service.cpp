// Handles the requests of the game in these steps:
//     handle        checks the signature
//     handleSigned  finds the kind of request and turns exceptions into error messages
//     runRule       finds the player, runs the rule, and stores the changes and the reply together
// `ServiceNotice.cpp` answers the first request of each client. `ServiceTime.cpp` contains the work that
// depends only on time, such as ending the week.
#include "wire/Service.h"

#include "rules/Activities.h"
#include "rules/Changes.h"
#include "rules/Chests.h"
#include "rules/CityWar.h"
#include "rules/Guides.h"
#include "rules/Ladder.h"
#include "rules/Stamina.h"
#include "rules/View.h"
#include "store/Log.h"
#include "wire/Form.h"

namespace {

Accounts::Trust trustFor(const Service::Settings& settings) {
    if (settings.audience == Service::Audience::everybody) return Accounts::Trust::none;
    return settings.isTest ? Accounts::Trust::tokens : Accounts::Trust::all;
}

// A reply that says nothing new about the player.
Service::Reply plainReply(std::string text) {
    return {.delivery = {.text = std::move(text)}};
}

Service::Reply errorReply(int code, const std::string& message) {
    return plainReply(Json::object({{"error_code", code}, {"error_msg", message}}).write());
}

// Updates everything about a player that changes with time. Returns true if a new day or reward period has
// started.
bool updateForTime(Turn& turn) {
    const bool isNewDayOrPeriod = updateDailyData(turn);
    recoverStamina(turn.player, turn.tables, turn.now);
    repairFreeSlot(turn);
    correctChestTimes(turn);
    return isNewDayOrPeriod;
}

// Returns "update_userInfo", the part of a reply that updates the client's copy of the player. `view` shows
// the player after the request, `known` is what the client knows.
Json updateFor(const Handling& handling, const Turn& turn, const Json& known, const Json& view) {
    // Money, items and stamina are sent even if they have not changed, because the player may have used them
    // on another device.
    Json update = handling.sendsPurses ? pursesIn(view) : Json::object();
    // Other players may have changed this player since the last reply, for example by an attack. The view is
    // therefore compared with what the client knows, and not with the player before this request.
    if (!handling.isLogin) update.merge(changesBetween(known, view));
    update.merge(turn.update);
    return update;
}

}  // namespace

Service::Service(Settings givenSettings, Tables givenTables, Store& store, const Packages& packages)
    : settings(std::move(givenSettings)),
      tables(std::move(givenTables)),
      store(store),
      packages(packages),
      clock(settings.speed),
      accounts(trustFor(settings), tables, store) {
    if (settings.audience == Audience::everybody) settings.acceptsTestPayment = false;
    if (settings.now != 0) clock.set(settings.now);
    updateStarsOfAll(tables, store);  // the rules of the ladder may have changed since the last start
}

// --- Requests

Service::Reply Service::handle(const std::string& path, const std::string& body, const Sender& sender) {
    constexpr std::string_view controls = "test/";
    if (settings.isTest && path.starts_with(controls))
        return plainReply(control(path.substr(controls.size()), Json::parse(body)).write());
    const Form form(body);
    const Json data = Json::parse(form.data);
    if (!data.isObject() || !form.isSignedWith(settings.salt))
        return errorReply(Refusal::backToLogin, "This request cannot be read.");
    noteReceived(path, form.data);
    const SignedRequest request{
        .path = path, .id = path + " " + form.signature, .data = data, .sender = sender};
    const Json fault = testFaults.take(path);  // null, except in tests
    Reply reply;
    if (Faults::allowsRequest(fault)) reply = handleSigned(request);
    reply.delivery = Faults::apply(fault, std::move(reply.delivery.text));
    return reply;
}

void Service::noteSent(const Reply& reply) {
    // Errors and repeated replies have no view, so the known view stays unchanged. The next reply may
    // therefore repeat some changes.
    if (reply.view.isObject()) onlinePlayers.setKnownView(reply.uid, reply.view);
}

Service::Reply Service::handleSigned(const SignedRequest& request) {
    if (request.path == "notice") return plainReply(notice(request.data, request.sender.serverUrl));
    try {
        const RequestKind* kind = findRequest(request.path);
        requirePossible(kind, "There is no such request.");
        checkMembers(*kind, request.data);
        if (kind->handling.endsDuel) endReportedDuel(request);
        return runRule(*kind, request);
    } catch (const Refusal& refusal) {
        return errorReply(refusal.code, refusal.message);
    } catch (const std::exception& error) {
        const std::string problem = error.what();
        writeLog(request.path + ": " + problem, problem);
        return errorReplyFor(error);
    }
}

Service::Reply Service::errorReplyFor(const std::exception& error) const {
    const bool isWriteError = dynamic_cast<const Store::WriteError*>(&error);
    const bool canPlayerHelp = isWriteError && settings.audience == Audience::oneGame;
    const char* message = canPlayerHelp
                              ? "Your progress cannot be saved. Is the disk full? Make room, then try again."
                              : "The server is in trouble. Please try again.";
    return errorReply(Refusal::stayOnScreen, message);
}

// Ends a duel that is still running when the client reports it: the player has left, and so loses. This
// changes the stored player, so it must happen before `runRule` reads the player. Ignores a repeated report,
// because it is about an earlier duel.
void Service::endReportedDuel(const SignedRequest& request) {
    const std::string& uid = request.data["uid"].text();
    const bool isAgainstBot = request.data["is_bot"].flag();
    const bool isRepeated = store.reply(uid, request.id).has_value();
    if (!isAgainstBot && !isRepeated) giveUpLadderDuel(uid);
}

Service::Reply Service::runRule(const RequestKind& kind, const SignedRequest& request) {
    Store::Transaction transaction(store);
    Player player = findPlayer(kind, request);
    onlinePlayers.noteRequest(player.uid, clock.now());
    if (kind.handling.storesReply) {
        if (const auto stored = store.reply(player.uid, request.id))
            return plainReply(updatedReply(*stored, player));
    }

    Turn turn = turnOf(player, request.data);
    bringUpToDate(turn, transaction);
    kind.rule(turn);
    // If there is no next guide, an empty object hides the guide that the client still shows.
    if (turn.isBattleOver) turn.update.set("guide_flags", nextGuides(turn));

    const Json view = viewOf(player, tables, turn.now);
    const Json update = updateFor(kind.handling, turn, onlinePlayers.knownView(player.uid), view);
    const std::string text =
        Json::object({{"timestamp", turn.now}, {"update_userInfo", update}, {"data", turn.data}}).write();
    const bool hasChanged = store.save(player);
    // Stores the reply in case the client repeats the request. A request that has changed nothing can simply
    // be handled again, with two exceptions: a repeated end of a battle could count for the next battle, and
    // a repeated first request of the day could replace one of today's tasks before the player has seen it.
    const bool mustNotRunAgain = hasChanged || turn.isBattleOver || turn.isNewDay;
    if (kind.handling.storesReply && mustNotRunAgain) store.saveReply(player.uid, request.id, text);
    transaction.commit();
    return {.delivery = {.text = text}, .uid = player.uid, .view = view};
}

Player Service::findPlayer(const RequestKind& kind, const SignedRequest& request) {
    if (kind.handling.isLogin)
        return accounts.logIn(request.data, request.sender.admitNewPlayer, clock.now());
    const std::string& uid = request.data["uid"].text();
    requirePossible(store.isKnown(uid), "Please log in again.");
    return accounts.load(uid);
}

// Returns a stored reply with the player's current money, items and stamina, because it may be hours old.
std::string Service::updatedReply(const std::string& storedReply, Player player) const {
    recoverStamina(player, tables, clock.now());  // only for this reply; the player is not saved
    Json reply = Json::parse(storedReply).set("timestamp", clock.now());
    reply.member("update_userInfo").merge(pursesIn(viewOf(player, tables, clock.now())));
    return reply.write();
}

Turn Service::turnOf(Player& player, const Json& request) {
    return {.player = player,
            .request = request,
            .tables = tables,
            .store = store,
            .dice = dice,
            .now = clock.now(),
            .acceptsTestPayment = settings.acceptsTestPayment,
            .isTest = settings.isTest,
            .isPrivate = settings.audience == Audience::oneGame};
}

// Updates a player before a request, and sets `turn.isNewDay`. If a new day or reward period has started,
// saves the player at once, so that this change is kept even if the request is refused.
void Service::bringUpToDate(Turn& turn, Store::Transaction& transaction) {
    const int lastDay = turn.player.today;
    const bool isNewDayOrPeriod = updateForTime(turn);
    turn.isNewDay = turn.player.today != lastDay;
    if (!isNewDayOrPeriod) return;
    store.save(turn.player);
    transaction.commitAndContinue();
}

// --- Changes without a request

Json Service::change(const std::string& uid, const std::function<void(Turn&)>& action) {
    Store::Transaction transaction(store);
    auto player = store.player(uid);
    if (!player) return Json::object();
    Turn turn = turnOf(*player, noRequest);
    updateForTime(turn);
    action(turn);
    // The frame with these changes may get lost, so the server does not assume that the client knows them.
    Json update = changesBetween(onlinePlayers.knownView(uid), viewOf(*player, tables, turn.now));
    update.merge(turn.update);
    store.save(*player);
    transaction.commit();
    return update;
}

void Service::noteReceived(const std::string& where, const std::string& text) {
    if (settings.isTest) received.add(Json::object({{"on", where}, {"content", Json::parse(text)}}));
}
