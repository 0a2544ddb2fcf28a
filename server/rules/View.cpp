// Describes players as JSON for their own clients. The server compares two such views to find out what a
// request has changed (see Changes.cpp), so a view contains everything that the client shows.
#include "rules/View.h"

#include <algorithm>
#include <span>

#include "rules/Activities.h"
#include "rules/Challenges.h"
#include "rules/Enemies.h"
#include "rules/Mails.h"
#include "rules/PackRewards.h"
#include "rules/Tasks.h"
#include "store/Record.h"

namespace {

constexpr const char* itemNames[] = {"gachacoin_item", "gachadiamond_item", "arenaticket_item",
                                     "challengerefresh_item", "elementrefresh_item"};

using Condition = std::pair<const char*, bool>;

// Returns the names of all conditions that are true.
Json namesOf(std::span<const Condition> conditions) {
    Json names = Json::list();
    for (const auto& [name, isTrue] : conditions) {
        if (isTrue) names.add(name);
    }
    return names;
}

bool ownsPack(const Player& player) {
    return countOf(player.items, "gachacoin_item") + countOf(player.items, "gachadiamond_item") > 0;
}

// Returns the names of the buttons with a red dot on the main screen.
Json redDots(const Player& player, const Tables& tables, Seconds now) {
    const Condition all[] = {
        {"task", hasFinishedTask(player, tables)},
        {"gacha", ownsPack(player)},
        {"cards", std::ranges::any_of(player.cards, [](const auto& card) { return card.second.is_new; })},
        {"charactor", player.nature_remain > 0},
        {"invade", player.war.hasNews},
        {"launchgift", hasUnclaimedReward(player, tables)},  // despite its name, also for other rewards
        {"mail", hasNewMail(player, now)}};
    return namesOf(all);
}

Json closedFeatures(const Player& player, const Tables& tables) {
    const auto isBelow = [&](const char* requiredLevel) { return player.lv < tables.common(requiredLevel); };
    const Condition all[] = {
        {"task", isBelow("open_task_lv")},       {"charactor", isBelow("open_charactor_lv")},
        {"arena_pve", isBelow("open_arena_lv")}, {"pvp", isBelow("open_pvp_lv")},
        {"invade", isBelow("open_invade_lv")},   {"arena_pvp", countOf(player.counts, "arenaRuns") == 0}};
    return namesOf(all);
}

Json describeCity(const City& city, const Tables& tables, Seconds now) {
    if (city.status == City::closed) return Json::object({{"status", city.status}});
    Json view = Json::object({{"status", city.status},
                              {"lv", city.lv},
                              {"cur_conquer", city.cur_conquer},
                              {"reputation", city.reputation},
                              {"reputation_lv", city.reputation_lv},
                              {"jeton", city.jeton}});
    if (!city.floors.empty()) view.set("challenge", floorsOf(city, tables, now));
    return view;
}

Json describeCards(const Player& player) {
    Json all = Json::object();
    for (const auto& [id, card] : player.cards) all.set(id, record::write(card));
    return all;
}

Json describeCities(const Player& player, const Tables& tables, Seconds now) {
    Json all = Json::object();
    for (const auto& [id, city] : player.cities) all.set(id, describeCity(city, tables, now));
    return all;
}

Json describeTeams(const Player& player) {
    Json all = Json::object();
    for (std::size_t i = 0; i < player.teams.size(); ++i) {
        const Team& team = player.teams[i];
        all.set(std::to_string(i), Json::list({record::write(team.cards), team.flag}));
    }
    return all;
}

Json describeItems(const Player& player) {
    Json all = Json::object();
    for (const char* name : itemNames) all.set(name, countOf(player.items, name));
    return all;
}

Json describeChest(const Chest& chest, Seconds now) {
    // The stored status does not change when the waiting time ends.
    const bool isReady = chest.status == Chest::running && chest.can_get_time <= now;
    Json box = Json::object({{"status", isReady ? Chest::ready : chest.status}});
    if (!chest.hasAward()) return box;
    if (chest.status == Chest::waiting) {
        box.set("wait_time", chest.wait_time);
    } else {
        box.set("can_get_time", chest.can_get_time);
    }
    return box.set("award_name", chest.award_name).set("quality", chest.quality).set("award", chest.award);
}

}  // namespace

Json timingBoxes(const Player& player, Seconds now) {
    Json boxes = Json::list();
    for (const Chest& chest : player.chests) boxes.add(describeChest(chest, now));
    return boxes;
}

// Returns everything about a player, in the format of "update_userInfo".
Json viewOf(const Player& player, const Tables& tables, Seconds now) {
    Json view = Json::object({{"uid", player.uid},
                              {"timingboxes", timingBoxes(player, now)},
                              {"name", player.name},
                              {"exp", player.exp},
                              {"lv", player.lv},
                              {"vip_lv", player.vip_lv},
                              {"stamina", player.stamina},
                              {"next_recover_stamina_time", player.next_recover_stamina_time},
                              {"capital_city", player.capital_city},
                              {"diamond", player.diamond},
                              {"coin", player.coin},
                              {"pk_jeton", player.pk_jeton},
                              {"heroSoul", player.heroSoul},
                              {"picture", player.picture},
                              {"subpicture", player.subpicture}});
    addElements(view, player.nature);  // "nature_0" to "nature_5"
    view.set("nature_remain", player.nature_remain).set("buy_stamina_cnt", player.buy_stamina_cnt);
    // The client only checks whether this member exists. When the player claims the gift, the client removes
    // it.
    if (hasCityAward(player)) view.set("city_award", Json::object({{"coin", 1}}));
    const int nextLevel = player.lv + 1;
    view.set("topfull_exp", tables["userlv_config"][std::to_string(nextLevel)]["exp"].integer())
        .set("invade_jeton", player.invade_jeton)
        .set("close_flags", closedFeatures(player, tables))
        .set("flags", redDots(player, tables, now))
        .set("frist_charge_award", player.isFirstCharge)
        .set("gachaward", packRewards(player, tables))
        .set("items", describeItems(player))
        .set("cards", describeCards(player))
        .set("cities", describeCities(player, tables, now))
        .set("teams", describeTeams(player))
        .set("cur_team_index", player.cur_team_index);
    return view;
}

// Returns the part of a view that contains money, items and stamina. It includes the level, because the
// client calculates the maximum stamina from it.
Json pursesIn(const Json& view) {
    Json purses = Json::object();
    for (const char* name :
         {"coin", "diamond", "heroSoul", "items", "lv", "stamina", "next_recover_stamina_time"}) {
        purses.set(name, view[name]);
    }
    return purses;
}

// Returns the "user_info" of the login reply. It contains lists of cards and teams instead of objects. `view`
// is the view of `player`.
Json userInfo(const Json& view, const Player& player) {
    Json info = view;
    // The login reply contains these members in its "activity".
    for (const char* name : {"timingboxes", "gachaward", "frist_charge_award"}) info.erase(name);
    info.set("newbie_step", player.newbie_step).set("watch_team", record::write(player.war.watch.cards));
    Json cardList = Json::list();
    for (const auto& [id, card] : view["cards"].members()) {
        Json entry = Json::object({{"id", id}});
        entry.merge(card);
        cardList.add(std::move(entry));
    }
    Json teamList = Json::list();
    for (const auto& [index, team] : view["teams"].members()) teamList.add(team);
    return info.set("cards", std::move(cardList)).set("teams", std::move(teamList));
}
