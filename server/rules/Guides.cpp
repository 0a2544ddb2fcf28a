#include "rules/Guides.h"

#include <algorithm>
#include <utility>

#include "rules/Arena.h"
#include "rules/Tasks.h"

namespace {

bool isAnotherCardOwned(const Player& player, const std::string& card) {
    return std::ranges::any_of(player.cards,
                               [&](const auto& own) { return own.first != card && own.second.num > 0; });
}

bool needsSecondCard(const Player& player) {
    const auto city = player.cities.find("0");
    if (player.newbie_step != guidedBattlesAreOver || city == player.cities.end() || player.teams.empty())
        return false;
    const Slots& team = player.teams[0].cards;
    return city->second.status == City::conquering && city->second.cur_conquer == 1 && !team[0].empty() &&
           team[1].empty() && isAnotherCardOwned(player, team[0]);
}

bool mayOpen(const Player& player, const Tables& tables, const std::string& cityId) {
    const auto city = player.cities.find(cityId);
    return city != player.cities.end() && city->second.status == City::closed &&
           player.lv >= tables["city_config"][cityId]["need_ulv"].integer();
}

constexpr int pulses = 2;  // its button only calls for attention

struct Guide {
    std::string_view name;
    int value;
    bool fits;
};

// In the order in which they come.
std::vector<Guide> guidesFor(const Turn& turn) {
    const Player& player = turn.player;
    const Tables& tables = turn.tables;
    const auto isOpen = [&](const char* level) { return player.lv >= tables.common(level); };
    const bool hasPack = countOf(player.items, "gachacoin_item") > 0;
    const bool hasCapital = !player.capital_city.empty();
    const bool hasConquered =
        std::ranges::any_of(player.cities, [&](const auto& city) { return player.isConquered(city.first); });
    const bool hasDrafted = player.pve.step == ArenaRun::fighting || player.pvp.step == ArenaRun::fighting;
    // Whoever has fought somewhere by himself is not led there again.
    const auto hasDone = [&](const char* deed) { return countOf(player.counts, deed) > 0; };
    const bool knowsArena = player.pve.step >= ArenaRun::fighting || hasDone("arenaRuns");
    return {
        {"conquer", 1, needsSecondCard(player)},
        {"gacha", 1, hasPack},
        {"cards", pulses, (player.guidesDone.contains("gacha") || !hasPack) && player.cards.size() >= 5},
        {"city", 1, player.isConquered("0")},
        {"opencity", 1, mayOpen(player, tables, "1")},
        {"team_index_normal", 1, hasConquered},
        {"team_index_special", 1, hasConquered && hasDrafted},
        {"task", pulses, isOpen("open_task_lv") && hasFinishedTask(player, tables)},
        {"charactor", pulses, isOpen("open_charactor_lv") && player.nature_remain > 0},
        {"arena_pve", 1, isOpen("open_arena_lv") && !knowsArena},
        {"pvp", 1, isOpen("open_pvp_lv") && !hasDone("duel_ended")},
        {"invade", 1, isOpen("open_invade_lv") && hasCapital && !hasDone("war_won")},
        {"arena_pvp", 1, hasDone("arenaRuns") && hasEliteRivals(turn)},
        {"challenge", 6, player.guidesDone.contains("city") && !hasDone("room_won")},
    };
}

}  // namespace

Json nextGuide(const Turn& turn) {
    const Player& player = turn.player;
    // Nobody is guided away from the guided battles.
    Json next = Json::object();
    if (player.newbie_step < guidedBattlesAreOver) return next;
    bool isLed = false;
    for (const Guide& guide : guidesFor(turn)) {
        const std::string name(guide.name);
        if (!guide.fits || player.guidesDone.contains(name)) continue;
        if (guide.value != pulses && std::exchange(isLed, true)) continue;
        next.set(name, guide.value);
    }
    return next;
}

void setNewbieStep(Turn& turn) {
    const int step = turn.integer("step");
    int& stored = turn.player.newbie_step;
    require(step >= 0 && step <= guidedBattlesAreOver && step <= stored + 1, "One step after the other.");
    stored = std::max(stored, step);
}

void turnGuideFlags(Turn& turn) {
    const std::string& flag = turn.text("flag");
    if (std::ranges::count(guidesFor(turn), flag, &Guide::name) == 0) reject("There is no such guide.");
    turn.player.guidesDone.insert(flag);
    // The next one is shown at once, since not everybody has a battle to fight first: but for the one that
    // leads into a battle.
    if (flag != "conquer") turn.update.set("guide_flags", nextGuide(turn));
}
