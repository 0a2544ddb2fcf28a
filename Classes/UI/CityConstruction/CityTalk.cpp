// The story of a city's stage. `StoryLines` shows the lines. It calls `goOn` after the last one, or `skip` if
// the player taps on the button "Skip".
#include "UI/CityConstruction/CityTalk.h"

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/ScreenTools.h"

namespace {

void openScreen(enum_LyaerStage stage) {
    SceneManager::getInctanse()->RunScece(stage);
}

}  // namespace

CityTalk* CityTalk::create(bool isBeforeFight, int firstLine) {
    return make<CityTalk>(isBeforeFight, firstLine);
}

bool CityTalk::init(bool before, int firstLine) {
    if (!Layer::init()) return false;
    isBeforeFight = before;
    auto* game = CGameData::getInstance();
    city = game->getTargetIndexCurentCityData(game->currentCityId);
    const std::string& cityId = game->currentCityId;
    const int stage = game->currentStage;
    tell(game->getTalkStringFromData(cityId, stage, isBeforeFight), firstLine,
         game->getCurrentConquerName(cityId, stage));
    return true;
}

void CityTalk::goOn() {
    if (!city) return leaveForMap();  // the table does not contain the chosen city
    if (city->status >= CityStatus::Conquered) return celebrateCity();  // the player has won its last stage
    if (!isBeforeFight) return openScreen(Stage::ConquestMap);
    fadePortraits(openTeamScreen);
}

// After a victory, skipping the dialogue leads to the same screens as reading it. Before a fight, it also
// skips the fade.
void CityTalk::skip() {
    if (!isBeforeFight || !city) return goOn();
    if (city->status >= CityStatus::Conquered) return openScreen(Stage::CityHub);  // no fight is left
    openTeamScreen();
}

// Opens the map, which celebrates the conquered city. If the guide about cities is waiting, it starts there.
void CityTalk::celebrateCity() {
    enableGuide("city");
    leaveForMap();
}
