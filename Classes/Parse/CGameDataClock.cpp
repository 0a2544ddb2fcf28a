// The server's clock, and everything in the game state that changes with time: stamina and the daily offers.
#include <algorithm>
#include <limits>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "engine/base/Clock.h"

namespace {

// Calculates how the player's stamina has grown since the server's last reply. The player regains the next
// point at a certain time, and another one after each `interval`, until the stamina is full.
struct StaminaClock {
    static constexpr long longestWait = std::numeric_limits<int>::max();  // seconds

    long missingPoints = 0;  // as of the last reply
    long secondsLate = 0;    // since the next point was due; negative if it is not due yet
    long interval = 0;       // in seconds

    long regainedPoints() const {
        if (secondsLate < 0 || missingPoints <= 0) return 0;
        return std::min(secondsLate / interval + 1, missingPoints);
    }

    long secondsUntilNext() const {
        const bool isFull = regainedPoints() >= missingPoints;
        if (isFull) return 0;
        return secondsLate < 0 ? std::min(-secondsLate, longestWait) : interval - secondsLate % interval;
    }

    long secondsUntilFull() const {
        const long missing = missingPoints - regainedPoints();
        if (missing <= 0) return 0;
        const double seconds = double(secondsUntilNext()) + double(missing - 1) * double(interval);
        return static_cast<long>(std::min(seconds, double(longestWait)));
    }
};

StaminaClock staminaClock(CGameData& game) {
    const StaminaClock clock{.missingPoints = long(game.myMaster->maxStamina) - game.myMaster->stamina,
                             .secondsLate = game.getTimeStamp() - game.nextRecoverStaminaTime,
                             .interval = game.staminaRecoverGapMin * 60L};
    // The interval is unknown until the common table has been loaded. Until then, no points are regained.
    const bool isIntervalMissing = clock.secondsLate >= 0 && clock.interval < 1;
    return isIntervalMissing ? StaminaClock() : clock;
}

// The daily sign-in and the launch gift only move to their next day if the player has claimed the current
// one.
void beginDay(UserSignValue& signIn, int days) {
    const bool hasSignedIn = !signIn.canSignToday;
    signIn.canSignToday = true;
    if (hasSignedIn) signIn.nowSignDay = signIn.nowSignDay % std::max(1, days) + 1;  // the first day is 1
}

// After the last gift, `hasGot` stays true, and the page shows all gifts as claimed until the next login.
void beginDay(NewServerGift& gift) {
    const int days = static_cast<int>(gift.days.size());
    if (!gift.hasGot || gift.giftIndex >= days) return;
    ++gift.giftIndex;
    if (gift.giftIndex < days) gift.hasGot = false;
}

}  // namespace

// --- The clock

long CGameData::getTimeStamp() {
    return Clock::current().seconds() + serverTimeOffset;
}

void CGameData::setServerNow(long serverTime) {
    serverNow = serverTime;
    serverTimeOffset = static_cast<int>(serverTime - Clock::current().seconds());
}

// --- Stamina

// Returns the number of points that the player has regained since the server's last reply.
int CGameData::getNowStaminaRev() {
    return static_cast<int>(staminaClock(*this).regainedPoints());
}

// Returns the number of seconds until the stamina is full.
int CGameData::getNowStaminaRevTime() {
    return static_cast<int>(staminaClock(*this).secondsUntilFull());
}

// Returns the number of seconds until the player gains the next point of stamina.
int CGameData::getNowOneStaminaRevTime() {
    return static_cast<int>(staminaClock(*this).secondsUntilNext());
}

// Also moves `nextRecoverStaminaTime`, so that the same points are not added again. Whenever the player
// spends stamina, the server sends a new time.
void CGameData::takeRegainedStamina() {
    const StaminaClock clock = staminaClock(*this);
    const long regained = clock.regainedPoints();
    myMaster->stamina += static_cast<int>(regained);
    nextRecoverStaminaTime += regained * clock.interval;
}

std::span<const int> CGameData::staminaPricesLeft() const {
    auto bought = static_cast<size_t>(std::max(0, myMaster->buyStaminaCnt));
    return std::span(buyStaminaCostDiamond).subspan(std::min(bought, buyStaminaCostDiamond.size()));
}

// --- A new day

// Returns false if it is still the same day.
bool CGameData::beginNewDay() {
    constexpr long day = 24 * 60 * 60;
    const long secondsLate = getTimeStamp() - signValue.refreshTime;
    const bool isKnown = signValue.refreshTime > 0;
    if (!isKnown || secondsLate < 0) return false;
    signValue.refreshTime += (secondsLate / day + 1) * day;  // the game may have slept for several days

    beginDay(signValue, static_cast<int>(signList.size()));
    beginDay(newServerGift);
    myMaster->buyStaminaCnt = 0;
    for (CardPackage& pack : cardPackages) pack.nowDailyLimitCnt = pack.dailyLimitCnt;
    for (SuperValuePackage& pack : valuePackages) pack.nowDailyLimitCnt = pack.dailyLimitCnt;
    if (!capitalCity.empty()) capitalAwardPending = true;
    // The hub shows a red dot on the button of the launch gift.
    const bool isGiftMarked = std::ranges::count(myMaster->flags, "launchgift") > 0;
    if (!isGiftMarked) myMaster->flags.emplace_back("launchgift");
    return true;
}
