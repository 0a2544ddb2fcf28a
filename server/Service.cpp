/*
 * Answers the game's requests: it checks the form and signature, finds the rule for the path, runs
 * it on the player inside a transaction, and replies with the rule's data and the changes to the
 * player. `answer` leads through `answerSigned` to `play`. The caller reports a delivered reply to
 * `noteWritten`, which fills two maps: `written` helps to tell a resent request from a new one,
 * and `told` holds what each client knows, so that `play` can send just the differences.
 */
#include "Service.h"

#include <iostream>

#include "Account.h"
#include "Activities.h"
#include "Character.h"
#include "CityWar.h"
#include "Form.h"
#include "Ladder.h"
#include "Purse.h"
#include "View.h"

namespace {

constexpr Seconds presentFor = 600;

std::string errorReply(const Refusal& refusal) {
    return Json::object({{"error_code", refusal.code}, {"error_msg", refusal.message}}).write();
}

// A player's last request is remembered with its answer, for the case that it comes again. Not so a login,
// whose text two new guests share, and the end of a guide: that is reported beside another request, whose
// answer may still get lost.
bool isRemembered(const Request& kind) {
    return kind.rule != logIn && kind.rule != turnGuideFlags;
}

}  // namespace

// `clock` has to read `this->settings`, because the parameter of the same name has already been
// moved from. This relies on `settings` being declared before `clock` in the class.
Service::Service(Settings settings, Tables tables, Store& store, const Packages& packages)
    : settings(std::move(settings)),
      tables(std::move(tables)),
      store(store),
      packages(packages),
      clock(this->settings.speed) {}

Service::Reply Service::answer(const std::string& path, const std::string& body, const std::string& host) {
    constexpr std::string_view controls = "test/";
    Reply reply;
    if (settings.isTest && path.starts_with(controls)) {
        // These replies carry neither uid nor request, so `noteWritten` does not take them for a
        // player's last answer.
        reply.delivery.text = control(path.substr(controls.size()), Json::parse(body));
        return reply;
    }
    const Form form(body);
    const Json request = Json::parse(form.data);
    if (!request.isObject() || !form.isSignedWith(settings.salt)) {
        reply.delivery.text = errorReply({1, "This request cannot be read."});
        return reply;
    }
    noteSeen(path, request);
    reply.uid = request["uid"].text();
    // Path and captcha together identify a request; `repeated` compares this text with the stored
    // one.
    reply.request = path + " " + form.captcha;
    reply.delivery =
        Faults::spoil(ordered.take(path), [&] { return answerSigned(path, request, host, reply); });
    return reply;
}

// Until this is called, an equal request gets the stored answer again, and the next update is
// still compared with the older view.
void Service::noteWritten(const Reply& reply) {
    if (!reply.request.empty()) written[reply.uid] = reply.request;
    if (reply.view.isObject()) told[reply.uid] = reply.view;
}

std::string Service::answerSigned(const std::string& path, const Json& request, const std::string& host,
                                  Reply& reply) {
    try {
        if (path == "notice") return notice(request, host);
        const Request* kind = findRequest(path);
        if (!kind) reject("There is no such request.");
        checkMembers(*kind, request);
        if (kind->rule == endDuel && !request["is_bot"].truth()) leaveDuel(request["uid"].text());
        return play(*kind, request, reply);
    } catch (const Refusal& refusal) {
        // A refused request must not be noted as answered, since no reply was stored for it.
        reply.request.clear();
        return errorReply(refusal);
    } catch (const std::exception& fault) {
        std::cerr << path << ": " << fault.what() << std::endl;
        return errorReply({7, "The server is in trouble. Please try again."});
    }
}

std::string Service::notice(const Json& request, const std::string& host) const {
    Json reply = Json::object({{"notice", tables.server("notices")}});
    packages.describeUpdates(request["resource_version"].text(), reply);
    return reply.set("downloadurlhead", "http://" + host + "/packages/").write();
}

std::string Service::play(const Request& kind, const Json& request, Reply& reply) {
    Store::Transaction transaction(store);
    // Must come before the player is loaded. It may save every player, and a copy loaded earlier
    // would overwrite those rewards at the end.
    settleWeek();
    Player player = findPlayer(kind, request);
    lastSeen[player.uid] = clock.now();
    // A login can find or create a player whose uid is not the one in the request. The lookup in
    // `repeated` needs the real one.
    reply.uid = player.uid;
    if (!isRemembered(kind)) reply.request.clear();
    // A resent request ends here, before its rule could run a second time.
    if (std::string stored = repeated(reply); !stored.empty()) return stored;
    Turn turn{player, request, tables, store, dice, clock.now(), settings.acceptsTestPayment};
    runRule(kind, turn);
    Json after = viewOf(player, tables, turn.now);
    // Compared with what the client knows: others may have changed the player since. After a restart nobody
    // remembers that, and he is told everything.
    Json update = kind.rule == logIn ? Json::object() : changesBetween(told[player.uid], after);
    update.merge(turn.update);
    const std::string text =
        Json::object({{"timestamp", turn.now}, {"update_userInfo", update}, {"data", turn.data}}).write();
    store.save(player);
    if (isRemembered(kind)) {
        store.saveReply(player.uid, {reply.request, turn.now, text});
        // The new answer is not delivered yet. If an equal earlier request stayed in `written`, a
        // resend of this one would look like a second wish.
        written.erase(player.uid);
    }
    transaction.commit();
    // Set after the commit, so that `told` never receives a state that was not stored.
    reply.view = std::move(after);
    return text;
}

void Service::runRule(const Request& kind, Turn& turn) {
    // The new day and the recovered stamina come first, so that the rule works with current
    // values.
    beginDay(turn);
    recoverStamina(turn.player, tables, turn.now);
    kind.rule(turn);
    if (!turn.isBattleOver) return;
    if (const Json guide = nextGuide(turn.player, tables); !guide.empty())
        turn.update.set("guide_flags", guide);
}

// Changes a player outside his own requests; an unknown uid is ignored. `told` stays as it is, so
// his next reply includes the change as a difference.
void Service::change(const std::string& uid, const std::function<void(Turn&)>& deed) {
    Store::Transaction transaction(store);
    auto player = store.player(uid);
    if (!player) return;
    const Json nothing;
    Turn turn{*player, nothing, tables, store, dice, clock.now()};
    beginDay(turn);
    recoverStamina(*player, tables, turn.now);
    deed(turn);
    store.save(*player);
    transaction.commit();
}

Player Service::findPlayer(const Request& kind, const Json& request) {
    if (kind.rule == logIn) return signIn(request);
    auto player = store.player(request["uid"].text());
    if (!player) reject("Please log in again.");
    return std::move(*player);
}

Player Service::signIn(const Json& request) {
    const std::string &openid = request["openid"].text(), &uid = request["uid"].text();
    // The line break keeps the two parts apart: "a" with "bc" and "ab" with "c" would otherwise be
    // the same account.
    const std::string account = openid.empty() ? "" : request["platform"].text() + "\n" + openid;
    if (!openid.empty() && settings.isTest) {
        const auto token = tokens.find(openid);
        if (token == tokens.end() || token->second != request["token"].text())
            reject("This login is not valid.");
    }
    // A guest's uid never opens an account that belongs to somebody at a channel.
    auto known = openid.empty() ? (store.isGuest(uid) ? store.player(uid) : std::nullopt)
                                : store.playerOfAccount(account);
    if (known) return std::move(*known);
    Player player = newPlayer(tables, clock.now());
    store.create(player, account);
    return player;
}

// Two equal taps within one second are equal texts. They are two wishes when the first was answered.
std::string Service::repeated(const Reply& reply) {
    const auto last = store.lastReply(reply.uid);
    if (!last || reply.request.empty() || last->request != reply.request) return {};
    const auto done = written.find(reply.uid);
    const bool wasAnswered = done != written.end() && done->second == reply.request;
    // If the first was answered at second 100, an equal request at 101 runs as a new one, while at
    // 102 it gets the stored text. If it was not answered, the stored text is returned at any
    // time.
    return wasAnswered && clock.now() - last->time <= 1 ? "" : last->text;
}

void Service::settleWeek() {
    const Seconds now = clock.now(), ends = store.value("week_ends");
    if (now < ends) return;
    store.setValue("week_ends", nextMonday(now));
    // On the very first call there is no finished week, so only the end of the current one is set.
    if (ends == 0) return;
    // Places first: paying one player moves the others.
    std::vector<std::pair<Player, int>> places;
    for (const std::string& uid : store.everybody()) {
        Player player = *store.player(uid);
        const int place = store.warRank(player.war.cup);
        places.emplace_back(std::move(player), place);
    }
    const Json nothing;
    for (auto& [player, place] : places) {
        Turn turn{player, nothing, tables, store, dice, now};
        endLadderSeason(turn);
        endWar(turn, place);
        store.save(player);
    }
}

void Service::noteSeen(const std::string& where, const Json& content) {
    if (settings.isTest) seen.add(Json::object({{"on", where}, {"content", content}}));
}

// A player counts as present up to and including 600 seconds after his last request; one without
// an entry does not.
bool Service::isPresent(const std::string& uid) const {
    const auto last = lastSeen.find(uid);
    return last != lastSeen.end() && clock.now() - last->second <= presentFor;
}
