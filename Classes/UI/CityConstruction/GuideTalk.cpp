#include "UI/CityConstruction/GuideTalk.h"

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/VSLayer.h"

namespace {

constexpr const char* cityOfLessons = "0";
constexpr int splashZ = 20000;

}  // namespace

GuideTalk* GuideTalk::create(int list, int firstLine) {
    return make<GuideTalk>(list, firstLine);
}

bool GuideTalk::init(int which, int firstLine) {
    if (!Layer::init()) return false;
    list = which;
    auto* game = CGameData::getInstance();
    const CurentCityData* city = game->getTargetIndexCurentCityData(game->currentCityId);
    const int stage = city ? city->curConquer : 0;
    tell(game->getTalkStringFromData(cityOfLessons, stage, list == 0), firstLine,
         game->getCurrentConquerName(game->currentCityId, stage));
    return true;
}

void GuideTalk::goOn() {
    if (list != 0) return;
    SceneManager::getInctanse()->m_armyMode = ArmyMode::Normal;
    addChild(VSLayer::create(), splashZ);
}
