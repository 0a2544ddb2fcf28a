/*
 * Opens a screen by its number after checking that the game is ready for it. The checks run from
 * general to specific, and the first that fails returns its reason. A screen listed in `requests`
 * is left to the server's reply, while any other is run at once by the scene manager.
 */
#include "host/Entrance.h"

#include <functional>
#include <map>
#include <set>

#include "NetWork/RequestData.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "Stages.h"

namespace {

// Any stage that is not in this set is refused while the player's uid is empty.
const std::set<int> screensWithoutLogin{Stage::TestBattle, Stage::Login, Stage::Login2,  Stage::Login3,
                                        Stage::Notices,    Stage::Start, Stage::Updater, Stage::LoginLoading};

// Requests for screens that open when the reply arrives.
const std::map<int, std::function<void(RequestData&)>> requests{
    {Stage::Store, [](RequestData& server) { server.send_getStoreConfig(); }},
    {Stage::Tasks, [](RequestData& server) { server.send_taskInfo(); }},
    {Stage::CityWar, [](RequestData& server) { server.send_CityWarInfo(); }},
    {Stage::ArenaDraft, [](RequestData& server) { server.send_checkArena("pve"); }},
    {Stage::ArenaTicket, [](RequestData& server) { server.send_checkArena("pvp"); }},
    {Stage::RoleCreation, [](RequestData& server) { server.send_getNameRam(); }},
};

}  // namespace

std::string enterStage(int number) {
    if (!isStage(number)) return "no such screen";
    const CGameData* game = CGameData::getInstance();
    if (!screensWithoutLogin.contains(number) && game->myMaster->uid.empty()) return "no player is logged in";
    // `enemyMaster` can be null, so it is tested before its army is read.
    const bool hasOpponent = game->enemyMaster && game->enemyMaster->army;
    if (number == Stage::Battle && !hasOpponent)
        return "there is no opponent yet: start the battle on the team screen";
    const auto request = requests.find(number);
    if (request != requests.end()) {
        request->second(*RequestData::getInstance());
    } else {
        // The cast relies on `isStage` having accepted the number above.
        SceneManager::getInctanse()->RunScece(static_cast<enum_LyaerStage>(number));
    }
    return "";
}
