#include "UI/NoviceGuide/NoviceGuideManager.h"

#include <array>

#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/ScriptedBattles.h"
#include "engine/base/Log.h"

namespace {

using Factory = FunctionGuide* (*)();

template <class Guider>
FunctionGuide* made() {
    return new Guider;
}

// By number. A guide that is not built yet leaves the player alone.
const std::array<Factory, 23> guiders{{
    made<NewBieFightOne>,    // 0
    made<NewBieFightTwo>,    // 1
    made<NewBieFightThree>,  // 2
    made<NewBieFightFour>,   // 3
    made<NewBieFightFive>,   // 4
    made<NewBieFightSix>,    // 5
    made<NewBieFightSeven>,  // 6
    made<NewBieFightEight>,  // 7
    nullptr,                 // 8, cards
    nullptr,                 // 9, tasks
    nullptr,                 // 10, profile
    nullptr,                 // 11, card packs
    nullptr,                 // 12, conquest
    nullptr,                 // 13, a fight
    nullptr,                 // 14, arena
    nullptr,                 // 15, elite arena
    nullptr,                 // 16, ladder
    nullptr,                 // 17, city war
    nullptr,                 // 18, challenge rooms
    nullptr,                 // 19, flags in the arena
    nullptr,                 // 20, flags
    nullptr,                 // 21, a conquered city
    nullptr,                 // 22, opening a city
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
    const Factory factory = guiders[static_cast<size_t>(id)];
    return factory ? factory() : nullptr;
}
