#include "RequestCases.h"

namespace {

constexpr const char* buyFromFirstCity = R"({"city_id":"0","index":"1"})";
constexpr const char* claimAlvsReward =
    R"({"task_id":"Alv"})";  // each step of this task needs a higher level

}  // namespace

// Test cases for tasks, shops, daily gifts, chests and mail.
//
// Each case starts with a player of level 20 and applies the changes in `situation`. The server must then
// send at least `reply`, in which null stands for a missing member. After the further changes in
// `refusedWhen` (`always` stands for none), it must refuse the same request. A case without `reply` tests
// only the refusal.
//
// At the start, the player has:
//
//     98 stamina, 50000 coins, 5000 diamonds, 9000 souls
//     400 tokens of city 0 ("jeton") and 500 tokens of the city war ("invade_jeton")
//     two packs of each kind ("gachacoin_item" and "gachadiamond_item")
//
// Times are seconds since 1970. The test's clock starts at 1700046000, on 15 November 2023. 1800000000 is a
// time in the far future.
//
// The status of a chest slot is 0 (locked), 1 (empty), 2 (with a locked chest), 3 (with a countdown until
// "can_get_time") or 4 (ready to open). Without "can_get_time", the countdown is over.
const std::vector<RequestCase>& rewardRequests() {
    static const std::vector<RequestCase> cases = {
        // Tasks
        {.rule = "The player can list the tasks", .path = "api/task/info", .reply = R"({"data": {}})"},
        {.rule = "Each step of a task pays once",
         .path = "api/task/get_award",
         .members = claimAlvsReward,
         .reply = R"({"update_userInfo": {"heroSoul": 9060}})",
         .refusedWhen = R"({"tasksTaken": {"Alv": 6}})"},
        {.rule = "An unfinished task pays nothing",
         .path = "api/task/get_award",
         .members = claimAlvsReward,
         .refusedWhen = R"({"lv": 19, "tasksTaken": {"Alv": 4}})"},
        {.rule = "A daily task can be exchanged once",
         .path = "api/task/refresh_daily_task",
         .situation = R"({"dailyTasks": [{"task": 0}, {"task": 1, "current": 1}, {"task": 2}]})",
         .members = R"({"daily_task_index":1})",
         .reply = R"({"data": {"daily_tasks": [{}, {"current": 0, "can_refresh": false}, {}]}})",
         .refusedWhen = R"({"dailyTasks": [{"task": 0}, {"task": 1, "canRefresh": false}, {"task": 2}]})"},

        // Shops
        {.rule = "The shop shows how much can still be bought, and the bonus for the first purchase",
         .path = "api/shop/show_shop",
         .reply = R"({"data": {"diamond": {"1": {"exfirstcharge_award": {"diamond": 60}}},
                     "package": {"1": {"now_forever_limit_cnt": 1}}}})"},
        {.rule = "Some goods are limited to five a day",
         .path = "api/shop/shopping",
         .members = R"({"shop_type":"item","index":"7","payway":"","orderid":""})",
         .reply = R"({"data": {"new_inf": {"item": {"7": {"now_daily_limit_cnt": 4}}}},
                 "update_userInfo": {"diamond": 4940, "heroSoul": 9400}})",
         .refusedWhen = R"({"boughtToday": {"item7": 5}})"},
        // A new letter would add "mail" to the "flags".
        {.rule = "Only the first order brings a letter with a gift",
         .path = "api/shop/shopping",
         .situation = R"({"isFirstCharge": false})",
         .members = R"({"shop_type":"diamond","index":"2","payway":"test","orderid":"order 2"})",
         .reply = R"({"update_userInfo": {"diamond": 5600, "flags": null}})"},
        {.rule = "Some packages can be bought only once",
         .path = "api/shop/shopping",
         .members = R"({"shop_type":"package","index":"1","payway":"","orderid":""})",
         .reply = R"({"update_userInfo": {"diamond": 4955, "coin": 51000}})",
         .refusedWhen = R"({"boughtEver": {"package1": 1}})"},
        {.rule = "The first purchase of each diamond pack includes a bonus",
         .path = "api/shop/shopping",
         .members = R"({"shop_type":"diamond","index":"1","payway":"test","orderid":"order 1"})",
         .reply = R"({"data": {"new_inf": {"diamond": {"1": {"exfirstcharge_award": null}}}},
                 "update_userInfo": {"diamond": 5120, "frist_charge_award": false}})"},
        {.rule = "The shop of a city opens after the conquest",
         .path = "api/shop/reputation_shopping",
         .members = buyFromFirstCity,
         .refusedWhen = R"({"cities": {"0": {"status": 1}}})"},
        {.rule = "The shop of a city takes the tokens of this city",
         .path = "api/shop/reputation_shopping",
         .members = buyFromFirstCity,
         .reply = R"({"data": {"awards": {"card": [["29_card", 1]]}},
                 "update_userInfo": {"cities": {"0": {"jeton": 380}}, "cards": {"29_card": {"num": 1}}}})",
         .refusedWhen = R"({"cities": {"0": {"jeton": 5}}})"},
        {.rule = "The shop of the city war takes the tokens of the city war",
         .path = "api/shop/invade_shopping",
         .members = R"({"index":"3"})",
         .reply = R"({"data": {"awards": {"item": [["gachacoin_item", 1]]}},
                 "update_userInfo": {"invade_jeton": 480}})",
         .refusedWhen = R"({"invade_jeton": 0})"},

        // Daily gifts
        {.rule = "The reward for a login can be claimed once a day",
         .path = "api/activity/get_sign_award",
         .reply = R"({"update_userInfo": {"coin": 50500}})",
         .refusedWhen = R"({"signedOn": 20231115})"},
        {.rule = "On the seventh day, the reward is a card pack",
         .path = "api/activity/get_sign_award",
         .situation = R"({"signDay": 7})",
         .reply = R"({"update_userInfo": {"items": {"gachadiamond_item": 3}}})"},
        {.rule = "New players get a gift once a day",
         .path = "api/activity/get_launchgift",
         .reply = R"({"update_userInfo": {"coin": 50500, "items": {"gachacoin_item": 4}}})",
         .refusedWhen = R"({"giftTakenOn": 20231115})"},
        {.rule = "Each day has its own gift",
         .path = "api/activity/get_launchgift",
         .situation = R"({"giftDay": 2})",
         .reply = R"({"update_userInfo": {"stamina": 128}})"},
        {.rule = "The first reward for opening packs needs nine cards",
         .path = "api/activity/get_gachaward",
         .situation = R"({"drawnCards": 9})",
         .members = R"({"step":0})",
         .reply = R"({"data": {"award": {"coin": 300}}, "update_userInfo": {"coin": 50300}})",
         .refusedWhen = R"({"drawnCards": 8})"},

        // Chests. The first slot always contains the free chest.
        {.rule = "The free chest refills with an award for the player's level",
         .path = "api/activity/open_timing_box",
         .situation = R"({"chests": [{"status": 3}, {"status": 1}, {"status": 1}, {"status": 0}]})",
         .members = R"({"box_index":0})",
         .reply = R"({"data": {"timingboxes": [{"status": 3, "award": {"coin": 500, "heroSoul": 25}},
                         {}, {}, {}]}})"},
        {.rule = "The free chest cannot be opened early for diamonds",
         .path = "api/activity/open_timing_box",
         .members = R"({"box_index":0})",
         .refusedWhen = R"({"chests": [{"status": 3, "can_get_time": 1700050000}, {}, {}, {}]})"},
        {.rule = "Opening another chest does not change the countdown of the free one",
         .path = "api/activity/open_timing_box",
         .situation = R"({"chests": [{"status": 3, "can_get_time": 1700060400}, {"status": 1},
                     {"status": 3}, {"status": 0}]})",
         .members = R"({"box_index":2})",
         .reply = R"({"data": {"timingboxes": [{"can_get_time": 1700060400}, {}, {}, {}]}})"},
        // The countdown would end in 25 minutes.
        {.rule = "A chest can be opened early for diamonds",
         .path = "api/activity/open_timing_box",
         .situation = R"({"chests": [{"status": 3},
                     {"status": 3, "can_get_time": 1700047500, "award": {"coin": 200}}, {"status": 1},
                     {"status": 0}]})",
         .members = R"({"box_index":1})",
         .reply = R"({"data": {"award": {"coin": 200}},
                 "update_userInfo": {"coin": 50200, "diamond": 4994}})",
         .refusedWhen = R"({"diamond": 0})"},
        {.rule = "A chest that is ready does not block the countdown of another one",
         .path = "api/activity/start_ladder_timing",
         .situation = R"({"chests": [{"status": 3}, {"status": 2, "wait_time": 3600},
                     {"status": 3, "can_get_time": 1}, {"status": 0}]})",
         .members = R"({"box_index":1})",
         .reply = R"({"data": {"timingboxes": [{}, {"status": 3}, {"status": 4}, {"status": 0}]}})"},
        {.rule = "Only one chest can be unlocked at a time",
         .path = "api/activity/start_ladder_timing",
         .situation = R"({"chests": [{"status": 3}, {"status": 1}, {"status": 2, "wait_time": 3600},
                     {"status": 0}]})",
         .members = R"({"box_index":2})",
         .reply = R"({"data": {"timingboxes": [{}, {"status": 1}, {"status": 3}, {"status": 0}]}})",
         .refusedWhen = R"({"chests": [{"status": 3}, {"status": 3, "can_get_time": 1800000000},
                     {"status": 2, "wait_time": 3600}, {"status": 0}]})"},
        {.rule = "The last chest slot can be opened for diamonds",
         .path = "api/activity/unlock_ladder_box",
         .reply = R"({"data": {"timingboxes": [{}, {}, {}, {"status": 1}]},
                 "update_userInfo": {"diamond": 4970}})",
         .refusedWhen = R"({"chests": [{"status": 3}, {"status": 1}, {"status": 1}, {"status": 1}]})"},

        // Mail
        {.rule = "The newest letter comes first",
         .path = "api/mail/info",
         .situation = R"({"mails": [{"id": 1, "title": "Old", "expires": 1800000000},
                     {"id": 2, "title": "New", "expires": 1800000000}]})",
         .reply = R"({"data": {"mails": [{"title": "New", "award": {}, "has_read": false},
                         {"title": "Old"}]}})"},
        // The letter is no longer new, so "mail" is missing in the "flags".
        {.rule = "The index of a letter belongs to the list that the player has seen",
         .path = "api/mail/read",
         .situation = R"({"mails": [{"id": 7, "expires": 1800000000}], "mailsShown": [7]})",
         .members = R"({"mail_index":"0"})",
         .reply = R"({"update_userInfo": {"flags": ["task", "gacha", "charactor", "launchgift"]}})",
         .refusedWhen = R"({"mailsShown": []})"},
        {.rule =
             "The reward belongs to the letter that the player has selected, even if a new one has arrived",
         .path = "api/mail/get_mail_award",
         .situation = R"({"mails": [{"id": 7, "expires": 1800000000, "award": {"diamond": 50}},
                     {"id": 8, "expires": 1800000000, "isRead": true}], "mailsShown": [7]})",
         .members = R"({"mail_index":0})",
         .reply = R"({"update_userInfo": {"diamond": 5050}})",
         .refusedWhen = R"({"mails": [{"id": 7, "expires": 1800000000, "award": {"diamond": 50},
                         "isClaimed": true}]})"},
    };
    return cases;
}
