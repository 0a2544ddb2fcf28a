#include "UI/NoviceGuide/NoviceGuideManager.h"

#include <array>

#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/ScreenGuides.h"
#include "UI/NoviceGuide/ScriptedBattles.h"
#include "engine/base/Log.h"

namespace {

using Factory = FunctionGuide* (*)();

template <class Guider>
FunctionGuide* made() {
    return new Guider;
}

// In the order of `GuiderId`.
const std::array<Factory, 23> guiders{{
    made<NewBieFightOne>,   made<NewBieFightTwo>,  made<NewBieFightThree>, made<NewBieFightFour>,
    made<NewBieFightFive>,  made<NewBieFightSix>,  made<NewBieFightSeven>, made<NewBieFightEight>,
    made<NewBieHandBook>,   made<NewBieTaskLayer>, made<NewBieMainUser>,   made<NewBieGachaCard>,
    made<NewBieConquer>,    made<NewBieFight>,     made<NewBieArena>,      made<NewBieArenaPvp>,
    made<NewBiePvp>,        made<NewBieCityFight>, made<NewBieChallenge>,  made<NewBieArenaFlag>,
    made<NewBieNormalFlag>, made<NewBieCity>,      made<NewBieOpenCity>,
}};

}  // namespace

NoviceGuideManager* NoviceGuideManager::getInstance() {
    static auto* manager = new NoviceGuideManager;
    return manager;
}

FunctionGuide* NoviceGuideManager::CreateNewBieGuider(enum_Guider_State id) {
    if (id < 0 || id >= static_cast<int>(guiders.size())) {
        log("there is no guide %d", static_cast<int>(id));
        return nullptr;
    }
    currentState = id;
    return guiders[static_cast<size_t>(id)]();
}
