// The four slots for chests. The first slot gets a free chest every few hours, the others get chests for won
// duels. The last slot is locked at first.
#include "rules/Chests.h"

#include <algorithm>
#include <span>

#include "rules/Packs.h"
#include "rules/Purse.h"
#include "rules/Tasks.h"
#include "rules/View.h"

namespace {

constexpr std::size_t freeSlot = 0, lastSlot = 3;
constexpr Seconds clockTolerance = 5;  // the client's clock may be ahead by this much
constexpr Seconds pricePeriod = 600;   // opening a chest early costs more with every ten minutes left
constexpr int firstLevel = 1;          // of a new player

// Returns a free chest that can be opened at this time.
Chest freeChest(const Tables& tables, int level, Seconds opens) {
    const Json& rule = tables.server("chests")["free"];
    Chest chest;
    chest.status = Chest::running;
    chest.can_get_time = opens;
    chest.award_name = rule["name"].text();
    chest.quality = rule["quality"].text();
    chest.award = Json::object({{"coin", amountForLevel(rule["coin"], level)},
                                {"heroSoul", amountForLevel(rule["heroSoul"], level)}});
    return chest;
}

// Returns the waiting time of a kind of chest in the tables.
Seconds waitingTime(const Json& kind) {
    return kind["hours"].integer() * Seconds{3600};
}

// Returns how long the free slot takes to get its next chest.
Seconds refillTime(const Tables& tables) {
    return waitingTime(tables.server("chests")["free"]);
}

// Returns what a slot contains after its chest has been opened.
Chest nextChest(const Turn& turn, std::size_t slot) {
    if (slot != freeSlot) return {};
    return freeChest(turn.tables, turn.player.lv, turn.now + refillTime(turn.tables));
}

// Returns a random chest as the reward for a won duel.
Chest ladderChest(Turn& turn) {
    const Json& kinds = turn.tables.server("chests")["ladder"];
    std::vector<int> chances;
    for (const Json& kind : kinds.items()) chances.push_back(kind["chance"].integer());
    const Json& kind = kinds[turn.dice.weighted(chances)];
    Chest chest;
    chest.status = Chest::waiting;
    chest.wait_time = waitingTime(kind);
    chest.award_name = kind["name"].text();
    chest.quality = kind["quality"].text();
    chest.award = kind["award"];
    if (kind.has("card_quality")) {
        const int quality = turn.dice.pick(kind["card_quality"].integers());
        addAward(chest.award, cardAward(drawCard(turn, quality)));
    }
    return chest;
}

std::size_t requestedSlot(const Turn& turn) {
    const int slot = turn.integer("box_index");
    require(slot >= 0 && slot < static_cast<int>(turn.player.chests.size()), "There is no such chest.");
    return static_cast<std::size_t>(slot);
}

// Returns how long it takes until a chest can be opened free of charge.
Seconds remainingTime(const Chest& chest, Seconds now) {
    if (chest.status == Chest::waiting) return chest.wait_time;
    const Seconds rest = chest.can_get_time - now;
    return rest > clockTolerance ? rest : 0;
}

}  // namespace

std::array<Chest, 4> newChests(const Tables& tables, Seconds now) {
    std::array<Chest, 4> chests;
    chests[freeSlot] = freeChest(tables, firstLevel, now);
    chests[lastSlot].status = Chest::locked;
    return chests;
}

void repairFreeSlot(Turn& turn) {
    Chest& chest = turn.player.chests[freeSlot];
    if (!chest.hasAward()) chest = freeChest(turn.tables, turn.player.lv, turn.now);
}

// Corrects stored times that are too late because the clock was ahead when the chest was unlocked.
void correctChestTimes(Turn& turn) {
    auto& chests = turn.player.chests;
    for (std::size_t slot = 0; slot < chests.size(); ++slot) {
        Chest& chest = chests[slot];
        const Seconds fullTime = slot == freeSlot ? refillTime(turn.tables) : chest.wait_time;
        if (fullTime > 0) chest.can_get_time = std::min(chest.can_get_time, turn.now + fullTime);
    }
}

Json winChest(Turn& turn) {
    auto& chests = turn.player.chests;
    const auto slot = std::ranges::find(chests, static_cast<int>(Chest::empty), &Chest::status);
    if (slot == chests.end()) return {};
    *slot = ladderChest(turn);
    return Json::object({{"award_name", slot->award_name}, {"quality", slot->quality}});
}

void openSlotForGrade(Turn& turn) {
    Chest& slot = turn.player.chests[lastSlot];
    // Grade 1 is the best.
    const bool isReached = turn.player.ladder.grade <= turn.tables.common("unlock_exladderbox_need_grade");
    if (slot.status == Chest::locked && isReached) slot.status = Chest::empty;
}

void openChest(Turn& turn) {
    const std::size_t slot = requestedSlot(turn);
    Chest& chest = turn.player.chests[slot];
    require(chest.hasAward(), "There is no chest here.");
    const Seconds rest = remainingTime(chest, turn.now);
    if (rest > 0) {
        require(slot != freeSlot, "This chest is not ready yet.");
        const int periods = static_cast<int>(rest / pricePeriod) + 1;  // the client calculates the same price
        payDiamonds(turn, periods * turn.tables.common("open_timingbox_diamond_coe"));
    }
    const Json award = chest.award;
    chest = nextChest(turn, slot);
    give(turn, award);
    countDeed(turn, "chest_opened");
    turn.data.set("award", award).set("timingboxes", timingBoxes(turn.player, turn.now));
}

void startChest(Turn& turn) {
    Chest& chest = turn.player.chests[requestedSlot(turn)];
    require(chest.hasAward(), "There is no chest here.");
    require(chest.status == Chest::waiting, "This chest is being unlocked already.");
    const auto isRunning = [&](const Chest& other) {
        return other.status == Chest::running && remainingTime(other, turn.now) > 0;
    };
    const auto duelChests = std::span(turn.player.chests).subspan(freeSlot + 1);
    require(std::ranges::none_of(duelChests, isRunning), "Another chest is still being unlocked.");
    chest.status = Chest::running;
    chest.can_get_time = turn.now + chest.wait_time;
    turn.data.set("timingboxes", timingBoxes(turn.player, turn.now));
}

void unlockChestSlot(Turn& turn) {
    Chest& slot = turn.player.chests[lastSlot];
    require(slot.status == Chest::locked, "All slots are open.");
    payDiamonds(turn, turn.tables.common("unlock_ladder_box_diamond"));
    slot.status = Chest::empty;
    turn.data.set("timingboxes", timingBoxes(turn.player, turn.now));
}
