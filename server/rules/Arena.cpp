// The arena. A run has three phases: the player picks four cards, fights with them until enough battles are
// won or lost, and then claims the reward (see ArenaRewards.cpp). A request names its arena by "kind": "pve"
// is the normal arena, and "pvp" is the elite arena. The requests for fights have no kind, because they only
// exist in the normal arena. The fights of the elite arena are duels against other players.
//
// `ArenaRun::picks` contains the cards in the order in which they were picked, and `ArenaRun::order` in the
// order in which they fight.
#include "rules/Arena.h"

#include <algorithm>

#include "rules/ArenaRun.h"
#include "rules/BattleRewards.h"
#include "rules/Enemies.h"
#include "rules/OpenBattle.h"
#include "rules/Purse.h"
#include "rules/Tasks.h"
#include "rules/Teams.h"

namespace {

const Json& rules(const Turn& turn) {
    return turn.tables.server("arena");
}

// --- Picking cards

// Draws the cards on offer for each pick. No card is drawn twice.
std::vector<std::vector<std::string>> drawPools(Turn& turn) {
    std::vector<std::vector<std::string>> pools;
    std::vector<std::string> used;
    for (const Json& qualities : rules(turn)["qualities"].items()) {
        auto& pool = pools.emplace_back();
        for (const Json& quality : qualities.items()) {
            const auto unused = turn.tables.cards([&](const CardInfo& card) {
                return card.quality == quality.integer() && std::ranges::count(used, card.id) == 0;
            });
            const std::string card = turn.dice.pick(unused);
            pool.push_back(card);
            used.push_back(card);
        }
    }
    return pools;
}

ArenaRun newRun(Turn& turn) {
    ArenaRun run;
    run.step = ArenaRun::firstPick;
    run.pools = drawPools(turn);
    return run;
}

Json describePools(const ArenaRun& run) {
    Json pools = Json::list();
    for (const auto& pool : run.pools) pools.add(pool);
    return pools;
}

// Returns the four cards in the order that the player has chosen for the fights or, during the draft, the
// picks so far.
Json describePicks(const ArenaRun& run) {
    if (run.order != Slots{}) return Json::List(run.order.begin(), run.order.end());
    Json picks = run.picks;
    while (picks.size() < Slots().size()) picks.add("");
    return picks;
}

void payForEliteRun(Turn& turn) {
    require(turn.player.counts["arenaRuns"] > 0, "Finish a run in the Arena first.");
    require(hasEliteRivals(turn), "You meet only other players here, and nobody else has come this far yet.");
    if (turn.player.items["arenaticket_item"] > 0) {
        takeItem(turn, "arenaticket_item");
    } else {
        payGold(turn, turn.tables.common("open_arena_coin"));
    }
}

}  // namespace

bool hasEliteRivals(const Turn& turn) {
    return !turn.isPrivate && turn.store.hasOtherPlayerFrom(turn.tables.common("open_arena_lv"), turn.player);
}

void checkArena(Turn& turn) {
    ArenaRun& run = requestedRun(turn);
    loseOpenBattle(turn);
    // Opening the normal arena starts a run. In the elite arena, where a run costs something, the client
    // sends a separate request for it.
    if (run.step == ArenaRun::none && !isElite(turn)) run = newRun(turn);
    turn.data.set("step", run.step)
        .set("selected_cards", describePicks(run))
        .set("cards_pool", describePools(run))
        .set("win", run.win)
        .set("lose", run.lose)
        .set("team_index", run.flag);
}

void newArena(Turn& turn) {
    ArenaRun& run = requestedRun(turn);
    require(run.step == ArenaRun::none, "Finish your run first.");
    if (isElite(turn)) payForEliteRun(turn);
    run = newRun(turn);
    turn.data.set("cards_pool", describePools(run));
}

void selectCard(Turn& turn) {
    ArenaRun& run = requestedRun(turn);
    const std::string& card = turn.text("card_id");
    const bool isPicking = run.step >= ArenaRun::firstPick && run.step < ArenaRun::fighting;
    const bool isCurrentPick = isPicking && turn.integer("step") == run.step;
    require(isCurrentPick, "This pick is made already.");
    const auto pick = static_cast<std::size_t>(run.step - ArenaRun::firstPick);
    require(pick < run.pools.size() && std::ranges::count(run.pools[pick], card) > 0,
            "This card is not on offer.");
    run.picks.push_back(card);
    ++run.step;
    if (run.step == ArenaRun::fighting) std::ranges::copy(run.picks, run.order.begin());
}

// --- Fighting

namespace {

// Saves the order of the picked cards and the flag. Refuses if the run is not in the phase of fighting.
void saveRunTeam(const Turn& turn, ArenaRun& run) {
    const Slots wanted = requestedTeam(turn);
    require(run.step == ArenaRun::fighting && std::ranges::is_permutation(wanted, run.picks),
            "Only the cards of this run may fight.");
    run.order = wanted;
    const std::string& city = turn.text("team_index");  // in this request, the city of the flag
    run.flag = flagFrom(turn, city);
}

// Drafts an enemy team like the player's own, but with fewer cards in the first battles of a run.
Json draftEnemyTeam(Turn& turn) {
    const Json::List& sizes = rules(turn)["enemies"].items();  // by the number of won battles
    const auto pools = drawPools(turn);
    const auto won = static_cast<std::size_t>(turn.player.pve.win);
    std::size_t count = pools.size();
    if (won < sizes.size()) count = std::min(count, static_cast<std::size_t>(sizes[won].integer()));
    Json team = Json::list();
    for (std::size_t i = 0; i < count; ++i) team.add(turn.dice.pick(pools[i]));
    Json enemy =
        Json::object({{"team", team}, {"name", botName(turn)}, {"lv", turn.player.lv}, {"uid", "bot"}});
    const std::array<int, 6> noElementPoints{};
    addElements(enemy, noElementPoints);
    return enemy;
}

// Counts a victory or defeat for the run. This may end the run.
void countResult(const Turn& turn, ArenaRun& run, bool hasWon) {
    const Json& arena = rules(turn);
    if (hasWon) {
        ++run.win;
    } else {
        ++run.lose;
    }
    const bool isOver = run.win >= arena["wins"].integer() || run.lose >= arena["losses"].integer();
    if (isOver) run.step = ArenaRun::over;
}

// Counts a battle for the run, the tasks and the player's experience. Returns the experience.
int finishBattle(Turn& turn, ArenaRun& run, bool hasWon) {
    const Battle withoutOwnCards;  // the cards of a run are borrowed, so they gain no favour
    countResult(turn, run, hasWon);
    countBattle(turn, withoutOwnCards, hasWon);
    if (hasWon) countDeed(turn, "arena_won");
    const int experience = experienceFor(rules(turn)["exp"], hasWon);
    giveExperience(turn, experience);
    return experience;
}

}  // namespace

void setArenaTeam(Turn& turn) {
    ArenaRun& run = requestedRun(turn);
    if (run.step == ArenaRun::over) return;  // the client also saves the team after the last battle
    saveRunTeam(turn, run);
}

void startArenaFight(Turn& turn) {
    loseOpenBattle(turn);  // this may have ended the run
    ArenaRun& run = turn.player.pve;
    saveRunTeam(turn, run);
    Battle battle;
    battle.type = Battle::arena;
    battle.stamina = turn.tables.common("arena_fight_stamina");
    beginBattle(turn, std::move(battle));
    turn.data.set("enemy", draftEnemyTeam(turn));
}

void endArenaFight(Turn& turn) {
    const Battle battle = takeBattle(turn, Battle::arena);
    requirePossible(turn.player.pve.step == ArenaRun::fighting, "This battle is already over.");
    const int experience = finishBattle(turn, turn.player.pve, isWon(turn, battle));
    turn.data.set("award", Json::object({{"exp", experience}}));
    turn.isBattleOver = true;
}

// The player has left the battle, so it brings no experience and no progress in tasks.
void loseArenaFight(Turn& turn, const Battle&) {
    if (turn.player.pve.step == ArenaRun::fighting) countResult(turn, turn.player.pve, false);
}

void endEliteDuel(Turn& turn, bool hasWon) {
    if (turn.player.pvp.step == ArenaRun::fighting) finishBattle(turn, turn.player.pvp, hasWon);
}

void cancelArena(Turn& turn) {
    ArenaRun& run = requestedRun(turn);
    require(run.step != ArenaRun::none && run.step != ArenaRun::over, "There is no run to give up.");
    run.step = ArenaRun::over;
}
