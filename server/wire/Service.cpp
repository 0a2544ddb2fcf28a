#include "wire/Service.h"

#include <algorithm>

#include "rules/Account.h"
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

constexpr Seconds presentFor = 600;
constexpr std::size_t mostPresent = 10'000;
constexpr Seconds oneDay = 24 * 3600, oneWeek = 7 * oneDay;
constexpr Seconds strayGuestsStay = 30 * oneDay;

std::string errorReply(const Refusal& refusal) {
    return Json::object({{"error_code", refusal.code}, {"error_msg", refusal.message}}).write();
}

// Requests that change something are remembered with their answers, for the case that they come again. Not so
// a login, whose text two new guests share, and the end of a guide, which changes nothing the second time.
bool isRemembered(const Request& kind) {
    return kind.rule != logIn && kind.rule != turnGuideFlags;
}

// "1.0.9" is older than "1.0.11".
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

// Everything that comes with time alone. True when a new day or period has begun.
bool passTime(Turn& turn) {
    const bool isNew = beginDay(turn);
    recoverStamina(turn.player, turn.tables, turn.now);
    keepChestsNear(turn);
    return isNew;
}

// One that is stored. He reads of trouble when his record is damaged: an empty one would cost him everything.
Player wholePlayer(Store& store, const std::string& uid) {
    auto player = store.player(uid);
    if (!player) throw std::runtime_error("Nobody can play with this record.");
    return std::move(*player);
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
    followStars(this->tables, store);
}

Service::Reply Service::answer(const std::string& path, const std::string& body, const std::string& address) {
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
    noteSeen(path, form.data);
    reply.uid = request["uid"].text();
    reply.delivery = Faults::spoil(ordered.take(path), [&] {
        return path == "notice" ? notice(request, address) : answerSigned(path, form.captcha, request, reply);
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
        const std::string wish = path + " " + signature;
        // A slow line may bring the report of his last duel once more, in the middle of the next one.
        const std::string& uid = request["uid"].text();
        if (kind->rule == endDuel && !request["is_bot"].flag() && !store.reply(uid, wish)) leaveDuel(uid);
        return play(*kind, wish, request, reply);
    } catch (const Refusal& refusal) {
        return errorReply(refusal);
    } catch (const std::exception& fault) {
        note(path + ": " + fault.what(), fault.what());
        // Who plays alone can mend it himself.
        if (settings.isAlone && dynamic_cast<const Store::Unwritten*>(&fault))
            return errorReply(
                {7, "Your progress cannot be saved. Is the disk full? Make room, then try again."});
        return errorReply({7, "The server is in trouble. Please try again."});
    }
}

std::string Service::notice(const Json& request, const std::string& address) const {
    Json reply = Json::object({{"notice", notices(tables)}});
    packages.describeUpdates(request["resource_version"].text(), reply);
    if (isOlder(request["version"].text(), settings.oldestApp))
        reply.set("new_version_path", settings.newAppAt);
    return reply.set("downloadurlhead", address + "/packages/").write();
}

std::string Service::play(const Request& kind, const std::string& wish, const Json& request, Reply& reply) {
    std::optional<Store::Transaction> transaction(std::in_place, store);
    Player player = findPlayer(kind, request);
    reply.uid = player.uid;
    Presence& presence = present[player.uid];
    presence.lastSeen = clock.now();
    if (isRemembered(kind)) {
        if (const auto stored = store.reply(player.uid, wish)) return renewed(*stored, player);
    }
    Turn turn{player,          request,         tables, store, dice, clock.now(), settings.acceptsTestPayment,
              settings.isTest, settings.isAlone};
    const int lastDay = player.today;
    if (passTime(turn)) {
        // A new day is kept, whatever becomes of the wish.
        store.save(player);
        transaction->commit();
        transaction.emplace(store);
    }
    turn.isNewDay = player.today != lastDay;
    kind.rule(turn);
    // None, too: he may just have done what a guide was to lead him to.
    if (turn.isBattleOver) turn.update.set("guide_flags", nextGuide(turn));
    Json after = viewOf(player, tables, turn.now);
    // His purses are told with every answer, since he may have spent at another device. Not so with one that
    // may be overtaken by the answer to a later request.
    Json update = isRemembered(kind) ? pursesIn(after) : Json::object();
    // Compared with what the client knows: others may have changed the player since.
    if (kind.rule != logIn) update.merge(changesBetween(presence.told, after));
    update.merge(turn.update);
    const std::string text =
        Json::object({{"timestamp", turn.now}, {"update_userInfo", update}, {"data", turn.data}}).write();
    // Who has only looked may look again. The end of a battle, said once more, might be taken for the next
    // one's, and the first wish of a day for that of somebody who has seen today's tasks.
    const bool hasDoneSomething = store.save(player) || turn.isBattleOver || turn.isNewDay;
    if (isRemembered(kind) && hasDoneSomething) store.saveReply(player.uid, wish, text);
    transaction->commit();
    reply.view = std::move(after);
    return text;
}

// An answer that is given again, perhaps hours later. The player may have spent since, and knows it already.
std::string Service::renewed(const std::string& answer, Player& player) const {
    recoverStamina(player, tables, clock.now());
    Json reply = Json::parse(answer).set("timestamp", clock.now());
    reply.member("update_userInfo").merge(pursesIn(viewOf(player, tables, clock.now())));
    return reply.write();
}

Json Service::change(const std::string& uid, const std::function<void(Turn&)>& deed) {
    Store::Transaction transaction(store);
    auto player = store.player(uid);
    if (!player) return Json::object();
    const Json nothing;
    Turn turn{*player, nothing, tables, store, dice, clock.now()};
    passTime(turn);
    deed(turn);
    Json update = changesBetween(present[uid].told, viewOf(*player, tables, turn.now));
    update.merge(turn.update);
    store.save(*player);
    transaction.commit();
    return update;
}

Player Service::findPlayer(const Request& kind, const Json& request) {
    if (kind.rule == logIn) return signIn(request);
    const std::string& uid = request["uid"].text();
    if (!store.isKnown(uid)) reject("Please log in again.");
    return wholePlayer(store, uid);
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
        // A guest's uid never opens an account that belongs to somebody at a channel.
        if (store.isGuest(uid)) known = uid;
    } else {
        checkAccount(request);
        account = request["platform"].text() + "\n" + openid;
        known = store.uidOfAccount(account);
    }
    if (!known.empty()) return wholePlayer(store, known);
    // A guest's uid is his only key. Should this be the wrong folder, he keeps it and finds himself again in
    // the right one.
    const bool bringsKey = openid.empty() && Store::isUid(uid) && !store.isKnown(uid);
    require(admitsGuest(), "Many new players have come from your address. Please try again in a minute.");
    Player player = newPlayer(tables, clock.now());
    store.create(player, account, bringsKey ? uid : "");
    return player;
}

void Service::tick() {
    std::erase_if(present,
                  [&](const auto& player) { return clock.now() > player.second.lastSeen + presentFor; });
    forgetTheMany();
    if (nextMonday(clock.now()) != weekEnds) beginWeek();
    store.forgetGuests(dayOf(clock.now() - strayGuestsStay));
}

// Those who have been silent for longest. Whoever asks again is present again.
void Service::forgetTheMany() {
    if (present.size() <= mostPresent) return;
    std::vector<Seconds> seen;
    for (const auto& [uid, presence] : present) seen.push_back(presence.lastSeen);
    const auto newest = seen.end() - mostPresent;
    std::ranges::nth_element(seen, newest);
    std::erase_if(present, [&](const auto& player) { return player.second.lastSeen < *newest; });
}

void Service::beginWeek() {
    const Seconds now = clock.now(), next = nextMonday(now);
    Store::Transaction transaction(store);
    const Seconds stored = store.value("week_ends");
    if (stored != 0 && stored <= now) endWeek();
    // A clock that went back over Monday ends no week twice.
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

void Service::noteSeen(const std::string& where, const std::string& text) {
    if (settings.isTest) seen.add(Json::object({{"on", where}, {"content", Json::parse(text)}}));
}

bool Service::isPresent(const std::string& uid) const {
    const auto player = present.find(uid);
    return player != present.end() && clock.now() <= player->second.lastSeen + presentFor;
}
