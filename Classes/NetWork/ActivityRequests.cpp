// Requests for timed chests, the daily sign-in, the launch gift and the rewards for opening card packs. The
// server also calls the chests "timing boxes" and "ladder boxes".
#include "NetWork/RequestData.h"
#include "NetWork/RequestText.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "engine/base/NotificationCenter.h"

// --- Chests

void RequestData::parse_chestData(Json json) {
    if (!json.isArray()) return;
    CGameData* game = CGameData::getInstance();
    game->chestList.clear();
    for (Json one : json.items()) {
        ChestData chest;
        const bool isFirst = game->chestList.empty();  // the free chest; the others are won on the ladder
        chest.isTimed = isFirst ? 0 : 1;
        one.get("status", chest.status);
        one.get("can_get_time", chest.canGetTime);
        one.get("award_name", chest.awardName);
        chest.award = game->GetAwardJsonToItemMap(one["award"]);
        if (chest.status == ChestStatus::Waiting) one.get("wait_time", chest.waitTime);
        one.get("quality", chest.quality);
        game->chestList.push_back(std::move(chest));
    }
}

void RequestData::send_openTimeBox(int index) {
    send(RequestKind::OpenTimeBox, fromPlayer().add("box_index", index));
}

void RequestData::parse_OpenTimeBoxResult(Json json) {
    CGameData* game = CGameData::getInstance();
    game->openedBoxItems = game->GetAwardJsonToItemMap(json["award"]);
    parse_chestData(json["timingboxes"]);
    post("cmd_opentimebox");
}

void RequestData::send_unlockTimeBox() {
    send(RequestKind::UnlockLadderBox, fromPlayer());
}

void RequestData::parse_UnLockTimeBoxResult(Json json) {
    if (!json["timingboxes"].isArray()) return;
    parse_chestData(json["timingboxes"]);
    post("cmd_unlocktimebox");
}

void RequestData::send_startTimeBox(int index) {
    send(RequestKind::StartLadderTiming, fromPlayer().add("box_index", index));
}

void RequestData::parse_StartTimeBox(Json json) {
    if (!json["timingboxes"].isArray()) return;
    parse_chestData(json["timingboxes"]);
    post("cmd_starttimebox");
}

// --- Gifts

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

void RequestData::send_getGachaReward(int step) {
    send(RequestKind::GachaReward, RequestText().add("step", step).player());
}

void RequestData::parse_getGachaReward(Json json) {
    CGameData* game = CGameData::getInstance();
    game->gachaRewardItems = game->GetAwardJsonToItemMap(json["award"]);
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
                                      .value = tier["value"].number(),
                                      .nowValue = tier["now_value"].number()});
    }
    json.get("end_time", game->gachaRewardEndTime);
}
