// Requests for timed chests, the daily sign-in, the launch gift and the rewards for opening card packs. Also
// reads their data from the login reply.
//
// The server also calls the chests "timing boxes" and "ladder boxes". The first chest is free and refills by
// itself. The others are won on the ladder, and open after a countdown that the player starts. Diamonds
// shorten the countdown and unlock the last slot for chests.
#include "NetWork/RequestData.h"
#include "NetWork/RequestText.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "engine/base/NotificationCenter.h"

namespace {

NewServerGift readLaunchGift(Json json) {
    NewServerGift gift;
    gift.hasGot = json["has_got"].flag();
    gift.remainDays = json["remian_days"].number();
    gift.giftIndex = leadingNumber(json["now_gift_index"].text("1")) - 1;
    CGameData* game = CGameData::getInstance();
    const Json days = json["awards"];  // an object with the keys "1", "2" ...
    for (int day = 0; day < days.size(); ++day) {
        const Json content = days[std::to_string(day + 1)];
        // Keep an empty entry for an invalid day, so that the later days keep their index.
        ServerAward& award = gift.days.emplace_back();
        award.day = day;
        if (!content.isObject()) continue;
        award.award = game->GetAwardJsonToItemMap(content["award"]);
        auto extra = game->GetAwardJsonToItemMap(content["ext_award"]);
        if (!extra.empty()) award.extAward = extra.front();
    }
    return gift;
}

// Reads the new state of all chests and tells the screen.
void changeChests(RequestData* requests, Json chests, const char* message) {
    if (!chests.isArray()) return;
    requests->parse_chestData(chests);
    post(message);
}

}  // namespace

// --- The login

void RequestData::pare_activityInfo(Json json) {
    CGameData* game = CGameData::getInstance();
    if (Json gift = json["launchgift"]; gift.isObject()) game->newServerGift = readLaunchGift(gift);
    readGachaReward(json["gachaward"]);
    json.get("frist_charge_award", game->firstChargeAward);
}

// Adds awards that open automatically. `beginPlayer` clears their list at every login.
void RequestData::pare_getloginAware(Json json) {
    CGameData* game = CGameData::getInstance();
    for (Json award : json.items()) {
        if (!award.isObject()) continue;
        game->loginAwards.push_back({.type = award["type"].text(),
                                     .title = award["title"].text(),
                                     .content1 = award["content1"].text(),
                                     .content2 = award["content2"].text(),
                                     .award = game->GetAwardJsonToItemMap(award["award"])});
    }
}

// --- Chests

void RequestData::parse_chestData(Json json) {
    if (!json.isArray()) return;
    CGameData* game = CGameData::getInstance();
    game->chestList.clear();
    for (Json entry : json.items()) {
        ChestData chest;
        const bool isFirst = game->chestList.empty();
        chest.isTimed = !isFirst;  // the player does not have to start the first chest
        entry.get("status", chest.status);
        entry.get("can_get_time", chest.canGetTime);
        entry.get("award_name", chest.awardName);
        chest.award = game->GetAwardJsonToItemMap(entry["award"]);
        if (chest.status == ChestStatus::Waiting) entry.get("wait_time", chest.waitTime);
        entry.get("quality", chest.quality);
        game->chestList.push_back(std::move(chest));
    }
}

void RequestData::send_openTimeBox(int index) {
    send(RequestKind::OpenTimeBox, fromPlayer().add("box_index", index));
}

// Posts the message even if the list of chests is missing, because the screen has to show the contents of the
// opened chest.
void RequestData::parse_OpenTimeBoxResult(Json json) {
    CGameData* game = CGameData::getInstance();
    if (Json award = json["award"]; award.isObject())
        game->openedBoxItems = game->GetAwardJsonToItemMap(award);
    parse_chestData(json["timingboxes"]);
    post("cmd_opentimebox");
}

// Unlocks the last slot.
void RequestData::send_unlockTimeBox() {
    send(RequestKind::UnlockLadderBox, fromPlayer());
}

void RequestData::parse_UnLockTimeBoxResult(Json json) {
    changeChests(this, json["timingboxes"], "cmd_unlocktimebox");
}

// Starts the countdown of a chest.
void RequestData::send_startTimeBox(int index) {
    send(RequestKind::StartLadderTiming, fromPlayer().add("box_index", index));
}

void RequestData::parse_StartTimeBox(Json json) {
    changeChests(this, json["timingboxes"], "cmd_starttimebox");
}

// --- Gifts

// The reply only changes the player's data.
void RequestData::send_signDailyGetOne() {
    send(RequestKind::SignAward, fromPlayer());
}

void RequestData::send_getLaunchgift() {
    send(RequestKind::LaunchGift, fromPlayer());
}

void RequestData::pare_getLaunchgiftBack(Json) {
    CGameData::getInstance()->newServerGift.hasGot = true;
    post("cmd_lauchgift");
}

// --- Rewards for opening card packs

// Claims the reward of a tier. Each tier requires a certain number of opened packs.
void RequestData::send_getGachaReward(int tier) {
    send(RequestKind::GachaReward, RequestText().add("step", tier).addPlayer());
}

void RequestData::parse_getGachaReward(Json json) {
    CGameData* game = CGameData::getInstance();
    if (Json award = json["award"]; award.isObject())
        game->gachaRewardItems = game->GetAwardJsonToItemMap(award);
    readGachaReward(json["gachaward"]);
    post("cmd_GetGachaReward");
}

void RequestData::readGachaReward(Json json) {
    if (!json.isObject()) return;
    CGameData* game = CGameData::getInstance();
    game->gachaRewards.clear();
    for (Json tier : json["info"].items()) {
        game->gachaRewards.push_back({.hasGot = tier["has_got"].flag(),
                                      .award = game->GetAwardJsonToItemMap(tier["award"]),
                                      .value = tier["value"].number(),           // packs to open
                                      .nowValue = tier["now_value"].number()});  // packs opened so far
    }
    json.get("end_time", game->gachaRewardEndTime);
}
