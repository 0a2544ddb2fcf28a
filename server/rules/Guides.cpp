// Guides lead the player to a new feature. After each battle, the client gets the guides that are useful now:
// at most one that tells the player what to tap, and all that only make a button pulse.
#include "rules/Guides.h"

#include <algorithm>
#include <utility>

#include "rules/Arena.h"
#include "rules/Tasks.h"

namespace {

// The guide "conquer" shows how to put a second card into the team before the first stage.
bool needsSecondCard(const Player& player) {
    const auto city = player.cities.find("0");
    if (city == player.cities.end() || player.teams.empty()) return false;
    const bool isBeforeFirstStage = city->second.status == City::conquering && city->second.cur_conquer == 1;
    const Slots& team = player.teams[0].cards;
    const bool hasOneCard = !team[0].empty() && team[1].empty();
    const bool ownsAnotherCard = std::ranges::any_of(
        player.cards, [&](const auto& card) { return card.first != team[0] && card.second.num > 0; });
    return isBeforeFirstStage && hasOneCard && ownsAnotherCard;
}

bool mayOpen(const Player& player, const Tables& tables, const std::string& cityId) {
    const auto city = player.cities.find(cityId);
    return city != player.cities.end() && city->second.status == City::closed &&
           player.lv >= tables["city_config"][cityId]["need_ulv"].integer();
}

// What the client does with a guide: `tour` tells the player what to tap, and `pulse` only makes a button
// pulse. `challengeTour` is the tour "challenge", for which the client expects a value above 5.
enum GuideType { tour = 1, pulse = 2, challengeTour = 6 };

struct Guide {
    std::string_view name;
    GuideType type;
    bool isUseful;  // for this player at the moment
};

// All guides in the order in which they are shown.
std::vector<Guide> guidesFor(const Turn& turn) {
    const Player& player = turn.player;
    const Tables& tables = turn.tables;
    const auto isOpen = [&](const char* level) { return player.lv >= tables.common(level); };
    const bool hasPack = countOf(player.items, "gachacoin_item") > 0;
    const bool hasCapital = !player.capital_city.empty();
    const bool hasConquered =
        std::ranges::any_of(player.cities, [&](const auto& city) { return player.isConquered(city.first); });
    const bool hasArenaTeam = player.pve.step == ArenaRun::fighting || player.pvp.step == ArenaRun::fighting;
    const bool isPackGuideOver = player.guidesDone.contains("gacha") || !hasPack;
    const bool hasCardsToSee = isPackGuideOver && player.cards.size() >= 5;
    // Players who have already fought in a place need no guide to that place.
    const auto hasDone = [&](const char* deed) { return countOf(player.counts, deed) > 0; };
    const bool hasPickedCards = player.pve.step == ArenaRun::fighting || player.pve.step == ArenaRun::over;
    const bool knowsArena = hasPickedCards || hasDone("arenaRuns");
    return {
        {"conquer", tour, needsSecondCard(player)},
        {"gacha", tour, hasPack},
        {"cards", pulse, hasCardsToSee},
        {"city", tour, player.isConquered("0")},
        {"opencity", tour, mayOpen(player, tables, "1")},
        {"team_index_normal", tour, hasConquered},
        {"team_index_special", tour, hasConquered && hasArenaTeam},
        {"task", pulse, isOpen("open_task_lv") && hasFinishedTask(player, tables)},
        {"charactor", pulse, isOpen("open_charactor_lv") && player.nature_remain > 0},
        {"arena_pve", tour, isOpen("open_arena_lv") && !knowsArena},
        {"pvp", tour, isOpen("open_pvp_lv") && !hasDone("duel_ended")},
        {"invade", tour, isOpen("open_invade_lv") && hasCapital && !hasDone("war_won")},
        {"arena_pvp", tour, hasDone("arenaRuns") && hasEliteRivals(turn)},
        {"challenge", challengeTour, player.guidesDone.contains("city") && !hasDone("room_won")},
    };
}

bool isGuide(const Turn& turn, const std::string& name) {
    return std::ranges::count(guidesFor(turn), name, &Guide::name) > 0;
}

}  // namespace

Json nextGuides(const Turn& turn) {
    const Player& player = turn.player;
    Json next = Json::object();
    if (player.newbie_step < tutorialDone) return next;  // the tutorial battles explain themselves
    bool hasTour = false;
    for (const Guide& guide : guidesFor(turn)) {
        const std::string name(guide.name);
        if (!guide.isUseful || player.guidesDone.contains(name)) continue;
        const bool isTour = guide.type != pulse;
        if (isTour && hasTour) continue;  // the next tour follows after another battle
        hasTour = hasTour || isTour;
        next.set(name, static_cast<int>(guide.type));
    }
    return next;
}

// The client reports each tutorial step when it is completed.
void setNewbieStep(Turn& turn) {
    const int step = turn.integer("step");
    int& stored = turn.player.newbie_step;
    require(step >= 0 && step <= tutorialDone && step <= stored + 1, "One step after the other.");
    stored = std::max(stored, step);
}

void turnGuideFlags(Turn& turn) {
    const std::string& flag = turn.text("flag");
    if (!isGuide(turn, flag)) throw ImpossibleRequest("There is no such guide.");
    turn.player.guidesDone.insert(flag);
    // The next guides normally come with the end of a battle. They are sent at once here, because the player
    // may not fight for a while. The guide "conquer" leads straight into a battle, so it is an exception.
    if (flag != "conquer") turn.update.set("guide_flags", nextGuides(turn));
}
