// Requests for a new player's name and portrait, and for element points and stamina.
#include "NetWork/RequestData.h"
#include "NetWork/RequestText.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "engine/base/Log.h"

void RequestData::send_rename() {
    send(RequestKind::Rename, fromPlayer().add("new_name", "Pelmix"));  // no screen offers this
}

void RequestData::pare_rename(Json) {
    log("%s", CGameData::getInstance()->myMaster->name.c_str());
}

void RequestData::send_getNameRam() {
    send(RequestKind::GetNames, fromPlayer());
}

void RequestData::pare_getNameRamBack(Json json) {
    auto& names = CGameData::getInstance()->randomNames;
    names.clear();
    if (json.get("names", names)) SceneManager::getInctanse()->RunScece(Stage::RoleCreation);
}

void RequestData::send_chooseRoleOk(const std::string& name, int picture) {
    send(RequestKind::InitCharactor, RequestText().add("name", name).add("picture", picture).player());
}

void RequestData::pare_chooseRoleOkBack(Json) {
    gotoMianOrNewBie();
}

void RequestData::send_OneElementPointUp(const std::string& index) {
    send(RequestKind::AllotNature, fromPlayer().add("nature_type", index));
}

void RequestData::send_UserElement(const std::vector<int>& six) {
    auto points = six;
    points.resize(GemColour::energies);
    send(RequestKind::ReallotNature, fromPlayer().addByIndex("natures", points));
}

void RequestData::send_BuyStamina(Callback callback) {
    staminaCallback = callback;
    send(RequestKind::BuyStamina, fromPlayer());
}

void RequestData::SomeThingCallBack(Ref* sender) {
    staminaCallback(sender);
}
