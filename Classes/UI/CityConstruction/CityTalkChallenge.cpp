#include "UI/CityConstruction/CityTalkChallenge.h"

#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "SceneManager.h"

CityTalkChallenge* CityTalkChallenge::create(int list, int firstLine) {
    return make<CityTalkChallenge>(list, firstLine);
}

bool CityTalkChallenge::init(int which, int firstLine) {
    if (!Layer::init()) return false;
    list = which;
    auto* game = CGameData::getInstance();
    const Json floor = game->challengeConfig.json()[game->currentCityId][game->challengeFloor];
    tell(game->getTZTalkStringFromData(game->currentCityId, game->challengeFloor, game->challengeRoom, list),
         firstLine, floor["rooms"][game->challengeRoom]["name"].text());
    return true;
}

void CityTalkChallenge::goOn() {
    auto* scenes = SceneManager::getInctanse();
    if (list == 0) scenes->m_armyMode = ArmyMode::Normal;
    scenes->RunScece(list == 0 ? Stage::TeamFormation : Stage::Challenge);
}
