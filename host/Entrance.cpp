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

// These stand before the login, or need nothing of it.
const std::set<int> ofNobody{Stage::TestBattle, Stage::Login, Stage::Login2,  Stage::Login3,
                             Stage::Notices,    Stage::Start, Stage::Updater, Stage::LoginLoading};

// The answer opens the screen.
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
    if (!ofNobody.contains(number) && game->myMaster->uid.empty()) return "nobody is logged in";
    if (number == Stage::Battle && (!game->enemyMaster || !game->enemyMaster->army))
        return "there is no enemy: a battle begins on the team's screen";
    const auto request = requests.find(number);
    if (request != requests.end()) {
        request->second(*RequestData::getInstance());
    } else {
        SceneManager::getInctanse()->RunScece(static_cast<enum_LyaerStage>(number));
    }
    return "";
}
