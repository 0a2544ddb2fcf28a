// The stories between the scripted battles of a new player.
#include "UI/CityConstruction/GuideTalk.h"

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/VSLayer.h"

namespace {

// Looks up one tutorial dialogue for `StoryLines` and, if it belongs before a battle, covers the
// screen with a `VSLayer` after the last line.
constexpr const char* tutorialCity = "0";
constexpr int splashZ = 20000;

}  // namespace

GuideTalk* GuideTalk::create(int list, int firstLine) {
    return make<GuideTalk>(list, firstLine);
}

bool GuideTalk::init(int chosenList, int firstLine) {
    if (!Layer::init()) return false;
    list = chosenList;
    auto* game = CGameData::getInstance();
    const CurentCityData* city = game->getTargetIndexCurentCityData(game->currentCityId);
    // Without a city the stage is 0. The lines come from `tutorialCity`, but the stage and the
    // name come from the current city.
    const int stage = city ? city->curConquer : 0;
    tell(game->getTalkStringFromData(tutorialCity, stage, list == BeforeBattle), firstLine,
         game->getCurrentConquerName(game->currentCityId, stage));
    return true;
}

void GuideTalk::goOn() {
    if (list != BeforeBattle) return;
    SceneManager::getInctanse()->m_armyMode = ArmyMode::Normal;
    addChild(VSLayer::create(), splashZ);
}
