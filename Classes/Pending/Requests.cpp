// No server is asked yet: a request sends nothing, and nothing waits for a reply.
#include "NetWork/RequestData.h"
#include "NetWork/WaittingLayer.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Director.h"

// One object takes the requests of the whole run. It is made on the first call and never deleted.
RequestData* RequestData::getInstance() {
    static auto* requests = new RequestData;
    return requests;
}

// Unlike `send_GetNotice`, this posts no message, so an observer that waits for the configuration
// hears nothing from it.
void RequestData::send_getConfig() {}
// There is no news, so the updater goes on.
void RequestData::send_GetNotice() {
    // The observers hear this on the main thread, whichever thread asked. The lambda captures
    // nothing, so it does not depend on the caller's lifetime.
    Director::getInstance()->runOnMainThread(
        [] { NotificationCenter::getInstance()->postNotification("CMD_Notice_Show"); });
}
void RequestData::send_rename() {}
void RequestData::send_getNameRam() {}
// The chosen name and role are not stored, so the player's data stays as it was.
void RequestData::send_chooseRoleOk(const std::string&, int) {}
void RequestData::send_OneElementPointUp(const std::string&) {}
void RequestData::send_UserElement(const std::vector<std::string>&) {}
void RequestData::send_callCard(const std::string&) {}
// Raising or breaking up a card changes neither the card nor what the player owns.
void RequestData::send_carflevelup(const std::string&, int) {}
void RequestData::send_descompeCard(const std::string&, const std::string&) {}
void RequestData::send_checkCardNew(const std::string&) {}
// The team is not stored, so a change lasts only where the caller itself keeps it.
void RequestData::send_newArmflag(int, const std::string&, const std::vector<std::string>&) {}
// Neither the start nor the end of a battle gets an answer, and the result is not recorded.
void RequestData::send_fightStart(int, const std::string&) {}
void RequestData::send_fightEnd(bool, bool) {}
void RequestData::send_CityWarFightEnd() {}
void RequestData::send_DrawCards(const std::string&) {}
void RequestData::send_DrawCardsBag(const std::string&) {}
void RequestData::send_getGachaReward(int) {}
// The callback is dropped without a call, so a step placed in it does not run, and no stamina is
// added.
void RequestData::send_BuyStamina(Callback) {}
void RequestData::send_checkArena(const std::string&) {}
void RequestData::send_newArena(const std::string&) {}
// The choice is not kept, so the arena's cards do not grow through this call.
void RequestData::send_selectCard(int, const std::string&, const std::string&) {}
void RequestData::send_cancleArena(const std::string&) {}
void RequestData::send_ArenaAware(const std::string&) {}
void RequestData::send_viewArenaAware() {}
void RequestData::send_ArenaFightStart(const std::vector<std::string>&, const std::string&) {}
void RequestData::send_ArenaFightEnd(bool) {}
void RequestData::send_ArenaSetArm(const std::vector<std::string>&, const std::string&, const std::string&) {}
void RequestData::send_ArenaSetPvpArm(const std::vector<std::string>&, const std::string&,
                                      const std::string&) {}
void RequestData::send_ArenaGetDiscountCards() {}
void RequestData::send_checkPvp() {}
void RequestData::send_PvpEnd(int, bool, bool) {}
void RequestData::send_checkPvpRank() {}
// No opponent comes back, neither a player nor a computer's team.
void RequestData::send_GetPVPAIPlayer() {}
// The city requests leave the map's data alone: no city is conquered, refreshed or made the main
// one.
void RequestData::send_WillConquerCityName(const std::string&) {}
void RequestData::send_RefreshCity(const std::string&) {}
void RequestData::send_SetMainCity(const std::string&) {}
void RequestData::send_getMainCityAward() {}
void RequestData::send_reputation_shopping(const std::string&, const std::string&) {}
void RequestData::send_invade_shopping(const std::string&) {}
void RequestData::send_unlockCustom(const std::string&, const std::string&, const std::string&) {}
void RequestData::send_showChallengeAward(const std::string&, const std::string&) {}
void RequestData::send_refreshChallengeRoom(const std::string&, const std::string&, const std::string&) {}
void RequestData::send_openChallengeBox(const std::string&, const std::string&) {}
void RequestData::send_CityWarInfo() {}
void RequestData::send_SearchOppentInfo() {}
void RequestData::send_DefendLogInfo() {}
void RequestData::send_CityWarNewTeam(const std::vector<std::string>&, const std::string&) {}
// This does not start the battle itself; it drops the opponent's data that it is given.
void RequestData::send_CityWarFightStart(int, const std::string&, int) {}
void RequestData::send_taskInfo() {}
void RequestData::send_getTaskReward(const std::string&) {}
void RequestData::send_taskRefush(int) {}
void RequestData::send_getStoreConfig() {}
// A purchase takes no money and gives no goods.
void RequestData::send_storeShopping(const std::string&, const std::string&, const std::string&,
                                     const std::string&) {}
void RequestData::send_openTimeBox(int) {}
void RequestData::send_unlockTimeBox() {}
// No countdown begins for the box, and `send_openTimeBox` gives no content.
void RequestData::send_startTimeBox(int) {}
void RequestData::send_getLaunchgift() {}
void RequestData::send_signDailyGetOne() {}
void RequestData::send_queryMailList() {}
// Collecting or reading a mail does not mark it, so the local list keeps its state.
void RequestData::send_getMail(int) {}
void RequestData::send_readMail(int) {}
// The step is not recorded, so a new player's progress is not saved through here.
void RequestData::send_NewBieStep(int) {}
void RequestData::send_NewBieEndFlag(const std::string&) {}

// The caller must add the layer to a parent; `hideWaitting` takes it off again.
WaittingLayer* WaittingLayer::create() {
    return make<WaittingLayer>();
}
void WaittingLayer::showWaitting(Ref*) {}
// Leaving the parent can free the layer, so a caller without its own reference must not use the
// pointer afterwards.
void WaittingLayer::hideWaitting(Ref*) {
    removeFromParent();
}
