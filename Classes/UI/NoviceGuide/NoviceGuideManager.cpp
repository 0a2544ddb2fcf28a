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

const std::array<Factory, 23> guiders{{
    made<NewBieFightOne>,    // 0
    made<NewBieFightTwo>,    // 1
    made<NewBieFightThree>,  // 2
    made<NewBieFightFour>,   // 3
    made<NewBieFightFive>,   // 4
    made<NewBieFightSix>,    // 5
    made<NewBieFightSeven>,  // 6
    made<NewBieFightEight>,  // 7
    made<NewBieHandBook>,    // 8
    made<NewBieTaskLayer>,   // 9
    made<NewBieMainUser>,    // 10
    made<NewBieGachaCard>,   // 11
    made<NewBieConquer>,     // 12
    made<NewBieFight>,       // 13
    made<NewBieArena>,       // 14
    made<NewBieArenaPvp>,    // 15
    made<NewBiePvp>,         // 16
    made<NewBieCityFight>,   // 17
    made<NewBieChallenge>,   // 18
    made<NewBieArenaFlag>,   // 19
    made<NewBieNormalFlag>,  // 20
    made<NewBieCity>,        // 21
    made<NewBieOpenCity>,    // 22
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
