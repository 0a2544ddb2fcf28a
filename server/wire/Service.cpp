// The handling of requests, from checking the signature to building the reply, and the work that depends only
// on time, such as ending the week.
#include "wire/Service.h"

#include <algorithm>

#include "rules/Activities.h"
#include "rules/Character.h"
#include "rules/Chests.h"
#include "rules/CityWar.h"
#include "rules/Guides.h"
#include "rules/Ladder.h"
#include "rules/Notices.h"
#include "rules/Purse.h"
#include "rules/View.h"
#include "store/Log.h"
#include "wire/Form.h"

namespace {

constexpr Seconds presenceTime = 600;
constexpr std::size_t maxPresent = 10'000;
constexpr Seconds oneDay = 24 * 3600, oneWeek = 7 * oneDay;
constexpr Seconds idleGuestLifetime = 30 * oneDay;

const Json noRequest;  // for changes that no request has caused

std::string errorReply(int code, const std::string& message) {
    return Json::object({{"error_code", code}, {"error_msg", message}}).write();
}

// Compares version numbers: "1.0.9" is older than "1.0.11".
bool isOlder(std::string_view version, std::string_view other) {
    const auto numbersIn = [](std::string_view text) {
        std::vector<unsigned> numbers(1);
        for (const char letter : text) {
            if (letter == '.') numbers.push_back(0);
            if (letter >= '0' && letter <= '9')
                numbers.back() = numbers.back() * 10 + static_cast<unsigned>(letter - '0');
        }
        return numbers;
    };
    return numbersIn(version) < numbersIn(other);
}

// Updates everything about a player that changes with time. Returns true if a new day or reward period has
// started.
bool updateForTime(Turn& turn) {
    const bool isNew = updateDailyData(turn);
    recoverStamina(turn.player, turn.tables, turn.now);
    correctChestTimes(turn);
    return isNew;
}

// Returns "update_userInfo", the part of a reply that updates the client's copy of the player. `view` shows
// the player after the request, `known` is what the client knows.
Json updateFor(const Handling& handling, const Turn& turn, const Json& known, const Json& view) {
    // Money, items and stamina are sent even if they have not changed, because the player may have used them
    // on another device.
    Json update = handling.sendsPurses ? pursesIn(view) : Json::object();
    // Other players may have changed this player, too, so the view is compared with what the client knows.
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
      clock(settings.speed) {
    if (settings.audience == Audience::everybody) settings.acceptsTestPayment = false;
    if (settings.now != 0) clock.set(settings.now);
    adaptToStars(tables, store);
}

Service::Reply Service::handle(const std::string& path, const std::string& body,
                               const std::string& serverUrl) {
    constexpr std::string_view controls = "test/";
    if (settings.isTest && path.starts_with(controls))
        return {.delivery = {.text = control(path.substr(controls.size()), Json::parse(body))}};
    const Form form(body);
    const Json request = Json::parse(form.data);
    if (!request.isObject() || !form.isSignedWith(settings.salt))
        return {.delivery = {.text = errorReply(Refusal::backToLogin, "This request cannot be read.")}};
    noteReceived(path, form.data);
    Answer answer;
    // Tests can order a fault, for example a lost reply. Without one, `apply` only calls the function.
    const Json fault = orderedFaults.take(path);
    Delivery delivery = Faults::apply(fault, [&] {
        answer = path == "notice" ? Answer{notice(request, serverUrl)}
                                  : handleSigned(path, form.signature, request);
        return answer.text;
    });
    return {std::move(delivery), std::move(answer.uid), std::move(answer.view)};
}

void Service::noteSent(const Reply& reply) {
    // Errors and repeated replies have no view. After them, the server assumes that the client still knows
    // only what it knew before, so the next reply may repeat some changes.
    if (reply.view.isObject()) present[reply.uid].known = reply.view;
}

std::string Service::notice(const Json& request, const std::string& serverUrl) const {
    Json reply = Json::object({{"notice", notices(tables)}});
    packages.describeUpdates(request["resource_version"].text(), reply);
    if (isOlder(request["version"].text(), settings.oldestApp))
        reply.set("new_version_path", settings.newAppAt);
    return reply.set("downloadurlhead", serverUrl + "/packages/").write();
}

Service::Answer Service::handleSigned(const std::string& path, const std::string& signature,
                                      const Json& request) {
    try {
        const Request* kind = findRequest(path);
        if (!kind) sendToLogin("There is no such request.");
        checkMembers(*kind, request);
        const std::string requestId = path + " " + signature;
        const std::string& uid = request["uid"].text();
        const bool endsDuel = kind->handling.endsDuel && !request["is_bot"].flag();
        const bool isRepeated = endsDuel && store.reply(uid, requestId);
        if (endsDuel && !isRepeated) endRunningDuel(uid);  // this changes the player, so it comes first
        return runRule(*kind, requestId, request);
    } catch (const Refusal& refusal) {
        return {errorReply(refusal.code, refusal.message)};
    } catch (const std::exception& error) {
        writeLog(path + ": " + error.what(), error.what());
        const bool isWriteError = dynamic_cast<const Store::WriteError*>(&error);
        const bool canPlayerHelp = isWriteError && settings.audience == Audience::oneGame;
        const char* message =
            canPlayerHelp ? "Your progress cannot be saved. Is the disk full? Make room, then try again."
                          : "The server is in trouble. Please try again.";
        return {errorReply(Refusal::stayOnScreen, message)};
    }
}

Service::Answer Service::runRule(const Request& kind, const std::string& requestId, const Json& request) {
    Store::Transaction transaction(store);
    Player player = findPlayer(kind, request);
    Presence& presence = present[player.uid];
    presence.lastSeen = clock.now();
    if (kind.handling.storesReply) {
        if (const auto stored = store.reply(player.uid, requestId)) return {updatedReply(*stored, player)};
    }
    Turn turn = turnOf(player, request);
    turn.isNewDay = beginDay(turn, transaction);
    kind.rule(turn);
    // If there is no next guide, this is an empty object. It hides the guide that the client still shows.
    if (turn.isBattleOver) turn.update.set("guide_flags", nextGuide(turn));
    const Json view = viewOf(player, tables, turn.now);
    const Json update = updateFor(kind.handling, turn, presence.known, view);
    const std::string text =
        Json::object({{"timestamp", turn.now}, {"update_userInfo", update}, {"data", turn.data}}).write();
    // If nothing has changed, a repeated request can simply be handled again. There are two exceptions: the
    // end of a battle could then count for the next battle, and the first request of a day could replace one
    // of today's tasks, which the player has not seen yet.
    const bool hasChanged = store.save(player);
    const bool needsStoredReply = hasChanged || turn.isBattleOver || turn.isNewDay;
    if (kind.handling.storesReply && needsStoredReply) store.saveReply(player.uid, requestId, text);
    transaction.commit();
    return {text, player.uid, view};
}

// Returns a stored reply with the player's current money, items and stamina, because it may be hours old.
std::string Service::updatedReply(const std::string& storedReply, Player& player) const {
    recoverStamina(player, tables, clock.now());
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

// Updates a player before a request. Returns true if this is the first request of a day. A new day or reward
// period is saved at once, because it must stay even if the rule refuses the request.
bool Service::beginDay(Turn& turn, Store::Transaction& transaction) {
    const int lastDay = turn.player.today;
    if (updateForTime(turn)) {
        store.save(turn.player);
        transaction.commitAndContinue();
    }
    return turn.player.today != lastDay;
}

Json Service::change(const std::string& uid, const std::function<void(Turn&)>& action) {
    Store::Transaction transaction(store);
    auto player = store.player(uid);
    if (!player) return Json::object();
    Turn turn = turnOf(*player, noRequest);
    updateForTime(turn);
    action(turn);
    Json update = changesBetween(present[uid].known, viewOf(*player, tables, turn.now));
    update.merge(turn.update);
    store.save(*player);
    transaction.commit();
    return update;
}

Player Service::findPlayer(const Request& kind, const Json& request) {
    if (kind.handling.isLogin) return logIn(request);
    const std::string& uid = request["uid"].text();
    if (!store.isKnown(uid)) sendToLogin("Please log in again.");
    return loadPlayer(uid);
}

// Returns the player of an account or a guest, or a new one.
Player Service::logIn(const Json& request) {
    const std::string &openid = request["openid"].text(), &uid = request["uid"].text();
    std::string account, existingUid;
    if (openid.empty()) {
        // A guest login never gives access to the account of a login service, even with the right uid.
        if (store.isGuest(uid)) existingUid = uid;
    } else {
        checkAccount(request);
        account = request["platform"].text() + "\n" + openid;
        existingUid = store.uidOfAccount(account);
    }
    if (!existingUid.empty()) return loadPlayer(existingUid);
    // The uid is a guest's only key. An unknown guest therefore keeps it: if the server was started with the
    // wrong folder, they get their progress back as soon as it uses the right one.
    const bool keepsUid = openid.empty() && Store::isUid(uid) && !store.isKnown(uid);
    require(admitNewPlayer(), "Many new players have come from your address. Please try again in a minute.");
    Player player = newPlayer(tables, clock.now());
    store.create(player, account, keepsUid ? uid : "");
    return player;
}

// Rejects the login if the account may belong to somebody else. The server cannot ask a login service whether
// a token is valid, so only players on this machine may use accounts. Tests say which tokens are valid.
void Service::checkAccount(const Json& request) const {
    if (settings.audience == Audience::everybody) sendToLogin("Only guests can play here.");
    if (!settings.isTest) return;
    const auto token = tokens.find(request["openid"].text());
    if (token == tokens.end() || token->second != request["token"].text())
        sendToLogin("This login is not valid.");
}

// Returns a stored player. If the record is corrupt, the player gets an error message, because starting with
// an empty record would cost them everything.
Player Service::loadPlayer(const std::string& uid) const {
    auto player = store.player(uid);
    if (!player) throw std::runtime_error("The player's record is corrupt.");
    return std::move(*player);
}

bool Service::isPresent(const std::string& uid) const {
    const auto player = present.find(uid);
    return player != present.end() && clock.now() <= player->second.lastSeen + presenceTime;
}

void Service::noteReceived(const std::string& where, const std::string& text) {
    if (settings.isTest) received.add(Json::object({{"on", where}, {"content", Json::parse(text)}}));
}

void Service::tick() {
    std::erase_if(present, [this](const auto& player) { return !isPresent(player.first); });
    limitPresent();
    if (nextMonday(clock.now()) != endOfWeek) beginWeek();
    store.forgetGuests(dayOf(clock.now() - idleGuestLifetime));
}

// Removes the players who have been silent the longest. They are added again with their next request.
void Service::limitPresent() {
    if (present.size() <= maxPresent) return;
    std::vector<Seconds> times;
    for (const auto& [uid, presence] : present) times.push_back(presence.lastSeen);
    const auto oldestToKeep = times.end() - maxPresent;
    std::ranges::nth_element(times, oldestToKeep);
    std::erase_if(present, [&](const auto& player) { return player.second.lastSeen < *oldestToKeep; });
}

// Called on the first tick and after each Monday. The server may have been off for weeks, so the database
// stores when the current week ends.
void Service::beginWeek() {
    const Seconds now = clock.now(), next = nextMonday(now);
    Store::Transaction transaction(store);
    const Seconds stored = store.value("week_ends");
    const bool isNewDatabase = stored == 0, isOver = stored <= now;
    if (isOver && !isNewDatabase) endWeek();
    // If the clock has gone back past a Monday, the stored end is that of the next week. It stays, so that
    // the same week does not end twice. An even later end can only come from a wrong clock.
    const bool isWrong = stored > next + oneWeek + oneDay;
    if (isOver || isWrong) store.setValue("week_ends", next);
    transaction.commit();
    endOfWeek = next;
}

// Pays the rewards of the ladder and the city war and resets both.
void Service::endWeek() {
    for (const auto& [uid, rank] : store.warRanks()) {
        auto player = store.player(uid);
        if (!player) continue;
        Turn turn = turnOf(*player, noRequest);
        endLadderSeason(turn);
        endWar(turn, rank);
        store.save(*player);
    }
}
