#include "rules/Arena.h"

#include <algorithm>

#include "rules/OpenBattle.h"
#include "rules/Purse.h"
#include "rules/Tasks.h"
#include "rules/Teams.h"

namespace {

const Json& rules(const Turn& turn) {
    return turn.tables.server("arena");
}

bool isElite(const Turn& turn) {
    return turn.text("kind") == "pvp";
}

// Returns the player's run in the arena that a request names.
ArenaRun& requestedRun(Turn& turn) {
    if (!isElite(turn) && turn.text("kind") != "pve") throw ImpossibleRequest("There is no such arena.");
    requireLevel(turn, turn.tables.common("open_arena_lv"), "The arena");
    return isElite(turn) ? turn.player.pvp : turn.player.pve;
}

// Draws the cards on offer for each pick. No card is drawn twice.
std::vector<std::vector<std::string>> drawPools(Turn& turn) {
    std::vector<std::vector<std::string>> pools;
    std::vector<std::string> used;
    for (const Json& qualities : rules(turn)["qualities"].items()) {
        auto& pool = pools.emplace_back();
        for (const Json& quality : qualities.items()) {
            pool.push_back(turn.dice.pick(turn.tables.cards([&](const CardInfo& card) {
                return card.quality == quality.integer() && std::ranges::count(used, card.id) == 0;
            })));
            used.push_back(pool.back());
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

Json describePicks(const ArenaRun& run) {
    if (run.order != Slots{}) return Json::List(run.order.begin(), run.order.end());
    Json picks = run.picks;
    while (picks.size() < Slots().size()) picks.add("");
    return picks;
}

// Returns the cards of the run in the order that the player has chosen.
Slots orderedPicks(const Turn& turn, const ArenaRun& run) {
    const Slots wanted = requestedTeam(turn);
    require(run.step == ArenaRun::fighting && std::ranges::is_permutation(wanted, run.picks),
            "Only the cards of this run may fight.");
    return wanted;
}

Json awardFor(const Turn& turn, const ArenaRun& run, int factor) {
    Json award = Json::object();
    for (const auto& [name, amount] : rules(turn)["award_for_win"].members()) {
        if (run.win > 0) award.set(name, amount.integer() * run.win * factor);
    }
    for (const Json& pack : rules(turn)["packs"].items()) {
        if (run.win >= pack["wins"].integer()) addAward(award, itemAward(pack["item"].text(), factor));
    }
    return award;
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

// Returns the cards that the player may buy after a run: the picks that the player does not own yet.
std::vector<std::string> offeredCards(const Player& player) {
    std::vector<std::string> cards = player.discountCards;
    std::erase_if(cards, [&](const std::string& card) {
        const auto owned = player.cards.find(card);
        return owned != player.cards.end() && owned->second.num > 0;
    });
    return cards;
}

// Better cards cost more.
int priceOfOffer(const Turn& turn) {
    int price = 0;
    for (const std::string& card : offeredCards(turn.player)) {
        const CardInfo* info = turn.tables.card(card);
        const int quality = info ? info->quality : 0;
        price += rules(turn)["card_price"].integer() * (quality + 1);
    }
    return price;
}

// Drafts an enemy team like the player's own, but with fewer cards in the first battles of a run.
Json draftEnemyTeam(Turn& turn) {
    const Json::List& counts = rules(turn)["enemies"].items();
    auto pools = drawPools(turn);
    const auto won = static_cast<std::size_t>(turn.player.pve.win);
    if (won < counts.size()) pools.resize(static_cast<std::size_t>(counts[won].integer()));
    Json team = Json::list();
    for (const auto& pool : pools) team.add(turn.dice.pick(pool));
    Json enemy =
        Json::object({{"team", team}, {"name", botName(turn)}, {"lv", turn.player.lv}, {"uid", "bot"}});
    addElements(enemy, {});
    return enemy;
}

// Counts a battle. This may end the run.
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

void endEliteDuel(Turn& turn, bool hasWon) {
    if (turn.player.pvp.step == ArenaRun::fighting) finishBattle(turn, turn.player.pvp, hasWon);
}

void loseArenaFight(Turn& turn, const Battle&) {
    if (turn.player.pve.step == ArenaRun::fighting) countResult(turn, turn.player.pve, false);
}

bool hasEliteRivals(const Turn& turn) {
    return !turn.isPrivate && turn.store.hasOther(turn.player, turn.tables.common("open_arena_lv"));
}

void checkArena(Turn& turn) {
    ArenaRun& run = requestedRun(turn);
    loseOpenBattle(turn);
    // The client only asks for a new run in the elite arena. A normal run therefore starts when the player
    // opens the arena.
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
    require(isPicking && turn.integer("step") == run.step, "This pick is made already.");
    const auto pick = static_cast<std::size_t>(run.step - ArenaRun::firstPick);
    require(pick < run.pools.size() && std::ranges::count(run.pools[pick], card) > 0,
            "This card is not on offer.");
    run.picks.push_back(card);
    ++run.step;
    if (run.step == ArenaRun::fighting) std::ranges::copy(run.picks, run.order.begin());
}

void cancelArena(Turn& turn) {
    ArenaRun& run = requestedRun(turn);
    require(run.step != ArenaRun::none && run.step != ArenaRun::over, "There is no run to give up.");
    run.step = ArenaRun::over;
}

void getArenaAward(Turn& turn) {
    ArenaRun& run = requestedRun(turn);
    require(run.step == ArenaRun::over, "Your run is not over yet.");
    const Json award = awardFor(turn, run, isElite(turn) ? rules(turn)["pvp_factor"].integer() : 1);
    const bool hasAllPicks = run.picks.size() == Slots().size();
    turn.player.discountCards = hasAllPicks ? run.picks : std::vector<std::string>();
    turn.data.set("awards", award)
        .set("title", isElite(turn) ? "Elite Arena" : "Arena")
        .set("content0", "Battles won: " + std::to_string(run.win))
        .set("content1",
             run.win > 0 ? "Battles lost: " + std::to_string(run.lose) : "Rewards begin with the first win.")
        .set("cards_price", priceOfOffer(turn));
    if (!isElite(turn)) ++turn.player.counts["arenaRuns"];
    run = {};
    give(turn, award);
}

// Nothing to do: the reply to "get_award" already shows the rewards.
void viewArenaAward(Turn&) {}

void startArenaFight(Turn& turn) {
    loseOpenBattle(turn);  // this may have ended the run
    ArenaRun& run = turn.player.pve;
    run.order = orderedPicks(turn, run);
    run.flag = flagFrom(turn, turn.text("team_index"));
    Battle battle;
    battle.type = "arena";
    battle.stamina = turn.tables.common("arena_fight_stamina");
    beginBattle(turn, std::move(battle));
    turn.data.set("enemy", draftEnemyTeam(turn));
}

void endArenaFight(Turn& turn) {
    const Battle battle = takeBattle(turn, "arena");
    if (turn.player.pve.step != ArenaRun::fighting) throw ImpossibleRequest("This battle is already over.");
    const int experience = finishBattle(turn, turn.player.pve, isWon(turn, battle));
    turn.data.set("award", Json::object({{"exp", experience}}));
    turn.isBattleOver = true;
}

void setArenaTeam(Turn& turn) {
    ArenaRun& run = requestedRun(turn);
    if (run.step == ArenaRun::over) return;  // the client also saves the team after the last battle
    run.order = orderedPicks(turn, run);
    run.flag = flagFrom(turn, turn.text("team_index"));
}

void buyDiscountCards(Turn& turn) {
    const std::vector<std::string> cards = offeredCards(turn.player);
    require(!cards.empty(), "This offer is over.");
    payDiamonds(turn, priceOfOffer(turn));
    turn.player.discountCards = {};
    for (const std::string& card : cards) giveCard(turn, card, 1);
}
