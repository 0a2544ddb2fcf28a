#include "wire/Service.h"

#include <iostream>

#include "rules/Account.h"
#include "rules/Activities.h"
#include "rules/Character.h"
#include "rules/CityWar.h"
#include "rules/Ladder.h"
#include "rules/Notices.h"
#include "rules/Purse.h"
#include "rules/View.h"
#include "wire/Form.h"

namespace {

constexpr Seconds presentFor = 600;

std::string errorReply(const Refusal& refusal) {
    return Json::object({{"error_code", refusal.code}, {"error_msg", refusal.message}}).write();
}

// Requests are remembered with their answers, for the case that they come again. Not so a login, whose text
// two new guests share, and the end of a guide, which changes nothing the second time.
bool isRemembered(const Request& kind) {
    return kind.rule != logIn && kind.rule != turnGuideFlags;
}

}  // namespace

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
    reply.delivery = Faults::spoil(ordered.take(path), [&] {
        return path == "notice" ? notice(request, host) : answerSigned(path, form.captcha, request, reply);
    });
    return reply;
}

void Service::noteWritten(const Reply& reply) {
    if (reply.view.isObject()) present[reply.uid].told = reply.view;
}

std::string Service::answerSigned(const std::string& path, const std::string& signature, const Json& request,
                                  Reply& reply) {
    try {
        const Request* kind = findRequest(path);
        if (!kind) reject("There is no such request.");
        checkMembers(*kind, request);
        if (kind->rule == endDuel && !request["is_bot"].truth()) leaveDuel(request["uid"].text());
        return play(*kind, signature, request, reply);
    } catch (const Refusal& refusal) {
        return errorReply(refusal);
    } catch (const std::exception& fault) {
        std::cerr << path << ": " << fault.what() << std::endl;
        return errorReply({7, "The server is in trouble. Please try again."});
    }
}

std::string Service::notice(const Json& request, const std::string& host) const {
    Json reply = Json::object({{"notice", notices(tables)}});
    packages.describeUpdates(request["resource_version"].text(), reply);
    return reply.set("downloadurlhead", "http://" + host + "/packages/").write();
}

std::string Service::play(const Request& kind, const std::string& signature, const Json& request,
                          Reply& reply) {
    Store::Transaction transaction(store);
    Player player = findPlayer(kind, request);
    reply.uid = player.uid;
    Presence& presence = present[player.uid];
    presence.lastSeen = clock.now();
    const std::string wish = std::string(kind.path) + " " + signature;
    if (isRemembered(kind)) {
        if (const auto stored = store.reply(player.uid, wish)) return renewed(*stored, player);
    }
    Turn turn{player,         request, tables, store, dice, clock.now(), settings.acceptsTestPayment,
              settings.isTest};
    runRule(kind, turn);
    Json after = viewOf(player, tables, turn.now);
    // His purses are told with every answer, since he may have spent at another device. Not so with one that
    // may be overtaken by the answer to a later request.
    Json update = isRemembered(kind) ? pursesIn(after) : Json::object();
    // Compared with what the client knows: others may have changed the player since.
    if (kind.rule != logIn) update.merge(changesBetween(presence.told, after));
    update.merge(turn.update);
    const std::string text =
        Json::object({{"timestamp", turn.now}, {"update_userInfo", update}, {"data", turn.data}}).write();
    store.save(player);
    if (isRemembered(kind)) store.saveReply(player.uid, wish, text);
    transaction.commit();
    reply.view = std::move(after);
    return text;
}

// An answer that is given again. The player may have spent since, and knows it already.
std::string Service::renewed(const std::string& answer, Player& player) const {
    recoverStamina(player, tables, clock.now());
    Json reply = Json::parse(answer);
    reply.member("update_userInfo").merge(pursesIn(viewOf(player, tables, clock.now())));
    return reply.write();
}

void Service::runRule(const Request& kind, Turn& turn) {
    beginDay(turn);
    recoverStamina(turn.player, tables, turn.now);
    kind.rule(turn);
    if (!turn.isBattleOver) return;
    if (const Json guide = nextGuide(turn.player, tables); !guide.empty())
        turn.update.set("guide_flags", guide);
}

Json Service::change(const std::string& uid, const std::function<void(Turn&)>& deed) {
    Store::Transaction transaction(store);
    auto player = store.player(uid);
    if (!player) return Json::object();
    const Json nothing;
    Turn turn{*player, nothing, tables, store, dice, clock.now()};
    beginDay(turn);
    recoverStamina(*player, tables, turn.now);
    deed(turn);
    Json update = changesBetween(present[uid].told, viewOf(*player, tables, turn.now));
    update.merge(turn.update);
    store.save(*player);
    transaction.commit();
    return update;
}

Player Service::findPlayer(const Request& kind, const Json& request) {
    if (kind.rule == logIn) return signIn(request);
    auto player = store.player(request["uid"].text());
    if (!player) reject("Please log in again.");
    return std::move(*player);
}

Player Service::signIn(const Json& request) {
    const std::string &openid = request["openid"].text(), &uid = request["uid"].text();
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

void Service::tick() {
    if (nextMonday(clock.now()) != weekEnds) beginWeek();
    std::erase_if(present,
                  [&](const auto& player) { return clock.now() > player.second.lastSeen + presentFor; });
}

void Service::beginWeek() {
    const Seconds now = clock.now(), next = nextMonday(now);
    Store::Transaction transaction(store);
    const Seconds ended = store.value("week_ends");
    store.setValue("week_ends", next);
    if (ended != 0 && ended <= now) {
        const Json nothing;
        for (const auto& [uid, rank] : store.warRanks()) {
            Player player = *store.player(uid);
            Turn turn{player, nothing, tables, store, dice, now};
            endLadderSeason(turn);
            endWar(turn, rank);
            store.save(player);
        }
    }
    transaction.commit();
    weekEnds = next;
}

void Service::noteSeen(const std::string& where, const Json& content) {
    if (settings.isTest) seen.add(Json::object({{"on", where}, {"content", content}}));
}

bool Service::isPresent(const std::string& uid) const {
    const auto player = present.find(uid);
    return player != present.end() && clock.now() <= player->second.lastSeen + presentFor;
}
