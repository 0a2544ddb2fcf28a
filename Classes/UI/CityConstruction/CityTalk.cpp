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

CityTalk* CityTalk::create(bool before, int firstLine) {
    return make<CityTalk>(before, firstLine);
}

bool CityTalk::init(bool before, int firstLine) {
    if (!Layer::init()) return false;
    isBefore = before;
    auto* game = CGameData::getInstance();
    city = game->getTargetIndexCurentCityData(game->currentCityId);
    tell(game->getTalkStringFromData(game->currentCityId, game->currentStage, before), firstLine,
         game->getCurrentConquerName(game->currentCityId, game->currentStage));
    return true;
}

void CityTalk::toTeam() {
    SceneManager::getInctanse()->m_armyMode = ArmyMode::Normal;
    run(Stage::TeamFormation);
}

// The map greets it, and whoever is to learn about cities does so there.
void CityTalk::toConqueredCity() {
    bringGuide("city");
    run(Stage::WorldMap);
}

void CityTalk::goOn() {
    if (!city) return run(Stage::WorldMap);
    if (city->status >= CityStatus::Conquered) return toConqueredCity();
    if (!isBefore) return run(Stage::ConquestMap);
    fadePortraits();
    runAction(sequence(wait(0.3f), call([this] { toTeam(); })));
}

void CityTalk::skip() {
    if (!isBefore || !city) return goOn();
    if (city->status >= CityStatus::Conquered) return run(Stage::CityHub);
    toTeam();
}
