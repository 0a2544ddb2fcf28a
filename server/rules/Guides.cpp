// Guides lead the player to a new feature. After each battle, the client gets the guides that are useful now:
// at most one that tells the player what to tap, and all that only make a button pulse.
#include "rules/Guides.h"

#include <algorithm>

#include "rules/Arena.h"
#include "rules/Battles.h"
#include "rules/Tasks.h"

namespace {

bool isOpen(const Turn& turn, const char* level) {
    return turn.player.lv >= turn.tables.common(level);
}

bool hasDone(const Turn& turn, const char* deed) {
    return countOf(turn.player.counts, deed) > 0;
}

// The guide "conquer" shows how to put a second card into the team before the first stage.
bool needsSecondCard(const Turn& turn) {
    const Player& player = turn.player;
    const auto city = player.cities.find("0");
    if (city == player.cities.end() || player.teams.empty()) return false;
    const bool isBeforeFirstStage = city->second.status == City::conquering && city->second.cur_conquer == 1;
    const Slots& team = player.teams[0].cards;
    const bool hasOneCard = !team[0].empty() && team[1].empty();
    const bool ownsAnotherCard = std::ranges::any_of(
        player.cards, [&](const auto& card) { return card.first != team[0] && card.second.num > 0; });
    return isBeforeFirstStage && hasOneCard && ownsAnotherCard;
}

bool hasPack(const Turn& turn) {
    return countOf(turn.player.items, "gachacoin_item") > 0;
}

bool hasCardsToSee(const Turn& turn) {
    const bool isPackGuideOver = turn.player.guidesDone.contains("gacha") || !hasPack(turn);
    constexpr std::size_t enoughCards = 5;
    return isPackGuideOver && turn.player.cards.size() >= enoughCards;
}

bool hasFirstCity(const Turn& turn) {
    return turn.player.isConquered("0");
}

bool canOpenSecondCity(const Turn& turn) {
    const auto city = turn.player.cities.find("1");
    return city != turn.player.cities.end() && city->second.status == City::closed &&
           turn.player.lv >= turn.tables["city_config"]["1"]["need_ulv"].integer();
}

bool hasAnyCity(const Turn& turn) {
    return std::ranges::any_of(turn.player.cities,
                               [&](const auto& city) { return turn.player.isConquered(city.first); });
}

bool needsArenaFlag(const Turn& turn) {
    const Player& player = turn.player;
    return hasAnyCity(turn) &&
           (player.pve.step == ArenaRun::fighting || player.pvp.step == ArenaRun::fighting);
}

bool hasTaskReward(const Turn& turn) {
    return isOpen(turn, "open_task_lv") && hasFinishedTask(turn.player, turn.tables);
}

bool hasElementPoints(const Turn& turn) {
    return isOpen(turn, "open_charactor_lv") && turn.player.nature_remain > 0;
}

// Players who have already fought in a place need no guide to that place.
bool isNewToArena(const Turn& turn) {
    const int step = turn.player.pve.step;
    const bool hasPickedCards = step == ArenaRun::fighting || step == ArenaRun::over;
    return isOpen(turn, "open_arena_lv") && !hasPickedCards && !hasDone(turn, "arenaRuns");
}

bool isNewToLadder(const Turn& turn) {
    return isOpen(turn, "open_pvp_lv") && !hasDone(turn, "duel_ended");
}

bool isNewToWar(const Turn& turn) {
    const bool hasCapital = !turn.player.capital_city.empty();
    return isOpen(turn, "open_invade_lv") && hasCapital && !hasDone(turn, "war_won");
}

bool canEnterEliteArena(const Turn& turn) {
    return hasDone(turn, "arenaRuns") && hasEliteRivals(turn);
}

bool isNewToChallenges(const Turn& turn) {
    return turn.player.guidesDone.contains("city") && !hasDone(turn, "room_won");
}

// The client shows a guide in one of these ways: `tour` tells the player what to tap, and `pulse` only makes
// a button pulse. `challengeTour` is the tour "challenge", for which the client expects a value above 5.
enum GuideType { tour = 1, pulse = 2, challengeTour = 6 };

// All guides in the order in which they are shown.
constexpr struct {
    const char* name;
    GuideType type;
    bool (*isUseful)(const Turn&);  // for this player at the moment
} guides[] = {
    {"conquer", tour, needsSecondCard},
    {"gacha", tour, hasPack},
    {"cards", pulse, hasCardsToSee},
    {"city", tour, hasFirstCity},
    {"opencity", tour, canOpenSecondCity},
    {"team_index_normal", tour, hasAnyCity},       // how to choose a flag for a team
    {"team_index_special", tour, needsArenaFlag},  // how to choose a flag in the arena
    {"task", pulse, hasTaskReward},
    {"charactor", pulse, hasElementPoints},
    {"arena_pve", tour, isNewToArena},
    {"pvp", tour, isNewToLadder},
    {"invade", tour, isNewToWar},
    {"arena_pvp", tour, canEnterEliteArena},
    {"challenge", challengeTour, isNewToChallenges},
};

}  // namespace

Json nextGuides(const Turn& turn) {
    Json next = Json::object();
    if (turn.player.newbie_step < tutorialDone) return next;
    bool hasTour = false;
    for (const auto& guide : guides) {
        if (turn.player.guidesDone.contains(guide.name) || !guide.isUseful(turn)) continue;
        const bool isTour = guide.type != pulse;
        if (isTour && hasTour) continue;  // the client gets one tour at a time
        hasTour = hasTour || isTour;
        next.set(guide.name, static_cast<int>(guide.type));
    }
    return next;
}

void turnGuideFlags(Turn& turn) {
    const std::string& flag = turn.text("flag");
    const bool isKnown = std::ranges::any_of(guides, [&](const auto& guide) { return flag == guide.name; });
    requirePossible(isKnown, "There is no such guide.");
    turn.player.guidesDone.insert(flag);
    // Sends the next guides at once, because the player may not fight for a while. Only "conquer" leads
    // straight into a battle, after which the next guides are sent anyway.
    if (flag != "conquer") turn.update.set("guide_flags", nextGuides(turn));
}
