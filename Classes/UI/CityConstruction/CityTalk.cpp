#include "UI/CityConstruction/CityTalk.h"

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/ScreenTools.h"
#include "engine/scene/Actions.h"

namespace {

void run(enum_LyaerStage stage) {
    SceneManager::getInctanse()->RunScece(stage);
}

}  // namespace

CityTalk* CityTalk::create(bool isBeforeFight, int firstLine) {
    return make<CityTalk>(isBeforeFight, firstLine);
}

bool CityTalk::init(bool isBefore, int firstLine) {
    if (!Layer::init()) return false;
    isBeforeFight = isBefore;
    auto* game = CGameData::getInstance();
    city = game->getTargetIndexCurentCityData(game->currentCityId);
    tell(game->getTalkStringFromData(game->currentCityId, game->currentStage, isBeforeFight), firstLine,
         game->getCurrentConquerName(game->currentCityId, game->currentStage));
    return true;
}

void CityTalk::toTeam() {
    SceneManager::getInctanse()->m_armyMode = ArmyMode::Normal;
    run(Stage::TeamFormation);
}

// Opens the map, which celebrates the conquered city. If the guide about cities is waiting, it starts there.
void CityTalk::toConqueredCity() {
    bringGuide("city");
    run(Stage::WorldMap);
}

void CityTalk::goOn() {
    if (!city) return run(Stage::WorldMap);
    if (city->status >= CityStatus::Conquered) return toConqueredCity();  // this was its last stage
    if (!isBeforeFight) return run(Stage::ConquestMap);
    fadePortraits();
    runAction(sequence(wait(0.3f), call([this] { toTeam(); })));
}

void CityTalk::skip() {
    if (!isBeforeFight || !city) return goOn();
    if (city->status >= CityStatus::Conquered) return run(Stage::CityHub);
    toTeam();
}
