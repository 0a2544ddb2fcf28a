/*
 * Builds a list of cases that pair a stored player and a request with the expected reply, and
 * often with a change that makes the server refuse. Many refusals lie just beyond a limit, such as
 * eight drawn cards where nine are needed, or a date that says the gift was already taken today.
 * The record and the reply spell some members differently: `canRefresh` and `isRead` are stored,
 * while `can_refresh` and `has_read` are sent. A new case must therefore use the record's names in
 * `situation` and `refusedWhen`, and the other ones in `reply`.
 */
#include "RequestCases.h"

// Test cases for tasks, daily gifts and mail.
std::vector<RequestCase> rewardRequests() {
    // The fifth step of this task needs level 20, which the player has reached. The sixth one needs level 30.
    constexpr const char* claimRewardForLevel = R"({"task_id":"Alv"})";
    // Indexes count from 0, so `daily_task_index` 1 means the second task. The empty objects
    // around it in the reply only hold the places of its neighbours. With five steps of "Alv"
    // taken, the next one needs level 30, so level 20 is refused; with four taken, level 19 is one
    // short of the fifth. In the last mail case, letter 8 is newer and would be first in a fresh
    // list, but `mailsShown` holds only 7. Index 0 therefore means letter 7, and its 50 diamonds
    // are paid.
    return {
        // Tasks
        {.rule = "The player can list the tasks", .path = "api/task/info", .reply = R"({"data": {}})"},
        {.rule = "Each step of a task pays once",
         .path = "api/task/get_award",
         .members = claimRewardForLevel,
         .reply = R"({"update_userInfo": {"heroSoul": @souls+60}})",
         .refusedWhen = R"({"tasksTaken": {"Alv": 5}})"},
        {.rule = "An unfinished task pays nothing",
         .path = "api/task/get_award",
         .members = claimRewardForLevel,
         .refusedWhen = R"({"lv": 19, "tasksTaken": {"Alv": 4}})"},
        {.rule = "A daily task can be exchanged once",
         .path = "api/task/refresh_daily_task",
         .situation = R"({"dailyTasks": [{"task": @winThreeBattles}, {"task": @winTwoRooms, "current": 1},
                     {"task": @finishTwoDuels}]})",
         .members = R"({"daily_task_index":1})",
         .reply = R"({"data": {"daily_tasks": [{}, {"current": 0, "can_refresh": false}, {}]}})",
         .refusedWhen = R"({"dailyTasks": [{"task": @winThreeBattles},
                     {"task": @winTwoRooms, "canRefresh": false}, {"task": @finishTwoDuels}]})"},

        // Daily gifts
        {.rule = "The reward for a login can be claimed once a day",
         .path = "api/activity/get_sign_award",
         .reply = R"({"update_userInfo": {"coin": @coins+500}})",
         .refusedWhen = R"({"signedOn": @today})"},
        {.rule = "On the seventh day, the reward is a card pack",
         .path = "api/activity/get_sign_award",
         .situation = R"({"signDay": 7})",
         .reply = R"({"update_userInfo": {"items": {"gachadiamond_item": @packs+1}}})"},
        {.rule = "New players get a gift once a day",
         .path = "api/activity/get_launchgift",
         .reply = R"({"update_userInfo": {"coin": @coins+500, "items": {"gachacoin_item": @packs+2}}})",
         .refusedWhen = R"({"giftTakenOn": @today})"},
        {.rule = "Each day has its own gift",
         .path = "api/activity/get_launchgift",
         .situation = R"({"giftDay": 2})",
         .reply = R"({"update_userInfo": {"stamina": @stamina+30}})"},
        {.rule = "The first reward for opening packs needs nine cards",
         .path = "api/activity/get_gachaward",
         .situation = R"({"drawnCards": 9})",
         .members = R"({"step":0})",
         .reply = R"({"data": {"award": {"coin": 300}}, "update_userInfo": {"coin": @coins+300}})",
         .refusedWhen = R"({"drawnCards": 8})"},

        // Mail
        {.rule = "The newest letter comes first",
         .path = "api/mail/info",
         .situation = R"({"mails": [{"id": 1, "title": "Old", "expires": @farFuture},
                     {"id": 2, "title": "New", "expires": @farFuture}]})",
         .reply = R"({"data": {"mails": [{"title": "New", "award": {}, "has_read": false},
                         {"title": "Old"}]}})"},
        // The letter is no longer new, so "flags" no longer contains "mail".
        {.rule = "The index of a letter belongs to the list that the player has seen",
         .path = "api/mail/read",
         .situation = R"({"mails": [{"id": 7, "expires": @farFuture}], "mailsShown": [7]})",
         .members = R"({"mail_index":"0"})",
         .reply = R"({"update_userInfo": {"flags": ["task", "gacha", "charactor", "launchgift"]}})",
         .refusedWhen = R"({"mailsShown": []})"},
        {.rule =
             "The reward belongs to the letter that the player has selected, even if a new one has arrived",
         .path = "api/mail/get_mail_award",
         .situation = R"({"mails": [{"id": 7, "expires": @farFuture, "award": {"diamond": 50}},
                     {"id": 8, "expires": @farFuture, "isRead": true}], "mailsShown": [7]})",
         .members = R"({"mail_index":0})",
         .reply = R"({"update_userInfo": {"diamond": @diamonds+50}})",
         .refusedWhen = R"({"mails": [{"id": 7, "expires": @farFuture, "award": {"diamond": 50},
                         "isClaimed": true}]})"},
    };
}
