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

std::string errorReply(const Refusal& refusal) {
    return Json::object({{"error_code", refusal.code}, {"error_msg", refusal.message}}).write();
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
    const bool isNew = beginDay(turn);
    recoverStamina(turn.player, turn.tables, turn.now);
    limitWaitingTimes(turn);
    return isNew;
}

// Returns a stored player. If the record is corrupt, the player gets an error message, because starting with
// an empty record would cost them everything.
Player loadPlayer(Store& store, const std::string& uid) {
    auto player = store.player(uid);
    if (!player) throw std::runtime_error("The player's record is corrupt.");
    return std::move(*player);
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

Service::Service(Settings settings, Tables tables, Store& store, const Packages& packages)
    : settings(std::move(settings)),
      tables(std::move(tables)),
      store(store),
      packages(packages),
      clock(this->settings.speed) {
    if (this->settings.isOpenToOthers) this->settings.acceptsTestPayment = false;
    if (this->settings.now != 0) clock.set(this->settings.now);
    adaptToStars(this->tables, store);
}

Service::Reply Service::handle(const std::string& path, const std::string& body, const std::string& address) {
    constexpr std::string_view controls = "test/";
    Reply reply;
    if (settings.isTest && path.starts_with(controls)) {
        reply.delivery.text = control(path.substr(controls.size()), Json::parse(body));
        return reply;
    }
    const Form form(body);
    const Json request = Json::parse(form.data);
    if (!request.isObject() || !form.isSignedWith(settings.salt)) {
        reply.delivery.text = errorReply({Refusal::backToLogin, "This request cannot be read."});
        return reply;
    }
    noteReceived(path, form.data);
    reply.uid = request["uid"].text();
    reply.delivery = Faults::apply(orderedFaults.take(path), [&] {
        return path == "notice" ? notice(request, address) : handleSigned(path, form.captcha, request, reply);
    });
    return reply;
}

void Service::noteWritten(const Reply& reply) {
    if (reply.view.isObject()) present[reply.uid].known = reply.view;
}

std::string Service::handleSigned(const std::string& path, const std::string& signature, const Json& request,
                                  Reply& reply) {
    try {
        const Request* kind = findRequest(path);
        if (!kind) reject("There is no such request.");
        checkMembers(*kind, request);
        const std::string requestId = path + " " + signature;
        const std::string& uid = request["uid"].text();
        const bool endsDuel = kind->handling.endsDuel && !request["is_bot"].flag();
        // If the reply is already stored, this is a late repetition and belongs to an earlier duel.
        if (endsDuel && !store.reply(uid, requestId)) leaveDuel(uid);
        return runRule(*kind, requestId, request, reply);
    } catch (const Refusal& refusal) {
        return errorReply(refusal);
    } catch (const std::exception& error) {
        note(path + ": " + error.what(), error.what());
        // A player who runs the server can solve this problem.
        if (settings.isPrivate && dynamic_cast<const Store::WriteError*>(&error))
            return errorReply(
                {Refusal::stayOnScreen,
                 "Your progress cannot be saved. Is the disk full? Make room, then try again."});
        return errorReply({Refusal::stayOnScreen, "The server is in trouble. Please try again."});
    }
}

std::string Service::notice(const Json& request, const std::string& address) const {
    Json reply = Json::object({{"notice", notices(tables)}});
    packages.describeUpdates(request["resource_version"].text(), reply);
    if (isOlder(request["version"].text(), settings.oldestApp))
        reply.set("new_version_path", settings.newAppAt);
    return reply.set("downloadurlhead", address + "/packages/").write();
}

std::string Service::runRule(const Request& kind, const std::string& requestId, const Json& request,
                             Reply& reply) {
    std::optional<Store::Transaction> transaction(std::in_place, store);
    Player player = findPlayer(kind, request);
    reply.uid = player.uid;
    Presence& presence = present[player.uid];
    presence.lastSeen = clock.now();
    if (kind.handling.storesReply) {
        if (const auto stored = store.reply(player.uid, requestId)) return updatedReply(*stored, player);
    }
    Turn turn{.player = player,
              .request = request,
              .tables = tables,
              .store = store,
              .dice = dice,
              .now = clock.now(),
              .acceptsTestPayment = settings.acceptsTestPayment,
              .isTest = settings.isTest,
              .isPrivate = settings.isPrivate};
    const int lastDay = player.today;
    if (updateForTime(turn)) {
        // The new day is saved here, because it must stay even if the rule refuses the request.
        store.save(player);
        transaction->commit();
        transaction.emplace(store);
    }
    turn.isNewDay = player.today != lastDay;
    kind.rule(turn);
    // If there is no next guide, this is an empty object. It hides the guide that the client still shows.
    if (turn.isBattleOver) turn.update.set("guide_flags", nextGuide(turn));
    Json view = viewOf(player, tables, turn.now);
    const Json update = updateFor(kind.handling, turn, presence.known, view);
    const std::string text =
        Json::object({{"timestamp", turn.now}, {"update_userInfo", update}, {"data", turn.data}}).write();
    // If nothing has changed, a repeated request can simply be handled again. There are two exceptions: the
    // end of a battle could then count for the next battle, and the first request of a day could replace one
    // of today's tasks, which the player has not seen yet.
    const bool hasChanged = store.save(player);
    const bool needsStoredReply = hasChanged || turn.isBattleOver || turn.isNewDay;
    if (kind.handling.storesReply && needsStoredReply) store.saveReply(player.uid, requestId, text);
    transaction->commit();
    reply.view = std::move(view);
    return text;
}

// Returns a stored reply with the player's current money, items and stamina, because it may be hours old.
std::string Service::updatedReply(const std::string& storedReply, Player& player) const {
    recoverStamina(player, tables, clock.now());
    Json reply = Json::parse(storedReply).set("timestamp", clock.now());
    reply.member("update_userInfo").merge(pursesIn(viewOf(player, tables, clock.now())));
    return reply.write();
}

Json Service::change(const std::string& uid, const std::function<void(Turn&)>& action) {
    Store::Transaction transaction(store);
    auto player = store.player(uid);
    if (!player) return Json::object();
    const Json nothing;
    Turn turn{*player, nothing, tables, store, dice, clock.now()};
    updateForTime(turn);
    action(turn);
    Json update = changesBetween(present[uid].known, viewOf(*player, tables, turn.now));
    update.merge(turn.update);
    store.save(*player);
    transaction.commit();
    return update;
}

Player Service::findPlayer(const Request& kind, const Json& request) {
    if (kind.handling.isLogin) return signIn(request);
    const std::string& uid = request["uid"].text();
    if (!store.isKnown(uid)) reject("Please log in again.");
    return loadPlayer(store, uid);
}

void Service::checkAccount(const Json& request) const {
    if (settings.isOpenToOthers) reject("Only guests can play here.");
    if (!settings.isTest) return;
    const auto token = tokens.find(request["openid"].text());
    if (token == tokens.end() || token->second != request["token"].text()) reject("This login is not valid.");
}

Player Service::signIn(const Json& request) {
    const std::string &openid = request["openid"].text(), &uid = request["uid"].text();
    std::string account, known;
    if (openid.empty()) {
        // A guest login never gives access to the account of a login service, even with the right uid.
        if (store.isGuest(uid)) known = uid;
    } else {
        checkAccount(request);
        account = request["platform"].text() + "\n" + openid;
        known = store.uidOfAccount(account);
    }
    if (!known.empty()) return loadPlayer(store, known);
    // The uid is a guest's only key. An unknown guest therefore keeps it: if the server was started with the
    // wrong folder, they get their progress back as soon as it uses the right one.
    const bool keepsUid = openid.empty() && Store::isUid(uid) && !store.isKnown(uid);
    require(admitsGuest(), "Many new players have come from your address. Please try again in a minute.");
    Player player = newPlayer(tables, clock.now());
    store.create(player, account, keepsUid ? uid : "");
    return player;
}

void Service::tick() {
    std::erase_if(present,
                  [&](const auto& player) { return clock.now() > player.second.lastSeen + presenceTime; });
    limitPresent();
    if (nextMonday(clock.now()) != weekEnds) beginWeek();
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

void Service::beginWeek() {
    const Seconds now = clock.now(), next = nextMonday(now);
    Store::Transaction transaction(store);
    const Seconds stored = store.value("week_ends");
    if (stored != 0 && stored <= now) endWeek();
    // If the clock goes back past Monday, the week does not end twice.
    if (stored <= now || stored > next + oneWeek + oneDay) store.setValue("week_ends", next);
    transaction.commit();
    weekEnds = next;
}

void Service::endWeek() {
    const Json nothing;
    for (const auto& [uid, rank] : store.warRanks()) {
        auto player = store.player(uid);
        if (!player) continue;
        Turn turn{*player, nothing, tables, store, dice, clock.now()};
        endLadderSeason(turn);
        endWar(turn, rank);
        store.save(*player);
    }
}

void Service::noteReceived(const std::string& where, const std::string& text) {
    if (settings.isTest) received.add(Json::object({{"on", where}, {"content", Json::parse(text)}}));
}

bool Service::isPresent(const std::string& uid) const {
    const auto player = present.find(uid);
    return player != present.end() && clock.now() <= player->second.lastSeen + presenceTime;
}
