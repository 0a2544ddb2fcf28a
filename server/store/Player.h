#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "store/Clock.h"
#include "store/Json.h"

// Four card ids in slot order, "" for an empty slot.
using Slots = std::array<std::string, 4>;

// A card that the player can summon or already owns.
struct OwnedCard {
    int exp = 0;    // battles won with this card; they raise its favour
    int favor = 0;  // unlocks skills
    int lv = 1;
    int num = 0;          // copies; 0 means that the card can be summoned
    bool is_new = false;  // shown with a mark until the player looks at the card

    void fields(auto visit) {
        visit("exp", exp);
        visit("favor", favor);
        visit("lv", lv);
        visit("num", num);
        visit("is_new", is_new);
    }
};

// A challenge room of a conquered city.
struct Room {
    enum { locked, open, passed };
    int status = locked;
    int score = 0;             // 1 after a victory, 2 if its extra goal was reached, too
    bool isExtraPaid = false;  // the extra reward has been paid since the floor was last reset

    void fields(auto visit) {
        visit("status", status);
        visit("score", score);
        visit("isExtraPaid", isExtraPaid);
    }
};

// Five challenge rooms, and the chest at their end.
struct Floor {
    enum { locked, open, completed };
    int status = locked;
    int claims = 0;       // how many times the chest of this floor can still be opened
    Seconds refill = 0;   // when the next claim is added; 0 until the chest has been opened once
    std::string boxCard;  // the card in the next chest; "" until the player looks into it
    std::map<std::string, Room> rooms;

    void fields(auto visit) {
        visit("status", status);
        visit("claims", claims);
        visit("refill", refill);
        visit("boxCard", boxCard);
        visit("rooms", rooms);
    }
};

struct City {
    enum { closed, conquering, conquered };
    int status = closed;
    int lv = 1;
    int cur_conquer = 0;  // the next stage
    int reputation = 0;
    int reputation_lv = 0;
    int jeton = 0;  // tokens for this city's shop
    std::map<std::string, Floor> floors;

    void fields(auto visit) {
        visit("status", status);
        visit("lv", lv);
        visit("cur_conquer", cur_conquer);
        visit("reputation", reputation);
        visit("reputation_lv", reputation_lv);
        visit("jeton", jeton);
        visit("floors", floors);
    }
};

// The flag is the id of a conquered city. The initial value "0" means no flag until the player conquers city
// 0.
struct Team {
    Slots cards;
    std::string flag = "0";

    void fields(auto visit) {
        visit("cards", cards);
        visit("flag", flag);
    }
    bool operator==(const Team&) const = default;
};

// One of the four slots for chests, with the chest in it.
struct Chest {
    enum {
        locked,  // the player cannot use this slot yet
        empty,
        waiting,  // contains a chest, which the player has to unlock
        running,  // contains a chest, which can be opened at `can_get_time`
        ready     // can be opened; appears only in replies: the stored status stays `running`
    };
    int status = empty;
    Seconds can_get_time = 0;
    Seconds wait_time = 0;  // how long unlocking takes; 0 for the free chest
    std::string award_name;
    std::string quality;  // "a" to "d"
    Json award;

    bool hasAward() const { return status >= waiting; }

    void fields(auto visit) {
        visit("status", status);
        visit("can_get_time", can_get_time);
        visit("wait_time", wait_time);
        visit("award_name", award_name);
        visit("quality", quality);
        visit("award", award);
    }
};

struct Mail {
    std::int64_t id = 0;
    std::string title, content, sender, type;
    Seconds created = 0, expires = 0;
    Json award = Json::object();
    bool isRead = false, isClaimed = false;

    void fields(auto visit) {
        visit("id", id);
        visit("title", title);
        visit("content", content);
        visit("sender", sender);
        visit("type", type);
        visit("created", created);
        visit("expires", expires);
        visit("award", award);
        visit("isRead", isRead);
        visit("isClaimed", isClaimed);
    }
};

// One of today's three tasks. `task` is its index in the table of daily tasks.
struct DailyTask {
    int task = 0;
    int current = 0;
    bool isDone = false;
    bool canRefresh = true;

    void fields(auto visit) {
        visit("task", task);
        visit("current", current);
        visit("isDone", isDone);
        visit("canRefresh", canRefresh);
    }
};

// The current battle. The request that ends a battle contains little more than its number and its result, so
// everything else is stored here.
struct Battle {
    // The types of battles. The first three are also the client's names.
    static constexpr const char *conquest = "conquer", *replay = "replay", *challenge = "challenge",
                                *arena = "arena", *ladder = "ladder", *invasion = "invade",
                                *revenge = "defense";

    int number = 0;    // counts all battles of this player
    std::string type;  // one of the types above; "" if there is no battle
    std::string city;
    int stage = 0;
    std::string floor, room;
    int stamina = 0;   // the price of the battle
    int returned = 0;  // the part of `stamina` that was refunded at a login during the battle
    Seconds began = 0;
    Slots team;     // the player's own cards; a victory raises their favour
    Json opponent;  // only in the city war, see rules/WarOpponents.h

    void fields(auto visit) {
        visit("number", number);
        visit("type", type);
        visit("city", city);
        visit("stage", stage);
        visit("floor", floor);
        visit("room", room);
        visit("stamina", stamina);
        visit("returned", returned);
        visit("began", began);
        visit("team", team);
        visit("opponent", opponent);
    }
};

// The player picks four cards and fights with them until the run is won or lost.
struct ArenaRun {
    enum { none = 0, firstPick = 1, fighting = 5, over = 6 };  // 1 to 4 while the player picks cards
    int step = none;
    std::vector<std::string> picks;
    std::vector<std::vector<std::string>> pools;  // the cards on offer for each pick
    int win = 0, lose = 0;
    Slots order;  // the picks in the order of the team; empty until all are made
    std::string flag = "0";

    void fields(auto visit) {
        visit("step", step);
        visit("picks", picks);
        visit("pools", pools);
        visit("win", win);
        visit("lose", lose);
        visit("order", order);
        visit("flag", flag);
    }
};

// The player's place on the ladder.
struct Ladder {
    int grade = 15;  // 1 is the best
    int stars = 0;
    int points = 0;  // all stars earned up to the current grade; they decide the ranking
    int duels = 0;   // this week
    Json result;     // sent when the client reports its last duel against another player

    void fields(auto visit) {
        visit("grade", grade);
        visit("stars", stars);
        visit("points", points);
        visit("duels", duels);
        visit("result", result);
    }

    // True if the player is part of the ranking. Earned points count even before the first duel of a week.
    bool isRanked() const { return duels > 0 || points > 0; }
};

// An attack on this player, as shown in the war history.
struct WarLog {
    enum { lost, held };  // whether the defenders have lost or held the city
    int status = lost;
    std::string attacker;  // the uid, or "" for a bot
    std::string name, capital_city;
    int lv = 1, cup = 0;
    Seconds time = 0;
    int lose_coin = 0, win_invade_jeton = 0;
    // True if the defender has already taken revenge, or if this attack was itself revenge.
    bool isAnswered = false;

    void fields(auto visit) {
        visit("status", status);
        visit("attacker", attacker);
        visit("name", name);
        visit("capital_city", capital_city);
        visit("lv", lv);
        visit("cup", cup);
        visit("time", time);
        visit("lose_coin", lose_coin);
        visit("win_invade_jeton", win_invade_jeton);
        visit("isAnswered", isAnswered);
    }
};

// The player's part in the war between the cities.
struct War {
    int cup = 100;
    Seconds shield = 0;                      // nobody can attack this player before this time
    int fights = 0;                          // this week
    Team watch;                              // the defenders of the capital; empty if none were chosen
    Json opponent;                           // the last opponent found, see rules/WarOpponents.h
    std::vector<std::string> attackedToday;  // uids
    std::vector<WarLog> log;                 // oldest first
    bool hasNews = false;                    // the player has not seen the last attack yet

    void fields(auto visit) {
        visit("cup", cup);
        visit("shield", shield);
        visit("fights", fights);
        visit("watch", watch);
        visit("opponent", opponent);
        visit("attackedToday", attackedToday);
        visit("log", log);
        visit("hasNews", hasNews);
    }
};

// Everything that the server stores about a player, as one JSON document. Members that are sent to the client
// keep their names.
struct Player {
    std::string uid;       // secret: it is the only key to the account
    std::string publicId;  // what other players see
    std::string name;
    int exp = 0, lv = 1, vip_lv = 0;
    int stamina = 0;
    Seconds next_recover_stamina_time = 0;
    std::string capital_city;
    int diamond = 0, coin = 0, heroSoul = 0;
    int invade_jeton = 0;  // tokens for the war's shop
    int pk_jeton = 0;      // not used by any rule
    int picture = 0, subpicture = 0;
    std::array<int, 6> nature{};
    int nature_remain = 0;  // element points that are left to spend
    int buy_stamina_cnt = 0;
    int newbie_step = 0;  // progress in the tutorial, see rules/Battles.h
    std::map<std::string, int> items;
    std::map<std::string, OwnedCard> cards;
    std::map<std::string, City> cities;
    std::vector<Team> teams;
    int cur_team_index = 0;
    std::set<std::string> guidesDone;
    std::array<Chest, 4> chests;
    std::vector<Mail> mails;               // oldest first
    std::vector<std::int64_t> mailsShown;  // the ids of the mails in the client's list, in the same order

    Battle battle;
    int battles = 0;                         // the number of the last battle
    ArenaRun pve, pvp;                       // in the normal and in the elite arena
    std::vector<std::string> discountCards;  // on offer after an arena run
    Ladder ladder;
    War war;

    int today = 0;  // the day of the daily values below, for example 20260301
    std::vector<DailyTask> dailyTasks;
    std::map<std::string, int> boughtToday;  // purchases of each item, by its shop list and key
    int cityAwardOn = 0;                     // the last day on which the capital's reward was claimed
    // The current day of each reward calendar, and when its reward was claimed (0 if not yet).
    int signDay = 1, signedOn = 0;
    int giftDay = 1, giftTakenOn = 0;
    // Rewards for opening card packs during a certain period.
    Seconds drawAwardEnds = 0;
    int drawnCards = 0;
    std::vector<int> drawAwardsTaken;
    std::map<std::string, int> boughtEver;
    bool isFirstCharge = true;  // the player has never paid with real money

    std::map<std::string, int> counts;      // various counters of the rules, by name
    std::map<std::string, int> tasksTaken;  // number of claimed steps in each chain of main tasks

    void fields(auto visit) {
        visit("uid", uid);
        visit("publicId", publicId);
        visit("name", name);
        visit("exp", exp);
        visit("lv", lv);
        visit("vip_lv", vip_lv);
        visit("stamina", stamina);
        visit("next_recover_stamina_time", next_recover_stamina_time);
        visit("capital_city", capital_city);
        visit("diamond", diamond);
        visit("coin", coin);
        visit("pk_jeton", pk_jeton);
        visit("heroSoul", heroSoul);
        visit("invade_jeton", invade_jeton);
        visit("picture", picture);
        visit("subpicture", subpicture);
        visit("nature", nature);
        visit("nature_remain", nature_remain);
        visit("buy_stamina_cnt", buy_stamina_cnt);
        visit("newbie_step", newbie_step);
        visit("items", items);
        visit("cards", cards);
        visit("cities", cities);
        visit("teams", teams);
        visit("cur_team_index", cur_team_index);
        visit("guidesDone", guidesDone);
        visit("chests", chests);
        visit("mails", mails);
        visit("mailsShown", mailsShown);
        visit("battle", battle);
        visit("battles", battles);
        visit("pve", pve);
        visit("pvp", pvp);
        visit("discountCards", discountCards);
        visit("ladder", ladder);
        visit("war", war);
        visit("today", today);
        visit("dailyTasks", dailyTasks);
        visit("boughtToday", boughtToday);
        visit("cityAwardOn", cityAwardOn);
        visit("signDay", signDay);
        visit("signedOn", signedOn);
        visit("giftDay", giftDay);
        visit("giftTakenOn", giftTakenOn);
        visit("drawAwardEnds", drawAwardEnds);
        visit("drawnCards", drawnCards);
        visit("drawAwardsTaken", drawAwardsTaken);
        visit("boughtEver", boughtEver);
        visit("isFirstCharge", isFirstCharge);
        visit("counts", counts);
        visit("tasksTaken", tasksTaken);
    }

    bool isConquered(const std::string& city) const;
};

// Returns the count for a name, or 0 if there is none.
int countOf(const std::map<std::string, int>& counts, const std::string& name);

Json toJson(const Player& player);
std::string toText(const Player& player);  // as stored in the database
Player toPlayer(const Json& json);
