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

ArenaRun& requestedRun(Turn& turn) {
    const std::string& kind = turn.text("kind");
    if (kind != "pve" && kind != "pvp") reject("There is no such arena.");
    requireLevel(turn, turn.tables.common("open_arena_lv"), "The arena");
    return kind == "pve" ? turn.player.pve : turn.player.pvp;
}

// Draws one card of each given quality. No card is drawn twice.
std::vector<std::string> draftPool(Turn& turn, const Json& qualities, std::vector<std::string>& used) {
    std::vector<std::string> pool;
    for (const Json& quality : qualities.items()) {
        pool.push_back(turn.dice.pick(turn.tables.cards([&](const CardInfo& card) {
            return card.quality == quality.integer() && std::ranges::count(used, card.id) == 0;
        })));
        used.push_back(pool.back());
    }
    return pool;
}

ArenaRun draftRun(Turn& turn) {
    ArenaRun run;
    run.step = ArenaRun::firstPick;
    std::vector<std::string> used;
    for (const Json& qualities : rules(turn)["qualities"].items()) {
        run.pools.push_back(draftPool(turn, qualities, used));
    }
    return run;
}

Json describePools(const ArenaRun& run) {
    Json pools = Json::list();
    for (const auto& pool : run.pools) pools.add(pool);
    return pools;
}

Json describePicks(const ArenaRun& run) {
    if (run.step >= ArenaRun::fighting && run.order != Slots{})
        return Json::List(run.order.begin(), run.order.end());
    Json picks = run.picks;
    while (picks.size() < 4) picks.add("");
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
        if (run.win < pack["wins"].integer()) continue;
        addAward(award, Json::object({{"item", Json::list({Json::list({pack["item"], factor})})}}));
    }
    return award;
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

int priceOfOffer(const Turn& turn) {
    int price = 0;
    for (const std::string& card : offeredCards(turn.player)) {
        const CardInfo* info = turn.tables.card(card);
        price += rules(turn)["card_price"].integer() * (info ? info->quality + 1 : 1);
    }
    return price;
}

// Drafts an enemy team like the player's own, but with fewer cards in the first battles of a run.
Json draftEnemyTeam(Turn& turn) {
    const Json::List& counts = rules(turn)["enemies"].items();
    auto pools = draftRun(turn).pools;
    const auto won = static_cast<std::size_t>(turn.player.pve.win);
    if (won < counts.size()) pools.resize(static_cast<std::size_t>(counts[won].integer()));
    Json team = Json::list();
    for (const auto& pool : pools) team.add(turn.dice.pick(pool));
    Json enemy =
        Json::object({{"team", team}, {"name", botName(turn)}, {"lv", turn.player.lv}, {"uid", "bot"}});
    for (int i = 0; i < 6; ++i) enemy.set("nature_" + std::to_string(i), 0);
    return enemy;
}

// Counts a battle. This may end the run.
void countResult(const Turn& turn, ArenaRun& run, bool isWon) {
    const Json& arena = rules(turn);
    if (isWon) {
        ++run.win;
    } else {
        ++run.lose;
    }
    const bool isOver = run.win >= arena["wins"].integer() || run.lose >= arena["losses"].integer();
    if (isOver) run.step = ArenaRun::over;
}

int finishBattle(Turn& turn, ArenaRun& run, const Battle& battle, bool isWon) {
    countResult(turn, run, isWon);
    countBattle(turn, battle, isWon);
    if (isWon) countDeed(turn, "arena_won");
    const int experience = experienceFor(rules(turn)["exp"], isWon);
    giveExperience(turn, experience);
    return experience;
}

}  // namespace

void endEliteDuel(Turn& turn, bool isWon) {
    if (turn.player.pvp.step == ArenaRun::fighting) finishBattle(turn, turn.player.pvp, Battle(), isWon);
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
    if (run.step == ArenaRun::none && turn.text("kind") == "pve") run = draftRun(turn);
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
    if (turn.text("kind") == "pvp") {
        require(turn.player.counts["arenaRuns"] > 0, "Finish a run in the Arena first.");
        require(hasEliteRivals(turn),
                "You meet only other players here, and nobody else has come this far yet.");
        if (turn.player.items["arenaticket_item"] > 0) {
            takeItem(turn, "arenaticket_item");
        } else {
            payGold(turn, turn.tables.common("open_arena_coin"));
        }
    }
    run = draftRun(turn);
    turn.data.set("cards_pool", describePools(run));
}

void selectCard(Turn& turn) {
    ArenaRun& run = requestedRun(turn);
    const std::string& card = turn.text("card_id");
    require(
        run.step >= ArenaRun::firstPick && run.step < ArenaRun::fighting && turn.integer("step") == run.step,
        "This pick is made already.");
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
    const bool isElite = turn.text("kind") == "pvp";
    const Json award = awardFor(turn, run, isElite ? rules(turn)["pvp_factor"].integer() : 1);
    turn.player.discountCards = run.picks.size() == 4 ? run.picks : std::vector<std::string>();
    turn.data.set("awards", award)
        .set("title", isElite ? "Elite Arena" : "Arena")
        .set("content0", "Battles won: " + std::to_string(run.win))
        .set("content1",
             run.win > 0 ? "Battles lost: " + std::to_string(run.lose) : "Rewards begin with the first win.")
        .set("cards_price", priceOfOffer(turn));
    if (!isElite) ++turn.player.counts["arenaRuns"];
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
    if (turn.player.pve.step != ArenaRun::fighting) reject("This battle is already over.");
    const int experience = finishBattle(turn, turn.player.pve, battle, isWon(turn, battle));
    turn.data.set("award", Json::object({{"exp", experience}}));
    turn.isBattleOver = true;
}

// The client also saves the team after the run has ended.
void setArenaTeam(Turn& turn) {
    ArenaRun& run = requestedRun(turn);
    if (run.step == ArenaRun::over) return;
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
