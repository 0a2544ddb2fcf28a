// The server's work that no request causes: it forgets old guests, and ends the week of the ladder and the
// city war.
#include "rules/CityWar.h"
#include "rules/Ladder.h"
#include "wire/Service.h"

namespace {

constexpr Seconds oneDay = 24 * 3600, oneWeek = 7 * oneDay;
constexpr Seconds idleGuestLifetime = 30 * oneDay;

// The state of the week whose end is stored in the database.
enum class StoredWeek {
    missing,  // the database is new
    running,
    over,
    invalid  // the end was calculated with a wrong clock
};

StoredWeek storedWeek(Seconds end, Seconds now) {
    if (end == 0) return StoredWeek::missing;
    if (end <= now) return StoredWeek::over;
    // A stored end that is one week too late is valid: the clock may have been set back past a Monday, and
    // the same week must not end twice. The extra day allows for weeks that are longer because of daylight
    // saving time.
    const Seconds latestEnd = nextMonday(now) + oneWeek + oneDay;
    return end > latestEnd ? StoredWeek::invalid : StoredWeek::running;
}

}  // namespace

void Service::tick() {
    onlinePlayers.removeSilent(clock.now());
    if (nextMonday(clock.now()) != endOfWeek) beginWeek();
    store.forgetGuests(dayOf(clock.now() - idleGuestLifetime));
}

// Called on the first tick and whenever a new week has begun. Ends the previous week if this has not happened
// yet. The server may have been off for weeks, so the database stores when the current week ends.
void Service::beginWeek() {
    const Seconds now = clock.now();
    Store::Transaction transaction(store);
    const StoredWeek week = storedWeek(store.value("week_ends"), now);
    if (week == StoredWeek::over) endWeek();
    if (week != StoredWeek::running) store.setValue("week_ends", nextMonday(now));
    transaction.commit();
    endOfWeek = nextMonday(now);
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
