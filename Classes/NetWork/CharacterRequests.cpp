// Requests about the player: choosing a name and portrait, distributing element points, and buying stamina.
#include "NetWork/RequestData.h"
#include "NetWork/RequestText.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "engine/base/Log.h"

// --- Name and portrait

// Always sends the same name, because no screen lets the player change it. Only for apps that use the game as
// a library.
void RequestData::send_rename() {
    send(RequestKind::Rename, fromPlayer().add("new_name", "Pelmix"));
}

void RequestData::pare_rename(Json) {
    log("%s", CGameData::getInstance()->myMaster->name.c_str());
}

// Requests random names for a new player. The reply opens the screen on which the player chooses one.
void RequestData::send_getNameRam() {
    send(RequestKind::GetNames, fromPlayer());
}

void RequestData::pare_getNameRamBack(Json json) {
    auto& names = CGameData::getInstance()->randomNames;
    names.clear();
    if (json.get("names", names)) SceneManager::getInctanse()->RunScece(Stage::RoleCreation);
}

void RequestData::send_chooseRoleOk(const std::string& name, int picture) {
    send(RequestKind::InitCharactor, RequestText().add("name", name).add("picture", picture).addPlayer());
}

void RequestData::pare_chooseRoleOkBack(Json) {
    gotoMianOrNewBie();
}

// --- Element points

void RequestData::send_OneElementPointUp(const std::string& element) {
    send(RequestKind::AllotNature, fromPlayer().add("nature_type", element));
}

void RequestData::send_UserElement(const std::vector<int>& pointsByElement) {
    std::vector<int> points = pointsByElement;
    points.resize(GemColour::energies);  // one entry per element
    send(RequestKind::ReallotNature, fromPlayer().addByIndex("natures", points));
}

// --- Stamina

// Calls `callback` when the stamina has been bought.
void RequestData::send_BuyStamina(Callback callback) {
    staminaCallback = callback;
    send(RequestKind::BuyStamina, fromPlayer());
}

void RequestData::SomeThingCallBack(Ref* sender) {
    staminaCallback(sender);
}
